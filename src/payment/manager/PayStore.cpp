/*
 * Keeps payment orders (JKDDB) and the debts they are for (JKZB) in step with the declarations on
 * this computer and with what the tax authority answers. Start records an order before it asks for
 * it, so that a lost answer leaves an open order behind; Settle later asks about the open ones and
 * either moves them on or takes them back. A debt points to its current order by DDLSH and to the
 * one before by YDDLSH, which lets TakeBack restore the earlier one. Load settles first and then
 * fetches what is owed, while the smaller queries read only what is stored here.
 */
#include "PayStore.h"

#include "frame/services/BaseFuncs.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NonResidents.h"
#include "frame/services/Withholding.h"
#include "income/ReportKinds.h"
#include "income/Statements.h"
#include "income/declare/DeclareInfo.h"
#include "income/declare/PaymentStates.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QJsonDocument>

namespace PayStore {

namespace {

// The statements on JKDDB and JKZB all filter by this number or store it, so orders of one company
// stay apart from those of another.
int Company()
{
    return GlobalKjywrInfo()->KJYWRID();
}

// The members that requests share; callers add their own to the copy they get.
QJsonObject Request()
{
    return {{"djxh", GlobalKjywrInfo()->DJXH()}};
}

// Of all kinds of income that are there.
std::vector<IKRV_DeclareManager *> Managers()
{
    std::vector<IKRV_DeclareManager *> managers;
    for (const ReportKind &kind : ReportKinds()) {
        // A kind may have no manager, and callers use the pointers unchecked.
        if (IKRV_DeclareManager *const manager = kind.Declarations())
            managers.push_back(manager);
    }
    return managers;
}

// How an order leaves the debt that it was for.
TDeclarePayment DebtAfter(int road, int order)
{
    switch (order) {
    case Unanswered:
        return psUnknown;
    case Issued:
        // The road matters only here: an issued UnionPay order counts as under way, while on other
        // roads the debt stays due until money moves.
        return road == ByUnionPay ? psInProgress : psDue;
    case Deducting:
        return psInProgress;
    case Paid:
        return psPaid;
    case Failed:
        return psFailed;
    // Other states, Void among them, leave the debt open for a new order.
    default:
        return psDue;
    }
}

// Investors' own tax has its declarations elsewhere.
bool IsInvestors(const QString &reportKind)
{
    return reportKind == u"1" || reportKind == u"2";
}

// The debt and its declaration, when this computer has it.
void SetDebt(const QString &declaration, const QString &reportKind, int payment, const QString &reason)
{
    // Done even when the declaration isn't here, as the debt's row may be all there is.
    Execute(QStringLiteral("UPDATE JKZB SET KKFHDM=?,KKFHMC=? WHERE KJYWRID=? AND SBXH=?"),
            {DescribePayment(payment).code, reason, Company(), declaration});
    IKRV_DeclareManager *manager = nullptr;
    const Ref<IKRV_DeclareInfo> record =
        IsInvestors(reportKind) ? Ref<IKRV_DeclareInfo>() : Declaration(declaration, &manager);
    // Without a record the manager is null too, so this has to come before its use. A declaration
    // that already says the same isn't saved again.
    if (!record || (record->KKFKBZ() == payment && record->KKFKXX() == reason))
        return;
    TakePayment(*record, payment);
    record->SetKKFKXX(reason);
    if (manager->SaveDeclareInfo(record.Get()) != 0)
        throw Refusal(manager->GetErrorInfo());
}

// Moves an order, and with it all that it is for.
void Move(const QString &order, int road, int state, const QString &number, const QString &reason)
{
    AsOne([&] {
        // SQLite numbers the two bare marks 1 and 2, so ?3 is the voucher number, used twice. When
        // none is given, the stored one stays.
        Execute(QStringLiteral("UPDATE JKDDB SET DDZT=?,SBYY=?,DZSPHM=CASE WHEN ?3='' THEN DZSPHM ELSE ?3 END WHERE "
                               "KJYWRID=?4 AND DDLSH=?5"),
                {state, reason, number, Company(), order});
        // Finds debts by their current order only; one that has since got a newer order is left
        // alone.
        const Ref<IDBQuery> debts =
            Select(QStringLiteral("SELECT SBXH,BBLB FROM JKZB WHERE KJYWRID=? AND DDLSH=?"), {Company(), order});
        for (; !debts->Eof(); debts->Next()) {
            IDBRecord &row = *debts->Record();
            SetDebt(row.Value(0)->AsText(), row.Value(1)->AsText(), DebtAfter(road, state), reason);
        }
    });
}

// An order that never came about leaves its debts to the order before, which may still be paid. Without one the tax
// authority is asked how they stand.
void TakeBack(const QString &order)
{
    // Gathered inside the block and asked about after it, when the debts already point back to
    // their earlier order.
    std::vector<Ref<IKRV_DeclareInfo>> unclear;
    AsOne([&] {
        // The LEFT JOIN keeps debts that had no earlier order; JKFS is null for them, which is
        // tested below.
        const Ref<IDBQuery> debts =
            Select(QStringLiteral("SELECT d.SBXH,o.JKFS,o.DDZT,o.SBYY,d.BBLB FROM JKZB d LEFT JOIN JKDDB o ON "
                                  "o.KJYWRID=d.KJYWRID AND o.DDLSH=d.YDDLSH WHERE d.KJYWRID=? AND d.DDLSH=?"),
                   {Company(), order});
        for (; !debts->Eof(); debts->Next()) {
            IDBRecord &row = *debts->Record();
            const QString reportKind = row.Value(4)->AsText();
            const Ref<IKRV_DeclareInfo> record =
                IsInvestors(reportKind) ? Ref<IKRV_DeclareInfo>() : Declaration(row.Value(0)->AsText());
            // Start changes the declaration only after the answer, so a state other than psUnknown
            // is still the one from before this order. Otherwise it is worked out from the earlier
            // order: one that had failed gives psFailed again, with its reason.
            if (record && record->KKFKBZ() != psUnknown) // as it was before
                SetDebt(record->SBXH(), reportKind, record->KKFKBZ(), record->KKFKXX());
            else
                SetDebt(row.Value(0)->AsText(), reportKind,
                        row.Value(1)->IsNull() ? psDue
                                               : DebtAfter(static_cast<int>(row.Value(1)->AsInteger()),
                                                           static_cast<int>(row.Value(2)->AsInteger())),
                        row.Value(3)->AsText());
            // Only a declaration with no earlier order to go by, and not plainly due or failed,
            // needs the tax authority's word.
            const bool isOwed = record && (record->KKFKBZ() == psDue || record->KKFKBZ() == psFailed);
            if (record && !isOwed && row.Value(1)->IsNull())
                unclear.push_back(record);
        }
        Execute(QStringLiteral("UPDATE JKDDB SET DDZT=? WHERE KJYWRID=? AND DDLSH=?"), {Void, Company(), order});
        // Has to follow the loop, which finds the debts by this order. SQL reads the old values on
        // the right-hand side: a debt with DDLSH B and YDDLSH A ends with A and nothing. Only one
        // step back is kept.
        Execute(QStringLiteral("UPDATE JKZB SET DDLSH=YDDLSH,YDDLSH='' WHERE KJYWRID=? AND DDLSH=?"),
                {Company(), order});
    });
    for (const Ref<IKRV_DeclareInfo> &record : unclear)
        Refresh(*record);
}

// An order as it was when read. Its state isn't updated by Settle, so RequireSettled reads it
// again by key.
struct Order {
    QString key;
    int road;
    int state;
    bool isInvestors;
};

// An empty list asks for all open orders, otherwise for those with at least one of the
// declarations.
std::vector<Order> OpenOrders(const QStringList &declarations)
{
    // SBXH is among the columns, so DISTINCT still gives a row for each debt: an order for three
    // debts comes three times.
    const Ref<IDBQuery> query = Select(
        QStringLiteral(
            "SELECT DISTINCT o.DDLSH,o.JKFS,o.DDZT,d.SBXH,d.BBLB FROM JKDDB o JOIN JKZB d ON d.KJYWRID=o.KJYWRID AND "
            "d.DDLSH=o.DDLSH WHERE o.KJYWRID=? AND (o.DDZT IN (0,1,2) OR (o.DDZT=6 AND o.JKFS=3))"),
        {Company()});
    std::vector<Order> orders;
    QSet<QString> known;
    for (; !query->Eof(); query->Next()) {
        IDBRecord &row = *query->Record();
        const QString key = row.Value(0)->AsText();
        // Rows for other declarations are passed over without marking the order as known, so a
        // later row of the same order can still match. isInvestors comes from the first row that
        // does.
        if ((!declarations.isEmpty() && !declarations.contains(row.Value(3)->AsText())) || known.contains(key))
            continue;
        known.insert(key);
        orders.push_back({key, static_cast<int>(row.Value(1)->AsInteger()), static_cast<int>(row.Value(2)->AsInteger()),
                          IsInvestors(row.Value(4)->AsText())});
    }
    return orders;
}

// What the tax authority says of an order: Unanswered when it doesn't know it, nothing when the answer doesn't tell.
std::optional<int> StateIn(const QJsonValue &answer)
{
    const QJsonValue told = answer["ddzt"];
    if (told == QString())
        return Unanswered;
    // By way of a variant, so that the number 3 and the text "3" read alike. A missing member or
    // other text becomes 0.
    const int state = told.toVariant().toString().toInt();
    // Numbers outside the known range tell nothing, so that an unexpected answer can't change an
    // order.
    return state >= Issued && state <= Ended ? std::optional(state) : std::nullopt;
}

void SettleOne(const Order &order, const QJsonValue &answer)
{
    std::optional<int> state = StateIn(answer);
    // The order isn't known there, so it can't be paid any more and its debts go back.
    if (state == Unanswered)
        return TakeBack(order.key);
    // A voucher is left out, since it stays payable without a page. For the others the answer to
    // NM007 replaces the state.
    if (order.state == Unanswered && state == Issued && order.road != ByVoucher) {
        // Nobody has seen its page, and nobody will.
        QJsonObject request = Request();
        request["ddlsh"] = order.key;
        state = StateIn(Ask("NM007", request));
    }
    // An empty optional compares as less than any value, so it fails this test like Unanswered
    // does. Voucher number and reason still come from the first answer, not from that to NM007.
    if (state > Unanswered) // else it stays open
        Move(order.key, order.road, *state, answer["dzsphm"].toString(), answer["sbyy"].toString());
}

// An order that has just turned out to be paid, or still is on its way, must not get a second one beside it.
void RequireSettled(const std::vector<Order> &orders)
{
    for (const Order &order : orders) {
        const Ref<IDBQuery> query =
            Select(QStringLiteral("SELECT DDZT FROM JKDDB WHERE KJYWRID=? AND DDLSH=?"), {Company(), order.key});
        // Read anew, as the orders passed in date from before Settle. A row that is gone counts as
        // Void; that and the states not named below let a new order through.
        const auto state = query->Eof() ? qint64(Void) : query->Record()->Value(0)->AsInteger();
        if (state == Paid)
            throw Refusal(ecMessage, QStringLiteral("该笔税款已缴款成功，无需再次缴款。"));
        if (state == Unanswered || state == Deducting)
            throw Refusal(ecMessage, QStringLiteral("该笔税款的缴款正在处理中，请稍后更新状态，请勿重复缴款。"));
    }
}

QString DepartmentOf(const IKRV_DeclareInfo &record)
{
    // NULLIF turns a blank into null, so COALESCE moves on from BMMC to BMBH and then to KJYWRMC.
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT COALESCE(NULLIF(BMMC,''),NULLIF(BMBH,''),KJYWRMC) FROM KJYWRXXB WHERE KJYWRID=?"),
               {record.KJYWRID()});
    return query->Eof() ? QString() : query->Record()->Value(0)->AsText();
}

Ref<IPayable> ReadPayable(const QJsonObject &data)
{
    // Accepts numbers and numeric text; a missing member gives 0.
    const auto amount = [&](const char *member) {
        return Money::FromDouble(data[QLatin1String(member)].toVariant().toString().toDouble()).Rounded();
    };
    const auto text = [&](const char *member) { return data[QLatin1String(member)].toString(); };
    const Ref<IPayable> payable = MakeRef<TPayable>();
    payable->SetSBXH(text("sbxh"));
    if (const ReportKind *const kind = FindReportKind(text("ywlxDm")))
        payable->SetBBLB(kind->kind);
    payable->SetSBLX(data["sblx"].toVariant().toInt());
    // "2024-03-01" becomes "20240301" and then "202403", the form in which months are compared
    // here.
    payable->SetSDYF(text("skssqq").remove(u'-').left(6));
    payable->SetSBSE(amount("ybtse"));
    // The names cross: YBTSE takes ybtye, while ybtse goes to SBSE. Start sends YBTSE back as
    // ybtye, so the two must stay paired.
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
    // 0, which a missing ddzt gives too, is taken as due without asking DebtAfter.
    payable->SetJKZT(order == 0 ? int(psDue) : int(DebtAfter(data["jkfs"].toVariant().toInt(), order)));
    if (const Ref<IKRV_DeclareInfo> record = Declaration(payable->SBXH())) {
        payable->SetWYSBH(record->WYSBH());
        // The declaration belongs to another KJYWRID than the current one, so its department is
        // named.
        if (record->KJYWRID() != Company())
            payable->SetBMMC(DepartmentOf(*record));
    }
    return payable;
}

// Whether a declaration was voided, or amended by one that was accepted.
bool IsReplaced(const IPayable &payable)
{
    const Ref<IKRV_DeclareInfo> record = Declaration(payable.SBXH());
    const ReportKind *const kind = FindReportKind(payable.BBLB());
    // Without both there is nothing to compare with, and the payable is kept.
    if (!record || !kind)
        return false;
    // A higher SBCS in the same month that was accepted replaces this one: SBCS 1 is out once SBCS
    // 2 is accepted. The table differs by kind and can't be a bound value, so it is put into the
    // text.
    return record->ZFBZ() == vsVoided
        || !Select(
                QStringLiteral("SELECT 1 FROM %1 WHERE KJYWRID=? AND SDYF=? AND SBCS>? AND SBFKBZ=?").arg(kind->table),
                {record->KJYWRID(), record->SDYF(), record->SBCS(), fsAccepted})
                ->Eof();
}

// An empty month stays empty, which leaves that end of the period open in Load.
QString FirstDay(const QString &month)
{
    return month.isEmpty() ? QString() : GetBaseFuncs()->PeriodFirstDay(month).toString(Qt::ISODate);
}

} // namespace

