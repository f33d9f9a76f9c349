#include "PayStore.h"

#include "frame/services/BaseFuncs.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NonResidents.h"
#include "frame/services/Withholding.h"
#include "income/Statements.h"
#include "income/declare/DeclareInfo.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QJsonDocument>

namespace PayStore {

namespace {

int Company()
{
    return GlobalKjywrInfo()->KJYWRID();
}

QJsonObject Request()
{
    return {{"djxh", GlobalKjywrInfo()->DJXH()}};
}

QString ReportKind(const QString &business)
{
    static const QHash<QString, QString> kinds = {{"A061005019", QStringLiteral("SB0701")},
                                                  {"A061005018", QStringLiteral("SB0702")},
                                                  {"A061005020", QStringLiteral("SB0703")},
                                                  {"BDA0610137", QStringLiteral("SB0636")}};
    return kinds.value(business);
}

// How an order leaves the debt that it was for.
struct DebtState {
    int payment; // TDeclarePayment
    const char *code;
};

DebtState DebtAfter(int road, int order)
{
    switch (order) {
    case Unanswered:
        return {psUnknown, "004"};
    case Issued:
        return road == ByUnionPay ? DebtState{psInProgress, "003"} : DebtState{psDue, ""};
    case Deducting:
        return {psInProgress, "003"};
    case Paid:
        return {psPaid, "000"};
    case Failed:
        return {psFailed, "002"};
    default:
        return {psDue, ""};
    }
}

// The one place that moves a payment state: of the order, of its debts and of their declarations.
void Move(const QString &order, int road, int state, const QString &number, const QString &reason)
{
    const DebtState debt = DebtAfter(road, state);
    AsOne([&] {
        Execute(
            QStringLiteral("UPDATE JKDDB SET DDZT=?,DZSPHM=CASE WHEN ?2='' THEN DZSPHM ELSE ?2 END WHERE KJYWRID=?3 "
                           "AND DDLSH=?4"),
            {state, number, Company(), order});
        Execute(QStringLiteral("UPDATE JKZB SET KKFHDM=?,KKFHMC=? WHERE KJYWRID=? AND DDLSH=?"),
                {QLatin1String(debt.code), reason, Company(), order});
        const Ref<IDBQuery> debts =
            Select(QStringLiteral("SELECT SBXH FROM JKZB WHERE KJYWRID=? AND DDLSH=?"), {Company(), order});
        for (; !debts->Eof(); debts->Next()) {
            IKRV_DeclareManager *manager = nullptr;
            const Ref<IKRV_DeclareInfo> record = Declaration(debts->Record()->Value(0)->AsText(), &manager);
            if (!record || (record->KKFKBZ() == debt.payment && record->KKFKXX() == reason))
                continue;
            TakePayment(*record, debt.payment);
            record->SetKKFKXX(reason);
            if (manager->SaveDeclareInfo(record.Get()) != 0)
                throw Refusal(manager->GetErrorInfo());
        }
    });
}

struct Order {
    QString key;
    int road;
    int state;
};

std::vector<Order> OpenOrders(const QStringList &declarations)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral(
                   "SELECT DISTINCT o.DDLSH,o.JKFS,o.DDZT,d.SBXH FROM JKDDB o JOIN JKZB d ON d.KJYWRID=o.KJYWRID AND "
                   "d.DDLSH=o.DDLSH WHERE o.KJYWRID=? AND (o.DDZT IN (0,1,2) OR (o.DDZT=6 AND o.JKFS=3))"),
               {Company()});
    std::vector<Order> orders;
    QSet<QString> known;
    for (; !query->Eof(); query->Next()) {
        IDBRecord &row = *query->Record();
        const QString key = row.Value(0)->AsText();
        if ((!declarations.isEmpty() && !declarations.contains(row.Value(3)->AsText())) || known.contains(key))
            continue;
        known.insert(key);
        orders.push_back(
            {key, static_cast<int>(row.Value(1)->AsInteger()), static_cast<int>(row.Value(2)->AsInteger())});
    }
    return orders;
}

