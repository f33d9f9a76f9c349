#include "Answers.h"
#include "BusinessPayItems.h"
#include "PaySheets.h"
#include "frame/Base64.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "frame/SaveFile.h"
#include "frame/TextFiles.h"
#include "frame/Waiting.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/Business.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/payment/ISCJYTaxPayManager.h"
#include "payment/ReportNames.h"
#include "platform/qrcode/QRCode.h"

#include <QBuffer>
#include <QDir>
#include <QPainter>
#include <QRegularExpression>

// Paying investors' own tax, a face of the one store of payments. Each debt is paid by an order of its own.

namespace {

using PayStore::Outcome;

const QString NoAnswer = QStringLiteral("未收到答复，请稍后重试。");

// What has to be there.
QString TextIn(const QJsonValue &answer, const char *member)
{
    const QJsonValue value = answer[QLatin1String(member)];
    if (value.isUndefined() || value.isNull())
        throw AskError({}, UnreadableAnswer);
    return value.toVariant().toString();
}

Money AmountIn(const QJsonValue &answer, const char *member)
{
    return Money::FromDouble(TextIn(answer, member).toDouble()).Rounded();
}

int KindOf(const QJsonValue &answer)
{
    return answer["ywlxDm"] == QStringLiteral("A061001032") ? brAnnual : brAdvance;
}

QString RoadCaption(int road)
{
    switch (road) {
#define PAYMENT_ROAD(name, number, caption)                                                                            \
    case number:                                                                                                       \
        return QStringLiteral(caption);
#include "interfaces/payment/PaymentRoads.def"
#undef PAYMENT_ROAD
    default:
        return {};
    }
}

template <class Item>
QString NameOf(const Item &item)
{
    return QStringLiteral("%1（%2至%3）").arg(item.XM(), item.SKSSQQ(), item.SKSSQZ());
}

bool Contains(const QString &text, const QString &part)
{
    const auto plain = [](QString value) { return value.remove(u' ').remove(u'\u3000'); };
    return plain(text).contains(plain(part), Qt::CaseInsensitive);
}

INsrItems &Persons()
{
    return *GetTaxNsrManager()->GetAllNsrItems();
}

// An order that keeps a debt from being paid in another way until it is paid or void.
bool Waits(const QJsonValue &order)
{
    const int state = order["ddzt"].toVariant().toInt();
    return state == PayStore::Issued
        || (state == PayStore::Ended && order["jkfs"].toVariant().toInt() == PayStore::ByVoucher);
}

// Whether money is under way for a debt, or its order was never answered.
int StateOfDebt(const QJsonValue &row)
{
    const Outcome last = PayStore::LastOrder(row["zsuuid"].toString());
    const bool isUnclear =
        (!last.order.isEmpty() && (last.state == PayStore::Unanswered || last.state == PayStore::Deducting))
        || row["ddzt"].toVariant().toInt() == PayStore::Deducting;
    return isUnclear ? bpUnclear : bpDue;
}

int StateOfDebts(const QJsonArray &rows)
{
    int state = bpPaid;
    for (const QJsonValue &row : rows) {
        if (!row["fzsuuid"].toString().isEmpty())
            continue;
        if (StateOfDebt(row) == bpDue)
            return bpDue;
        state = bpUnclear;
    }
    return state;
}

void TakeAgreements(ISCJYTaxPayItem &item, const QJsonArray &answered)
{
    ISCJYSFXYItems &agreements = *item.SFXYItems();
    agreements.Clear();
    for (const QJsonValue &answer : answered) {
        const auto agreement = MakeRef<TSCJYSFXYItem>();
        agreement->SetSFXYDJUUID(TextIn(answer, "sfxydjuuid"));
        agreement->SetKHYH(answer["khyh"].toString());
        agreement->SetJKZH(answer["jkzh"].toString());
        agreements.Add(agreement.Get());
    }
    if (!agreements.FindByKey(item.SFXYDJUUID())) // of several the user has to choose
        item.SetSFXYDJUUID(agreements.GetCount() == 1 ? agreements.GetItem(0)->SFXYDJUUID() : QString());
}

Ref<TSCJYTaxPayItem> ReadItem(const QJsonValue &answer)
{
    const auto item = MakeRef<TSCJYTaxPayItem>();
    item->SetSBXH(TextIn(answer, "sbxh"));
    item->SetZRRDAH(TextIn(answer, "zrrdah"));
    item->SetXM(answer["xm"].toString());
    item->SetBBLB(KindOf(answer));
    item->SetSBLX(answer["sblx"].toVariant().toInt());
    item->SetSKSSQQ(TextIn(answer, "skssqq"));
    item->SetSKSSQZ(TextIn(answer, "skssqz"));
    item->SetYBTSE(AmountIn(answer, "ybtse"));
    item->SetBJZNJ(answer["bjznjsq"] == QStringLiteral("Y"));
    item->SetYQJNBZ(answer["yqjnbz"].toString());
    if (const INsrItem *const person = Persons().FindByArchiveNo(item->ZRRDAH()))
        item->SetNSRID(person->NSRID());
    item->answered = ListIn(answer, "zsList");
    item->state = StateOfDebts(item->answered);
    TakeAgreements(*item, ListIn(answer, "sfxyList"));
    return item;
}

// The period chooses what was paid. What is owed shows until it is paid, however old it is.
bool Fits(const ISCJYTaxPayItem &item, const ISCJYTaxPayCondition &condition)
{
    const QString state = QString::number(item.JKZT());
    const bool isWithin =
        item.SKSSQQ() >= condition.SKSSQQ() && (condition.SKSSQZ().isEmpty() || item.SKSSQZ() <= condition.SKSSQZ());
    const bool isAsked = (isWithin || item.JKZT() != bpPaid)
        && (condition.JKZT().isEmpty() ? item.JKZT() != bpPaid : condition.JKZT().split(u',').contains(state));
    const INsrItem *const person = condition.ZZHM().isEmpty() ? nullptr : Persons().FindByNSRID(item.NSRID());
    return isAsked && (condition.BBLB() == 0 || condition.BBLB() == item.BBLB()) && Contains(item.XM(), condition.XM())
        && (condition.NSRID().isEmpty() || condition.NSRID() == item.NSRID())
        && (condition.ZZHM().isEmpty() || (person && Contains(person->ZZHM(), condition.ZZHM())));
}

// What the authority has of declarations counts as declared here, too.
void RememberDeclarations(const ISCJYTaxPayItems &items)
{
    ISCJYDecFeedManager *const manager = GetSCJYDecFeedManager();
    if (!manager)
        return;
    const auto key = [](const auto &entry) {
        return QStringLiteral("%1/%2/%3/%4").arg(entry.BBLB()).arg(entry.NSRID(), entry.SKSSQQ(), entry.SKSSQZ());
    };
    Ref<ISCJYDeclareInfos> stored;
    if (manager->QueryDeclareInfos(stored, nullptr) != 0)
        throw Refusal(manager->GetErrorInfo());
    QSet<QString> known;
    for (int index = 0; index < stored->GetCount(); ++index)
        known.insert(key(*stored->GetItem(index)));
    const Ref<ISCJYDeclareInfos> unknown = manager->NewDeclareInfos();
    for (int index = 0; index < items.GetCount(); ++index) {
        const ISCJYTaxPayItem &item = *items.GetItem(index);
        if (item.NSRID().isEmpty() || known.contains(key(item)))
            continue;
        const Ref<ISCJYDeclareInfo> record = manager->NewDeclareInfo();
        record->SetKJYWRID(GlobalKjywrInfo()->KJYWRID());
        record->SetBBLB(item.BBLB());
        record->SetNSRID(item.NSRID());
        record->SetSKSSQQ(item.SKSSQQ());
        record->SetSKSSQZ(item.SKSSQZ());
        record->SetSBLX(item.SBLX());
        record->SetSBZT(bsDeclared);
        record->SetSBXH(item.SBXH());
        unknown->Add(record.Get());
    }
    if (unknown->GetCount() > 0 && manager->SaveDeclareInfos(unknown.Get()) != 0)
        throw Refusal(manager->GetErrorInfo());
}

// What the item is about; its late fee stands in the other rows.
const ISCJYQSXXItem *DebtOf(const ISCJYTaxPayItem &item)
{
    for (int index = 0; index < item.QSXXItems()->GetCount(); ++index) {
        if (const ISCJYQSXXItem *const row = item.QSXXItems()->GetItem(index); row->FZSUUID().isEmpty())
            return row;
    }
    return nullptr;
}

Ref<IPayable> PayableOf(const ISCJYTaxPayItem &item)
{
    const ISCJYQSXXItem *const debt = DebtOf(item);
    if (!debt)
        throw Refusal(ecMessage, QStringLiteral("未查询到该笔欠税，请重新获取。"));
    const Ref<IPayable> payable = MakeRef<TPayable>();
    payable->SetSBXH(debt->ZSUUID()); // a declaration can have several
    payable->SetWYSBH(debt->ZSUUID());
    payable->SetBBLB(QString::number(item.BBLB()));
    payable->SetSBLX(item.SBLX());
    payable->SetNSRID(item.NSRID());
    payable->SetYBTSE(item.QSXXItems()->YBTYE());
    payable->SetZNJ(item.QSXXItems()->ZNJ());
    payable->SetJKQX(QDate::fromString(item.QSXXItems()->JKQX(), Qt::ISODate));
    payable->SetTQJNYY(item.TQJNYY());
    return payable;
}

const QString IsPaid = QStringLiteral("缴款成功。");

// What became of a payment from an account, for who waits for it.
QString PayFromAccount(const ISCJYTaxPayItem &item)
{
    const Ref<IPayable> payable = PayableOf(item);
    Outcome outcome = PayStore::Start(PayStore::ByAgreement, {payable}, item.SFXYDJUUID());
    constexpr int questions = 3;
    for (int asked = 0;
         asked < questions && (outcome.state == PayStore::Unanswered || outcome.state == PayStore::Deducting);
         ++asked) {
        if (asked > 0)
            Pause(2000);
        try {
            PayStore::Settle({payable->SBXH()});
        } catch (const AskError &) { // the next question may be answered
            continue;
        }
        const Outcome stored = PayStore::LastOrder(payable->SBXH());
        if (stored.order != outcome.order) // it has never arrived
            throw Refusal(ecMessage, outcome.reason.isEmpty() ? NoAnswer : outcome.reason);
        outcome.state = stored.state;
        outcome.reason = stored.reason;
    }
    switch (outcome.state) {
    case PayStore::Paid:
        return IsPaid;
    case PayStore::Unanswered:
        return QStringLiteral("缴款请求已发送，但未收到答复，请稍后重新查询，请勿重复缴款。");
    case PayStore::Issued:
    case PayStore::Deducting:
        return QStringLiteral("银行正在扣款，请稍后重新查询，请勿重复缴款。");
    default:
        throw Refusal(ecMessage, outcome.reason);
    }
}

// Voids the voucher that the user has, as only the newest print counts. Gives what he has to know about it.
QString VoidLastVoucher(const ISCJYQSXXItem &debt)
{
    if (debt.DDLSH().isEmpty())
        return {};
    const QString voucher = QStringLiteral("\n原凭证（凭证序号%1）").arg(debt.DZSPHM());
    try {
        if (const QString refusal = PayStore::VoidOrder(debt.DDLSH()); !refusal.isEmpty())
            throw Refusal(ecMessage, refusal);
    } catch (const AskError &error) {
        if (!error.mayHaveArrived)
            throw;
        throw Refusal(ecMessage, error.Message() + voucher + QStringLiteral("可能已作废，请重新打印。"));
    }
    return voucher + QStringLiteral("已作废，请勿再用于缴款。");
}

VoucherSheet IssueVoucher(const ISCJYTaxPayItem &item)
{
    const Ref<IPayable> payable = PayableOf(item);
    const QString replaced = VoidLastVoucher(*DebtOf(item));
    Outcome outcome;
    try {
        outcome = PayStore::Start(PayStore::ByVoucher, {payable});
    } catch (const Error &error) {
        throw Refusal(ecMessage, error.Message() + replaced);
    }
    if (outcome.state == PayStore::Failed)
        throw Refusal(ecMessage, outcome.reason + replaced);
    if (outcome.state == PayStore::Unanswered)
        throw Refusal(ecMessage, NoAnswer + replaced);
    VoucherSheet sheet{.number = TextIn(outcome.answer, "dzsphm"),
                       .issued = AuthorityDate().toString(Qt::ISODate),
                       .office = GlobalKjywrInfo()->ZGSWJGMC(),
                       .deadline = QDate::fromString(outcome.answer["jkqx"].toString(), Qt::ISODate),
                       .lines = {},
                       .taxpayer = item.XM(),
                       .taxpayerNumber = {}};
    if (const INsrItem *const person = Persons().FindByNSRID(item.NSRID()))
        sheet.taxpayerNumber = person->NSRSBH().isEmpty() ? person->ZZHM() : person->NSRSBH();
    const QString income = QStringLiteral("经营所得");
    sheet.lines.push_back({income, item.SKSSQQ(), item.SKSSQZ(), payable->YBTSE(), false});
    if (payable->ZNJ() > Money())
        sheet.lines.push_back({income, item.SKSSQQ(), item.SKSSQZ(), payable->ZNJ(), true});
    return sheet;
}

// Where every spreadsheet program may read, also one that is shut off from hidden and temporary folders. A new name
// each time, or a program that still shows an old one would go on doing so.
QString VoucherFile(const QString &number)
{
    return QDir::homePath() + QStringLiteral("/payVoucher-%1.xls").arg(number);
}

void RemoveOldVouchers()
{
    static const QRegularExpression own(QStringLiteral("^payVoucher-\\d+\\.xls$"));
    QDir folder = QDir::home();
    for (const QString &name : folder.entryList({QStringLiteral("payVoucher-*.xls")}, QDir::Files)) {
        if (own.match(name).hasMatch())
            folder.remove(name);
    }
}

// Only the user may read them.
QString WriteOwnVouchers(const std::vector<VoucherSheet> &vouchers)
{
    const QString fileName = VoucherFile(vouchers.front().number);
    constexpr auto own = QFile::ReadOwner | QFile::WriteOwner;
    try {
        QFile file(fileName);
        if (!file.open(QIODevice::WriteOnly, own))
            throw Error(WriteFault(file));
        file.close();
        WriteVouchers(fileName, vouchers);
        file.setPermissions(own);
    } catch (const Error &error) {
        LogMessage(QStringLiteral("[TSCJYTaxPayManager.WriteVouchers]") + error.Message());
        throw Refusal(ecMessage, QStringLiteral("缴税凭证已开具，但文件写入失败，请重新打印。"));
    }
    return fileName;
}

// A code that a phone can read, in the middle of a picture of fixed size.
QString PictureOf(const QString &address)
{
    constexpr int side = 256;
    QImage code;
    for (int dot = 6; dot > 0 && (code.isNull() || code.width() > side); --dot)
        code = QRCode(address, dot);
    if (code.isNull() || code.width() > side)
        throw Refusal(ecMessage, QStringLiteral("二维码生成失败，请重试。"));
    QImage picture(side, side, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.drawImage((side - code.width()) / 2, (side - code.height()) / 2, code);
    painter.end();
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    picture.save(&buffer, "PNG");
    return Base64EncodeString(bytes);
}

Ref<TSCJYJKJLCXItem> ReadRecord(const QJsonValue &order, const QJsonValue &line)
{
    const auto record = MakeRef<TSCJYJKJLCXItem>();
    record->SetZRRDAH(TextIn(line, "zrrdah"));
    record->SetXM(line["xm"].toString());
    if (const INsrItem *const person = Persons().FindByArchiveNo(record->ZRRDAH())) {
        record->SetNSRID(person->NSRID());
        record->SetZZLX(GetZZLXCodeDict()->GetNameByCode(person->ZZLX()));
        record->SetZZHM(person->ZZHM());
    }
    record->SetSKSSQQ(line["skssqq"].toString());
    record->SetSKSSQZ(line["skssqz"].toString());
    record->SetBBLB(KindOf(line));
    record->SetZSJE(AmountIn(line, "ybtse"));
    record->SetZNJ(AmountIn(line, "znj"));
    record->SetZFJE(AmountIn(line, "ybtye") + record->ZNJ());
    record->SetDZSPHM(TextIn(line, "dzsphm"));
    record->SetJKRQ(order["jkrq"].toString());
    record->SetJKFSMC(RoadCaption(order["jkfs"].toVariant().toInt()));
    return record;
}

class TSCJYTaxPayManager final : public TInterfacedObject, public ISCJYTaxPayManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    Ref<ISCJYTaxPayCondition> NewCondition() override { return MakeRef<TSCJYTaxPayCondition>(); }
    Ref<ISCJYTaxPayItem> NewTaxPayItem() override { return MakeRef<TSCJYTaxPayItem>(); }
    Ref<ISCJYTaxPayItems> NewTaxPayItems() override { return MakeRef<TSCJYTaxPayItems>(); }
    Ref<ISCJYJKJLCXItems> NewPayRecords() override { return MakeRef<TSCJYJKJLCXItems>(); }
    Ref<ISCJYTaxPayJSPZItems> NewPayOrders() override { return MakeRef<TSCJYTaxPayJSPZItems>(); }

    QString GetPayStateName(int state) override
    {
        return state == bpDue    ? QStringLiteral("待缴款")
            : state == bpPaid    ? QStringLiteral("缴款成功")
            : state == bpUnclear ? QStringLiteral("缴款状态不明")
                                 : QString();
    }

    ResultCode QueryTaxPayItems(Ref<ISCJYTaxPayItems> &items, ISCJYTaxPayCondition *condition,
                                IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取缴款信息，请稍候..."));
        return Do("QueryTaxPayItems", [&] {
            PayStore::Settle();
            const Ref<ISCJYTaxPayItems> all = NewTaxPayItems(), found = NewTaxPayItems();
            const Ref<ISCJYTaxPayCondition> always = NewCondition();
            for (const QJsonValue &answer : ListIn(Ask("NM001", PeriodRequest(*always)), "list")) {
                const Ref<TSCJYTaxPayItem> item = ReadItem(answer);
                all->Add(item.Get());
                if (Fits(*item, *condition))
                    found->Add(item.Get());
            }
            if (const QString reason = Try([&] { return RememberDeclarations(*all), QString(); }); !reason.isEmpty())
                LogMessage(QStringLiteral("[TSCJYTaxPayManager.RememberDeclarations]")
                           + reason); // it can still be paid
            items = found;
            return 0;
        });
    }

    ResultCode LoadArrears(Ref<ISCJYTaxPayItems> &items, IProgressView *) override
    {
        return Do("LoadArrears", [&] {
            ForEach(*items, [](ISCJYTaxPayItem &item) {
                ISCJYQSXXItems &debts = *item.QSXXItems();
                debts.Clear();
                for (const QJsonValue &answer : dynamic_cast<TSCJYTaxPayItem &>(item).answered) {
                    const auto row = MakeRef<TSCJYQSXXItem>();
                    row->SetZSUUID(TextIn(answer, "zsuuid"));
                    row->SetFZSUUID(answer["fzsuuid"].toString());
                    row->SetYBTYE(AmountIn(answer, "ybtye"));
                    row->SetZNJ(AmountIn(answer, "znj"));
                    row->SetJKQX(TextIn(answer, "jkqx"));
                    row->SetYQJNQX(answer["yqjnqx"].toString());
                    if (row->FZSUUID().isEmpty())
                        row->SetJKZT(StateOfDebt(answer));
                    if (Waits(answer)) {
                        row->SetDDLSH(answer["ddlsh"].toString());
                        row->SetDZSPHM(answer["dzsphm"].toString());
                        row->SetJKFS(answer["jkfs"].toVariant().toInt());
                    }
                    debts.Add(row.Get());
                }
            });
            return 0;
        });
    }

    ResultCode DownloadAgreements(Ref<ISCJYTaxPayItems> &items, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取三方协议信息，请稍候..."));
        return Do("DownloadAgreements", [&] {
            QJsonArray investors;
            ForEach(*items, [&](ISCJYTaxPayItem &item) {
                if (!investors.contains(item.ZRRDAH()))
                    investors << item.ZRRDAH();
            });
            QJsonObject request = CompanyRequest();
            request["nsrlx"] = "2";
            request["zrrdahList"] = investors;
            QHash<QString, QJsonArray> agreements;
            for (const QJsonValue &agreement : ListIn(Ask("NM003", request), "list")) {
                if (agreement["yxbz"] == QStringLiteral("Y"))
                    agreements[TextIn(agreement, "zrrdah")] << agreement;
            }
            ForEach(*items, [&](ISCJYTaxPayItem &item) { TakeAgreements(item, agreements.value(item.ZRRDAH())); });
            return 0;
        });
    }

    ResultCode CheckTaxPayItem(ISCJYTaxPayItem *item) override
    {
        return Do("CheckTaxPayItem", [&] {
            const ISCJYQSXXItem *const debt = DebtOf(*item);
            const int road = item->JKFS();
            const bool isForPhone = road == PayStore::ByUnionPay || road == PayStore::ByCode;
            // Only the newest print of a voucher counts; one from another computer may lie at the bank already.
            const bool isReplaced = debt && road == PayStore::ByVoucher && debt->JKFS() == PayStore::ByVoucher
                && PayStore::LastOrder(PayableOf(*item)->SBXH()).order == debt->DDLSH();
            const QString fault = item->JKZT() == bpPaid ? QStringLiteral("已缴款，无需重复缴款。")
                : item->JKZT() == bpUnclear ? QStringLiteral("缴款状态不明，请稍后重新查询，请勿重复缴款。")
                : isForPhone && !Persons().FindByNSRID(item->NSRID())
                ? QStringLiteral("未在【人员信息采集】功能中采集，请先采集后再缴税。")
                : debt && !debt->DDLSH().isEmpty() && !isReplaced
                ? QStringLiteral("已有未完成的缴款（电子税票号码%1），请先在【支付订单管理】中作废。")
                      .arg(debt->DZSPHM())
                : road == PayStore::ByAgreement && item->SFXYDJUUID().isEmpty()
                ? QStringLiteral("未选择个人三方协议账户。")
                : QString();
            if (!fault.isEmpty())
                throw Refusal(ecMessage, NameOf(*item) + fault);
            return 0;
        });
    }

    ResultCode CheckBeforePay(ISCJYTaxPayItems *items, IProgressView *) override
    {
        return Do("CheckBeforePay", [&]() -> int {
            bool hasApplied = false;
            ForEach(*items, [&](const ISCJYTaxPayItem &item) { hasApplied |= item.BJZNJ(); });
            if (hasApplied)
                m_error->SetError(ecMessage, LateFeeQuestion);
            return hasApplied ? int(MustConfirm) : 0;
        });
    }

    ResultCode CheckDeferral(ISCJYTaxPayItems *items, IProgressView *) override
    {
        return Do("CheckDeferral", [&] {
            ForEach(*items, [](ISCJYTaxPayItem &item) { item.SetSFYQJN(item.YQJNBZ()); });
            return 0;
        });
    }

    ResultCode ApplyDeferral(ISCJYTaxPayItems *items, IProgressView *view) override
    {
        return Do("ApplyDeferral", [&] {
            QStringList lines;
            for (const QJsonValue &answer : ListIn(Decide("1", *items, view), "list")) {
                ForEach(*items, [&](const ISCJYTaxPayItem &item) {
                    if (DebtOf(item) && DebtOf(item)->ZSUUID() == TextIn(answer, "sbxh"))
                        lines << QStringLiteral("%1延缓缴纳%2元，缴税期限延至%3。")
                                     .arg(NameOf(item), AmountIn(answer, "ybtye").ToText(), TextIn(answer, "jkqx"));
                });
            }
            m_error->SetError(ecMessage, lines.join(u'\n'));
            return 0;
        });
    }

    ResultCode PayDeferredNow(ISCJYTaxPayItems *items, IProgressView *view) override
    {
        return Do("PayDeferredNow", [&] { return Decide("2", *items, view), 0; });
    }

    ResultCode PayByAgreement(ISCJYTaxPayItems *items, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在发送缴款请求，请稍候..."));
        return Do("PayByAgreement", [&] {
            QStringList lines;
            bool isDone = true;
            ForEach(*items, [&](const ISCJYTaxPayItem &item) {
                const QString outcome = Try([&] { return PayFromAccount(item); }, "缴款失败，失败原因：");
                isDone &= outcome == IsPaid;
                lines << NameOf(item) + outcome;
            });
            m_error->SetError(ecMessage, lines.join(u'\n'));
            return isDone ? 0 : -1;
        });
    }

    ResultCode PrintBankVoucher(ISCJYTaxPayItems *items, QString &fileName, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在开具缴税凭证，请稍候..."));
        return Do("PrintBankVoucher", [&] {
            fileName.clear();
            QStringList lines;
            std::vector<VoucherSheet> vouchers;
            ForEach(*items, [&](const ISCJYTaxPayItem &item) {
                try {
                    vouchers.push_back(IssueVoucher(item));
                } catch (const Error &error) {
                    lines << QStringLiteral("%1缴税凭证开具失败，失败原因：%2").arg(NameOf(item), error.Message());
                }
            });
            if (!vouchers.empty())
                fileName = WriteOwnVouchers(vouchers);
            return Conclude(lines);
        });
    }

    ResultCode GetUnionPayContent(ISCJYTaxPayItem *item, QString &content, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在发送缴款请求，请稍候..."));
        return Do("GetUnionPayContent", [&] {
            content =
                PageIn(PayStore::Start(PayStore::ByUnionPay, {PayableOf(*item)}), "content")["content"].toString();
            return 0;
        });
    }

    ResultCode CreateQRCodes(ISCJYTaxPayItems *items, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在生成二维码，请稍候..."));
        return Do("CreateQRCodes", [&] {
            QStringList lines;
            ForEach(*items, [&](ISCJYTaxPayItem &item) {
                const QJsonObject order = PageIn(PayStore::Start(PayStore::ByCode, {PayableOf(item)}), "content");
                item.SetEWM(PictureOf(PageToPay(order["content"].toString())));
                lines << QStringLiteral("二维码已生成，请在30分钟内扫码支付。电子税票号码：%1。")
                             .arg(TextIn(order, "dzsphm"));
            });
            m_error->SetError(ecMessage, lines.join(u'\n'));
            return 0;
        });
    }

    ResultCode RefreshPayState(ISCJYTaxPayItem *item, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取缴款结果，请稍候..."));
        return Do("RefreshPayState", [&] { return Refresh(*item), 0; });
    }
    ResultCode UpdatePayState(ISCJYTaxPayItem *item, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在更新缴款状态，请稍候..."));
        return Do("UpdatePayState", [&] { return Refresh(*item), 0; });
    }

    ResultCode QueryPayOrders(Ref<ISCJYTaxPayJSPZItems> &orders, ISCJYTaxPayCondition *condition,
                              IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取支付订单，请稍候..."));
        return Do("QueryPayOrders", [&] {
            const Ref<ISCJYTaxPayJSPZItems> found = NewPayOrders();
            for (const QJsonValue &answer : ListIn(Ask("NM006", PeriodRequest(*condition)), "list")) {
                const QJsonValue line = ListIn(answer, "mxList").first();
                if (!Waits(answer) || !Contains(line["xm"].toString(), condition->XM()))
                    continue;
                const auto order = MakeRef<TSCJYTaxPayJSPZItem>();
                order->SetDDLSH(TextIn(answer, "ddlsh"));
                order->SetBBLX(GetSCJYDecFeedManager()->GetBBLBName(KindOf(line)));
                order->SetDZSPH(answer["dzsphm"].toString());
                order->SetXM(line["xm"].toString());
                order->SetJKQX(answer["jkqx"].toString());
                order->SetHJJE(AmountIn(answer, "hjje"));
                order->SetKPRQ(answer["kprq"].toString());
                found->Add(order.Get());
            }
            orders = found;
            return 0;
        });
    }

    ResultCode VoidPayOrders(ISCJYTaxPayJSPZItems *orders, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在作废电子税票，请稍候..."));
        return Do("VoidPayOrders", [&] {
            QStringList lines;
            bool isDone = true;
            ForEach(*orders, [&](const ISCJYTaxPayJSPZItem &order) {
                const QString refusal = Try([&] { return PayStore::VoidOrder(order.DDLSH()); });
                isDone &= refusal.isEmpty();
                lines << (refusal.isEmpty()
                              ? QStringLiteral("电子税票[%1]作废成功。").arg(order.DZSPH())
                              : QStringLiteral("电子税票[%1]作废失败，失败原因：%2").arg(order.DZSPH(), refusal));
            });
            (void)Try([] { return PayStore::Settle(), QString(); }); // the next list does it again
            m_error->SetError(ecMessage, lines.join(u'\n'));
            return isDone ? 0 : -1;
        });
    }

    ResultCode QueryPayRecords(Ref<ISCJYJKJLCXItems> &records, ISCJYTaxPayCondition *condition,
                               IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取缴款记录，请稍候..."));
        return Do("QueryPayRecords", [&] {
            std::vector<Ref<TSCJYJKJLCXItem>> found;
            for (const QJsonValue &order : ListIn(Ask("NM006", PeriodRequest(*condition)), "list")) {
                if (order["ddzt"].toVariant().toInt() != PayStore::Paid)
                    continue;
                for (const QJsonValue &line : ListIn(order, "mxList")) {
                    const Ref<TSCJYJKJLCXItem> record = ReadRecord(order, line);
                    record->SetZFZTMC(GetPayStateName(bpPaid));
                    if ((condition->BBLB() == 0 || condition->BBLB() == record->BBLB())
                        && (condition->NSRID().isEmpty() || condition->NSRID() == record->NSRID()))
                        found.push_back(record);
                }
            }
            std::ranges::stable_sort(found, std::greater(), [](const Ref<TSCJYJKJLCXItem> &record) {
                return std::pair(record->JKRQ(), record->SKSSQZ());
            });
            records = NewPayRecords();
            Fill(records.Get(), found);
            return 0;
        });
    }

    ResultCode ExportPayRecords(IExportInfo *info, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在导出到Excel文件，请稍候"));
        return Do("ExportPayRecords", [&] {
            WritePayRecords(info->FileName(), *info->Data());
            m_error->SetError(ecMessage, QStringLiteral("成功导出%1条缴款记录。").arg(info->Data()->GetCount()));
            return 0;
        });
    }

    ResultCode IssueTaxCertificates(ISCJYJKJLCXItems *records, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在开具完税证明..."));
        return Do("IssueTaxCertificates", [&] {
            QStringList lines;
            bool hasAny = false;
            ForEach(*records, [&](ISCJYJKJLCXItem &item) {
                auto &record = dynamic_cast<TSCJYJKJLCXItem &>(item);
                const QString refusal = Try([&] { return Certify(record), QString(); });
                hasAny |= refusal.isEmpty();
                lines << NameOf(record)
                        + (refusal.isEmpty() ? QStringLiteral("完税证明开具成功。")
                                             : QStringLiteral("完税证明开具失败，失败原因：%1").arg(refusal));
            });
            m_error->SetError(ecMessage, lines.join(u'\n'));
            return hasAny ? 0 : -1;
        });
    }

    ResultCode SaveTaxCertificates(IExportInfo *info, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在导出"));
        return Do("SaveTaxCertificates", [&] {
            const QString folder = QDir(info->FileName()).path() + u'/';
            for (int index = 0; index < info->Data()->GetCount(); ++index) {
                const auto &record = *info->Data()->At<TSCJYJKJLCXItem>(index);
                const QString name = FileNamePart(
                    QStringLiteral("【%1】_【%2至%3】_完税证明").arg(record.XM(), record.SKSSQQ(), record.SKSSQZ()));
                for (const QByteArray &picture : record.certificates) {
                    if (const QString reason = SaveNumbered(folder, name, picture); !reason.isEmpty())
                        throw Refusal(ecMessage, reason);
                }
            }
            return 0;
        });
    }

private:
    template <class Body>
    int Do(const char *operation, Body &&body)
    {
        return Run((QByteArray("TSCJYTaxPayManager.") + operation).constData(), m_error.Get(), body);
    }
    template <class List, class Body>
    static void ForEach(const List &items, Body &&body)
    {
        for (int index = 0; index < items.GetCount(); ++index)
            body(*items.GetItem(index));
    }
    // One of several that fails doesn't stop the others: gives the reason.
    template <class Body>
    static QString Try(Body &&body, const char *failure = "")
    {
        try {
            return body();
        } catch (const Error &error) {
            return QString::fromUtf8(failure) + error.Message();
        }
    }
    int Conclude(const QStringList &failures)
    {
        if (!failures.isEmpty())
            m_error->SetError(ecMessage, failures.join(u'\n'));
        return failures.isEmpty() ? 0 : -1;
    }

    static QJsonObject PeriodRequest(const ISCJYTaxPayCondition &condition)
    {
        QJsonObject request = CompanyRequest();
        request["nsrlx"] = "2";
        request["skssqq"] = condition.SKSSQQ();
        request["skssqz"] = condition.SKSSQZ();
        request["kprqq"] = condition.KPRQQ();
        request["kprqz"] = condition.KPRQZ();
        return request;
    }

    // Whether the deferral is taken; the next list tells what holds.
    static QJsonValue Decide(const char *decision, const ISCJYTaxPayItems &items, IProgressView *view)
    {
        const Progress progress(view, QStringLiteral("正在提交延缓缴纳确认，请稍候..."));
        QJsonArray lines;
        ForEach(items, [&](const ISCJYTaxPayItem &item) {
            lines << QJsonObject{{"sbxh", PayableOf(item)->SBXH()}, {"jsyyDm", item.JSYYDM()}, {"bz", item.BZ()}};
        });
        QJsonObject request = CompanyRequest();
        request["cz"] = QLatin1String(decision);
        request["mxList"] = lines;
        try {
            return Ask("NR003", request);
        } catch (const AskError &error) {
            if (error.mayHaveArrived)
                throw Refusal(ecMessage, QStringLiteral("未收到答复，请重新查询后再操作。"));
            throw;
        }
    }

    static void Refresh(ISCJYTaxPayItem &item)
    {
        QStringList debts;
        ForEach(*item.QSXXItems(), [&](const ISCJYQSXXItem &row) { debts << row.ZSUUID(); });
        PayStore::Settle(debts);
        ForEach(*item.QSXXItems(), [](ISCJYQSXXItem &row) {
            const Outcome last = PayStore::LastOrder(row.ZSUUID());
            if (!last.order.isEmpty())
                row.SetJKZT(last.state == PayStore::Paid                                                  ? bpPaid
                                : last.state == PayStore::Unanswered || last.state == PayStore::Deducting ? bpUnclear
                                                                                                          : bpDue);
        });
    }

    static void Certify(TSCJYJKJLCXItem &record)
    {
        QJsonObject request = CompanyRequest();
        request["nsrlxDm"] = "2";
        request["nsrdah"] = record.ZRRDAH();
        request["dzsphm"] = record.DZSPHM();
        request["jyqdDm"] = "13";
        request["suffix"] = "png";
        QList<QByteArray> pictures;
        for (const QJsonValue &ticket : ListIn(Ask("NM009", request), "mxList")) {
            for (const QJsonValue &image : ticket["imgBase64List"].toArray()) {
                if (const QByteArray picture = Base64DecodeString(image.toString()); !picture.isEmpty())
                    pictures << picture;
            }
        }
        if (pictures.isEmpty())
            throw Refusal(ecMessage, QStringLiteral("未获取到完税证明，请稍后再试。"));
        record.certificates = pictures;
    }

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

const ServiceRegistration<ISCJYTaxPayManager, TSCJYTaxPayManager> registration;

const bool cleansUp = [] {
    RegisterInitProc(&RemoveOldVouchers);
    return true;
}();

} // namespace