// The first open order with a known road decides the advice. Investors' orders are tested first,
// as for them the road makes no difference. The text is empty when nothing is open, so Start can
// append it to a message as it is.
QString WhereToVoid(const QStringList &declarations)
{
    for (const Order &order : OpenOrders(declarations)) {
        if (order.isInvestors)
            return QStringLiteral("未完成的缴款可在【支付订单管理】中作废。");
        if (order.road == ByVoucher)
            return QStringLiteral("已开具的缴税凭证可在【银行端缴款凭证】的【已开具查询】中作废。");
        if (order.road == ByPlatform)
            return QStringLiteral("未支付的订单可在【支付订单管理】中作废，或30分钟后再操作。");
        if (order.road == ByUnionPay)
            return QStringLiteral("未完成的银联缴款将在30分钟后失效，请稍后再操作。");
    }
    return {};
}

// Asks the managers in turn and takes the first match. One that fails to load counts as having no
// match, unlike in DueDeclarations. The owner is written only on success, so callers set it to
// null beforehand.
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
    // 120 orders go out as 50, 50 and 20.
    constexpr size_t portion = 50;
    const std::vector<Order> orders = OpenOrders(declarations);
    for (size_t first = 0; first < orders.size(); first += portion) {
        QJsonArray keys;
        // Points into orders, which must not change while the answers are handled.
        QHash<QString, const Order *> asked;
        for (size_t index = first; index < std::min(first + portion, orders.size()); ++index) {
            keys << orders[index].key;
            asked.insert(orders[index].key, &orders[index]);
        }
        QJsonObject request = Request();
        request["ddlshList"] = keys;
        for (const QJsonValue &answer : ListIn(Ask("NM005", request), "list")) {
            // Answers to orders that weren't asked about are ignored, and an order without an
            // answer stays open.
            if (const Order *const order = asked.value(answer["ddlsh"].toString()))
                SettleOne(*order, answer);
        }
    }
}