void SettleOne(const Order &order, const QJsonValue &answer)
{
    const QString text = answer["ddzt"].toString();
    if (text.isEmpty()) // it never arrived
        return Move(order.key, order.road, Void, {}, {});
    bool isNumber = false;
    int state = text.toInt(&isNumber);
    if (!isNumber || state < Issued || state > Ended)
        return; // stays open
    if (order.state == Unanswered && state == Issued && order.road != ByVoucher) {
        // Nobody has seen its page, and nobody will.
        QJsonObject request = Request();
        request["ddlsh"] = order.key;
        state = Ask("NM007", request)["ddzt"].toString().toInt();
    }
    Move(order.key, order.road, state, answer["dzsphm"].toString(), answer["sbyy"].toString());
}

Ref<IPayable> ReadPayable(const QJsonObject &data)
{
    const auto amount = [&](const char *member) {
        return Money::FromDouble(data[QLatin1String(member)].toVariant().toString().toDouble()).Rounded();
    };
    const auto text = [&](const char *member) { return data[QLatin1String(member)].toString(); };
    const Ref<IPayable> payable = MakeRef<TPayable>();
    payable->SetSBXH(text("sbxh"));
    payable->SetBBLB(ReportKind(text("ywlxDm")));
    payable->SetSBLX(data["sblx"].toVariant().toInt());
    payable->SetSDYF(text("skssqq").remove(u'-').left(6));
    payable->SetSBSE(amount("ybtse"));
    payable->SetYBTSE(amount("ybtye"));
    payable->SetZNJ(amount("znj"));
    payable->SetJKQX(QDate::fromString(text("jkqx"), Qt::ISODate));
    payable->SetDJZCLX(text("djzclxDm"));
    payable->SetDJZCLXMC(text("djzclxMc"));
    payable->SetSKGK(text("skgkDm"));
    payable->SetSKGKMC(text("skgkMc"));
    payable->SetSWJGDM(text("swjgDm"));
    payable->SetSWJGMC(text("swjgMc"));
    payable->SetBJZNJ(text("bjznjsq") == u"Y");
    payable->SetSBYY(text("sbyy"));
    const int order = data["ddzt"].toVariant().toInt();
    payable->SetJKZT(order == 0 ? int(psDue) : DebtAfter(data["jkfs"].toVariant().toInt(), order).payment);
    if (const Ref<IKRV_DeclareInfo> record = Declaration(payable->SBXH()))
        payable->SetWYSBH(record->WYSBH());
    return payable;
}

QString FirstDay(const QString &month)
{
    return month.isEmpty() ? QString() : GetBaseFuncs()->PeriodFirstDay(month).toString(Qt::ISODate);
}

} // namespace

QString StateCaption(int state)
{
    static const QHash<int, QString> captions = {{psDue, QStringLiteral("未缴款")},
                                                 {psPaid, QStringLiteral("缴款成功")},
                                                 {psFailed, QStringLiteral("缴款失败")},
                                                 {psNothingDue, QStringLiteral("无需缴款")},
                                                 {psFrozen, QStringLiteral("已冻结")},
                                                 {psInProgress, QStringLiteral("处理中")},
                                                 {psUnknown, QStringLiteral("缴款状态未获取到")}};
    return captions.value(state);
}

QString ReportName(const QString &reportKind)
{
    static const QHash<QString, QString> names = {{"SB0701", QStringLiteral("综合所得预扣预缴表")},
                                                  {"SB0702", QStringLiteral("分类所得代扣代缴表")},
                                                  {"SB0703", QStringLiteral("非居民代扣代缴表")},
                                                  {"SB0636", QStringLiteral("限售股转让所得扣缴表")}};
    return names.value(reportKind);
}

std::vector<IKRV_DeclareManager *> Managers()
{
    std::vector<IKRV_DeclareManager *> managers;
    for (IKRV_CategoryManager *const categories : std::initializer_list<IKRV_CategoryManager *>{
             GetYKYJCategoryManager(), CategoryManager(), KRV_FJM_CategoryManager()}) {
        if (categories)
            managers.push_back(categories->GetDeclareManager());
    }
    return managers;
}

Ref<IKRV_DeclareInfo> Declaration(const QString &sbxh, IKRV_DeclareManager **owner)
{
    const QJsonDocument wanted(QJsonObject{{"SBXH", sbxh}});
    for (IKRV_DeclareManager *const manager : Managers()) {
        Ref<IKRV_DeclareInfos> records;
        if (sbxh.isEmpty() || manager->LoadData(QString::fromUtf8(wanted.toJson()), records) != 0
            || records->GetCount() == 0)
            continue;
        if (owner)
            *owner = manager;
        return records->At<IKRV_DeclareInfo>(0);
    }
    return {};
}

void Settle(const QStringList &declarations)
{
    constexpr size_t portion = 50;
    const std::vector<Order> orders = OpenOrders(declarations);
    for (size_t first = 0; first < orders.size(); first += portion) {
        QJsonArray keys;
        QHash<QString, const Order *> asked;
        for (size_t index = first; index < std::min(first + portion, orders.size()); ++index) {
            keys << orders[index].key;
            asked.insert(orders[index].key, &orders[index]);
        }
        QJsonObject request = Request();
        request["ddlshList"] = keys;
        for (const QJsonValue &answer : Ask("NM005", request)["list"].toArray()) {
            if (const Order *const order = asked.value(answer["ddlsh"].toString()))
                SettleOne(*order, answer);
        }
    }
}

Payables Load(const QString &from, const QString &to)
{
    Settle();
    QJsonObject request = Request();
    request["nsrlx"] = "1";
    request["skssqq"] = FirstDay(from);
    request["skssqz"] = FirstDay(to);
    Payables payables;
    QSet<QString> owed;
    for (const QJsonValue &payable : Ask("NM001", request)["list"].toArray()) {
        payables.push_back(ReadPayable(payable.toObject()));
        owed.insert(payables.back()->SBXH());
    }
    for (const Ref<IKRV_DeclareInfo> &record : DueDeclarations()) {
        const bool isAsked = (from.isEmpty() || record->SDYF() >= from) && (to.isEmpty() || record->SDYF() <= to);
        if (isAsked && !owed.contains(record->SBXH()))
            Refresh(*record);
    }
    return payables;
}

Payables Begun(Road road, const QString &month)
{
    Payables payables;
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT d.SBXH,d.WYSBH,d.BBLB,d.SBLX,d.YBTYE,d.ZNJ,d.JKQX FROM JKZB d JOIN JKDDB o ON "
                              "o.KJYWRID=d.KJYWRID AND o.DDLSH=d.DDLSH WHERE d.KJYWRID=? AND o.JKFS=? AND d.SDYF=?"),
               {Company(), road, month});
    for (; !query->Eof(); query->Next()) {
        IDBRecord &row = *query->Record();
        const Ref<IPayable> payable = MakeRef<TPayable>();
        payable->SetSBXH(row.Value(0)->AsText());
        payable->SetWYSBH(row.Value(1)->AsText());
        payable->SetBBLB(row.Value(2)->AsText());
        payable->SetSBLX(static_cast<int>(row.Value(3)->AsInteger()));
        payable->SetSDYF(month);
        payable->SetYBTSE(row.Value(4)->AsMoney());
        payable->SetZNJ(row.Value(5)->AsMoney());
        payable->SetJKQX(row.Value(6)->AsDate());
        payable->SetJKZT(StateOf(*payable));
        if (payable->JKZT() != psPaid && payable->JKZT() != psNothingDue)
            payables.push_back(payable);
    }
    return payables;
}

int StateOf(const IPayable &payable)
{
    if (const Ref<IKRV_DeclareInfo> record = Declaration(payable.SBXH()))
        return record->KKFKBZ();
    // Declared on another computer.
    const Ref<IDBQuery> order =
        Select(QStringLiteral("SELECT o.JKFS,o.DDZT FROM JKZB d JOIN JKDDB o ON o.KJYWRID=d.KJYWRID AND "
                              "o.DDLSH=d.DDLSH WHERE d.KJYWRID=? AND d.SBXH=?"),
               {Company(), payable.SBXH()});
    if (order->Eof())
        return payable.JKZT();
    IDBRecord &row = *order->Record();
    return DebtAfter(static_cast<int>(row.Value(0)->AsInteger()), static_cast<int>(row.Value(1)->AsInteger())).payment;
}