Payables Load(const QString &from, const QString &to)
{
    // First, so that the declarations read below already show orders that have been paid or
    // dropped.
    Settle();
    QJsonObject request = Request();
    request["nsrlx"] = "1";
    request["skssqq"] = FirstDay(from);
    request["skssqz"] = FirstDay(to);
    Payables payables;
    QSet<QString> owed;
    for (const QJsonValue &payable : ListIn(Ask("NM001", request), "list")) {
        payables.push_back(ReadPayable(payable.toObject()));
        owed.insert(payables.back()->SBXH());
    }
    for (const Ref<IKRV_DeclareInfo> &record : DueDeclarations()) {
        // An empty end doesn't limit. Months are compared as text, which works as they are all
        // year and month in six digits.
        const bool isAsked = (from.isEmpty() || record->SDYF() >= from) && (to.isEmpty() || record->SDYF() <= to);
        // Due here but not on the authority's list: it may have been paid another way, so its
        // state is asked for.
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
        // StateOf looks up by SBXH, so that must be set by now.
        payable->SetJKZT(StateOf(*payable));
        // What needs no further payment is left out, and so is a declaration that another has
        // replaced.
        if (payable->JKZT() != psPaid && payable->JKZT() != psNothingDue && !IsReplaced(*payable))
            payables.push_back(payable);
    }
    return payables;
}