std::vector<Ref<IKRV_DeclareInfo>> DueDeclarations()
{
    std::vector<Ref<IKRV_DeclareInfo>> due;
    for (IKRV_DeclareManager *const manager : Managers()) {
        Ref<IKRV_DeclareInfos> records;
        if (manager->LoadData(QString(), records) != 0)
            throw Refusal(manager->GetErrorInfo());
        for (int index = 0; index < records->GetCount(); ++index) {
            const Ref<IKRV_DeclareInfo> record = records->At<IKRV_DeclareInfo>(index);
            const int state = record->KKFKBZ();
            if (record->SBFKBZ() == fsAccepted && !record->SBXH().isEmpty() && state != psPaid && state != psNothingDue)
                due.push_back(record);
        }
    }
    return due;
}

bool HasOpenOrder(const QString &declaration)
{
    return !OpenOrders({declaration}).empty();
}

Outcome Start(Road road, const Payables &payables, const QString &agreement)
{
    QStringList declarations;
    for (const Ref<IPayable> &payable : payables)
        declarations << payable->SBXH();
    Settle(declarations);

    const QString key = GetBaseFuncs()->NewGUIDStr();
    QJsonArray lines;
    Money total;
    AsOne([&] {
        for (const Ref<IPayable> &payable : payables) {
            total += payable->Total();
            lines << QJsonObject{
                {"sbxh", payable->SBXH()}, {"ybtye", payable->YBTSE().ToText()}, {"znj", payable->ZNJ().ToText()}};
            Execute(QStringLiteral(
                        "REPLACE INTO JKZB(KJYWRID,WYSBH,KKFHDM,KKFHMC,SBXH,BBLB,SDYF,SBLX,YBTYE,ZNJ,JKQX,DDLSH) "
                        "VALUES(?,?,'004','',?,?,?,?,?,?,?,?)"),
                    {Company(), payable->WYSBH().isEmpty() ? payable->SBXH() : payable->WYSBH(), payable->SBXH(),
                     payable->BBLB(), payable->SDYF(), payable->SBLX(), payable->YBTSE(), payable->ZNJ(),
                     payable->JKQX(), key});
        }
        Execute(QStringLiteral("INSERT INTO JKDDB(KJYWRID,DDLSH,JKFS,DDZT,DZSPHM,HJJE,CJSJ) VALUES(?,?,?,0,'',?,?)"),
                {Company(), key, road, total, QDateTime::currentDateTime()});
    });

    QJsonObject request = Request();
    request["ddlsh"] = key;
    request["jkfs"] = QString::number(road);
    request["sfxydjuuid"] = agreement;
    request["mxList"] = lines;
    Outcome outcome;
    try {
        outcome.answer = Ask("NM004", request).toObject();
        bool isNumber = false;
        const int state = outcome.answer["ddzt"].toVariant().toString().toInt(&isNumber);
        outcome.state = isNumber && state >= Issued && state <= Ended ? state : int(Unanswered);
        outcome.reason = outcome.answer["sbyy"].toString();
    } catch (const AskError &error) {
        if (!error.mayHaveArrived) {
            Move(key, road, Void, {}, {});
            throw;
        }
        outcome.reason = error.Message();
    }
    Move(key, road, outcome.state, outcome.answer.value(QStringLiteral("dzsphm")).toString(),
         outcome.state == Failed ? outcome.reason : QString());
    return outcome;
}

void Refresh(IKRV_DeclareInfo &record)
{
    IKRV_DeclareManager *manager = nullptr;
    const Ref<IKRV_DeclareInfo> stored = Declaration(record.SBXH(), &manager);
    if (stored && manager->GetTaxPaymentResult(stored.Get(), nullptr) == 0)
        record.AssignFrom(stored.Get());
}

} // namespace PayStore