// The declaration on this computer comes first, then the debt's current order, and last the state
// that the payable brought along.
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
    return DebtAfter(static_cast<int>(row.Value(0)->AsInteger()), static_cast<int>(row.Value(1)->AsInteger()));
}

// Gives the state of the order, not of the debt. After a TakeBack that is the earlier order;
// without one the outcome keeps its defaults.
Outcome LastOrder(const QString &debt)
{
    const Ref<IDBQuery> order =
        Select(QStringLiteral("SELECT o.DDLSH,o.DDZT,o.SBYY FROM JKZB d JOIN JKDDB o ON o.KJYWRID=d.KJYWRID AND "
                              "o.DDLSH=d.DDLSH WHERE d.KJYWRID=? AND d.SBXH=?"),
               {Company(), debt});
    Outcome outcome;
    if (!order->Eof()) {
        IDBRecord &row = *order->Record();
        outcome.order = row.Value(0)->AsText();
        outcome.state = static_cast<int>(row.Value(1)->AsInteger());
        outcome.reason = row.Value(2)->AsText();
    }
    return outcome;
}

std::vector<Ref<IKRV_DeclareInfo>> DueDeclarations()
{
    std::vector<Ref<IKRV_DeclareInfo>> due;
    for (IKRV_DeclareManager *const manager : Managers()) {
        Ref<IKRV_DeclareInfos> records;
        // Raised and not skipped, since a missing list would look as if nothing were due.
        if (manager->LoadData(QString(), records) != 0)
            throw Refusal(manager->GetErrorInfo());
        for (int index = 0; index < records->GetCount(); ++index) {
            const Ref<IKRV_DeclareInfo> record = records->At<IKRV_DeclareInfo>(index);
            const int state = record->KKFKBZ();
            // States such as psUnknown and psInProgress count as due here, for they may still
            // change.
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

bool IsBeingDeducted(const QStringList &declarations)
{
    return std::ranges::any_of(OpenOrders(declarations), [&](const Order &order) {
        // Investors' orders count only when declarations are named, not in the question about all
        // of them.
        return order.state == Deducting && (!declarations.isEmpty() || !order.isInvestors);
    });
}

Outcome Start(Road road, const Payables &payables, const QString &agreement)
{
    QStringList declarations;
    for (const Ref<IPayable> &payable : payables)
        declarations << payable->SBXH();
    // Taken before Settle, because an order that it finds paid is no longer open afterwards and
    // would escape RequireSettled.
    const std::vector<Order> before = OpenOrders(declarations);
    Settle(declarations);
    RequireSettled(before);

    const QString key = GetBaseFuncs()->NewGUIDStr();
    QJsonArray lines;
    Money total;
    // Written before the request goes out: if no answer comes, the next Settle finds the order by
    // its key.
    AsOne([&] {
        for (const Ref<IPayable> &payable : payables) {
            total += payable->Total();
            QJsonObject line = {
                {"sbxh", payable->SBXH()}, {"ybtye", payable->YBTSE().ToText()}, {"znj", payable->ZNJ().ToText()}};
            if (!payable->TQJNYY().isEmpty())
                line["tqjnyy"] = payable->TQJNYY();
            lines << line;
            // The subquery still sees the row that REPLACE is about to remove, so its DDLSH lives
            // on as YDDLSH; a new debt gets none. An empty WYSBH is filled with SBXH, as the
            // subquery looks the row up by both.
            Execute(QStringLiteral("REPLACE INTO JKZB(KJYWRID,WYSBH,KKFHDM,KKFHMC,SBXH,BBLB,SDYF,SBLX,YBTYE,ZNJ,JKQX,"
                                   "DDLSH,NSRID,YDDLSH) VALUES(?1,?2,'004','',?3,?4,?5,?6,?7,?8,?9,?10,?11,"
                                   "IFNULL((SELECT DDLSH FROM JKZB WHERE KJYWRID=?1 AND WYSBH=?2 AND SBXH=?3),''))"),
                    {Company(), payable->WYSBH().isEmpty() ? payable->SBXH() : payable->WYSBH(), payable->SBXH(),
                     payable->BBLB(), payable->SDYF(), payable->SBLX(), payable->YBTSE(), payable->ZNJ(),
                     payable->JKQX(), key, payable->NSRID()});
        }
        // After the loop, which adds up the total.
        Execute(QStringLiteral("INSERT INTO JKDDB(KJYWRID,DDLSH,JKFS,DDZT,DZSPHM,HJJE,CJSJ) VALUES(?,?,?,0,'',?,?)"),
                {Company(), key, road, total, QDateTime::currentDateTime()});
    });

    QJsonObject request = Request();
    request["ddlsh"] = key;
    request["jkfs"] = QString::number(road);
    request["sfxydjuuid"] = agreement;
    request["mxList"] = lines;
    Outcome outcome;
    outcome.order = key;
    try {
        outcome.answer = Ask("NM004", request).toObject();
        // An answer that doesn't tell the state leaves the order open for Settle.
        outcome.state = StateIn(outcome.answer).value_or(Unanswered);
        outcome.reason = outcome.answer["sbyy"].toString();
    } catch (const AskError &error) {
        // The request surely didn't arrive, so the order can be undone. WhereToVoid is asked after
        // TakeBack and so speaks of an earlier order that is still open, not of this one.
        if (!error.mayHaveArrived) {
            TakeBack(key);
            throw AskError(error.code, error.Message() + WhereToVoid(declarations));
        }
        // It may have arrived, so the order is kept and not taken back, or the debt could be paid
        // twice.
        outcome.reason = error.Message();
    }
    // The reason is stored only for a failure; the caller gets it in the outcome in any case.
    Move(key, road, outcome.state, outcome.answer.value(QStringLiteral("dzsphm")).toString(),
         outcome.state == Failed ? outcome.reason : QString());
    return outcome;
}

// Only asks and changes nothing here; the order's new state arrives with the next Settle.
QString VoidOrder(const QString &order)
{
    QJsonObject request = Request();
    request["ddlsh"] = order;
    try {
        return Ask("NM007", request)["errorMessage"].toString();
    } catch (const AskError &error) {
        if (!error.mayHaveArrived)
            throw;
        // The order may or may not be void by now, so the message tells the user to query again.
        throw AskError(error.code, QStringLiteral("作废请求已发送，但未收到答复，请重新查询。"), true);
    }
}

void Refresh(IKRV_DeclareInfo &record)
{
    IKRV_DeclareManager *manager = nullptr;
    // The stored declaration is the one updated, and the caller's record is then filled from it.
    // When it isn't found or the query fails, the record stays as it was and no error is raised.
    const Ref<IKRV_DeclareInfo> stored = Declaration(record.SBXH(), &manager);
    if (stored && manager->GetTaxPaymentResult(stored.Get(), nullptr) == 0)
        record.AssignFrom(stored.Get());
}

} // namespace PayStore
