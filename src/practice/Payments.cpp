/*
 * Works out what is left to pay and its late fee, issues orders for it and settles them.
 * NewPayOrder compares what the client wants to pay with what PayableOf finds today, stores the
 * order and writes its number into the debt, which is how later calls get from a debt to its
 * latest order. Deduct, AskBank, FinishDeductions, PayAtCounter and PayTax all settle through
 * Finish, which sets the order to Paid and the debt to zero. No clock runs here: FindOrder ends
 * overdue orders as it reads them.
 */
#include "Payments.h"

#include "Business.h"
#include "Clock.h"
#include "Reports.h"
#include "Services.h"

#include <QCryptographicHash>
#include <QFile>
#include <QJsonDocument>

// What companies owe and how they pay it. A debt stands in the document "payment" of its declaration, each attempt to
// pay in a "payorder"; at most one attempt for a debt is unfinished.

enum Road {
// The list of roads is included twice, with another meaning of the macro each time: here it gives
// the enumerators their numbers, in AddTicket it pairs the numbers with captions. A new road in
// the list reaches both.
#define PAYMENT_ROAD(name, number, ...) name = number,
#include "interfaces/payment/PaymentRoads.def"
#undef PAYMENT_ROAD
};
// The numbers are stored in orders and sent to clients, so their order here must stay: Issued is
// 1, Paid is 3, Ended is 6.
enum OrderState { Issued = 1, Deducting, Paid, Failed, Void, Ended };

static const QString Payment = QStringLiteral("payment");
static const QString Order = QStringLiteral("payorder");
static const QString Deduction = QStringLiteral("deduction"); // that a bank is at work on

// Amounts are stored as text. A missing member, or one that is not text, reads as zero, and
// callers rely on that for records they did not find.
static Money Amount(const QJsonValue &value)
{
    return Money::FromDouble(value.toString().toDouble()).Rounded();
}

// Takes a month or a day in it. The deadline is the 15th of the next month, moved to Monday from a
// weekend: for 2024-05 the 15th of June is a Saturday, day 6, so 8 - 6 = 2 days are added and the
// 17th results. Public holidays are not considered.
QDate PaymentDeadline(const QString &month)
{
    const QDate first = QDate::fromString(month.left(7) + QStringLiteral("-01"), Qt::ISODate).addMonths(1);
    const QDate day = first.addDays(14);
    return day.dayOfWeek() > 5 ? day.addDays(8 - day.dayOfWeek()) : day;
}

// Gives the first day of each month with an open debt, without business income. Being ISO dates,
// they sort by time as text.
QStringList MonthsToPay(Store &store, const QString &company)
{
    QStringList months;
    for (const QJsonObject &payment : store.List(Payment, company)) {
        if (!IsBusiness(payment) && Amount(payment["ybtye"]) > Money())
            months << payment["skssqq"].toString();
    }
    months.removeDuplicates();
    months.sort();
    return months;
}

// Half a thousandth for each day, rounded once; up to 1.00 isn't charged.
Money LateFee(Money tax, const QDate &deadline, const QDate &day)
{
    // Before the deadline the difference is negative; without the 0 an early payment would get a
    // negative fee.
    const qint64 days = std::max<qint64>(0, deadline.daysTo(day));
    // Counts in whole cents, and the added 5000 rounds half up. A tax of 1000.00 is 100000 cents:
    // three days late give 1505000 / 10000 = 150 cents, so 1.50 is charged; two days give exactly
    // 100 cents, which is not above the limit, so nothing is.
    const qint64 cents = (tax.Rounded().Count() / 100 * days * 5 + 5000) / 10000;
    return cents > 100 ? Money::FromCount(cents * 100) : Money();
}

// A voucher that has ended still counts as unfinished and blocks a new order for its debt until it
// is voided. An order by another road frees the debt when it ends.
static bool IsUnfinished(const QJsonObject &order)
{
    const int state = order["ddzt"].toInt();
    return state == Issued || state == Deducting || (state == Ended && order["jkfs"].toInt() == ByVoucher);
}

static void PutOrder(Store &store, const QJsonObject &order)
{
    store.Put(Order, order["ddlsh"].toString(), order["djxh"].toString(), order);
}

// An order that nobody has paid ends by itself.
static QJsonObject FindOrder(Store &store, const QString &number)
{
    const QJsonObject stored = store.Get(Order, number);
    if (stored["ddzt"].toInt() != Issued)
        return stored;
    QJsonObject order = stored;
    const bool isVoucher = order["jkfs"].toInt() == ByVoucher;
    const QDateTime made = QDateTime::fromString(order["made"].toString(), Qt::ISODate);
    // A voucher lasts through its deadline, or through the day it was made if that is later.
    // Orders by other roads last 30 minutes.
    const QDate last = std::max(QDate::fromString(order["jkqx"].toString(), Qt::ISODate), made.date());
    if (isVoucher ? Clock::Today() > last : made.secsTo(Clock::Now()) > 30 * 60) {
        order["ddzt"] = Ended;
        PutOrder(store, order);
    }
    return order;
}

// Returns the number of the order that blocks this debt, or an empty string if a new one may be
// made. Reading through FindOrder matters, as an order whose time is over may cease to block.
QString UnfinishedPayment(Store &store, const QString &sbxh)
{
    const QJsonObject order = FindOrder(store, store.Get(Payment, sbxh)["ddlsh"].toString());
    return IsUnfinished(order) ? order["dzsphm"].toString() : QString();
}

// Moves those entries of a debt that are in state from to state to and writes the members of more
// into them. Entries in other states are kept unchanged. It reads and stores the debt itself, so a
// copy the caller read earlier is out of date afterwards.
static void SetEntries(Store &store, const QString &sbxh, const char *from, const char *to,
                       const QJsonObject &more = {})
{
    QJsonObject payment = store.Get(Payment, sbxh);
    QJsonArray entries;
    if (!payment.contains(QStringLiteral("spList")))
        return; // business income has none
    for (const QJsonValue &value : payment["spList"].toArray()) {
        QJsonObject entry = value.toObject();
        if (entry["jsztDm"] == QLatin1String(from)) {
            entry["jsztDm"] = QLatin1String(to);
            for (auto member = more.begin(); member != more.end(); ++member)
                entry[member.key()] = member.value();
        }
        entries << entry;
    }
    payment["spList"] = entries;
    store.Put(Payment, sbxh, payment["djxh"].toString(), payment);
}

// Gives the prefix and a running number of 13 digits: number 42 becomes 33101 followed by
// 0000000000042. Orders and paid lines draw from the same sequence, so their numbers never
// coincide.
QString NewReceipt(Store &store)
{
    return QStringLiteral("33101")
        + QString::number(store.NextNumber(QStringLiteral("receipt"))).rightJustified(13, u'0');
}

// Records one payment as a ticket: kind 10 for the tax, 20 for its late fee.
void AddTicket(Store &store, const QJsonObject &payment, const QString &kind, const QString &amount,
               const QString &number, const QDate &day, int road)
{
    const std::pair<int, QString> roads[] = {
#define PAYMENT_ROAD(name, number, caption) {number, QStringLiteral(caption)},
#include "interfaces/payment/PaymentRoads.def"
#undef PAYMENT_ROAD
    };
    // A road that is not in the list leaves the caption empty.
    const auto *const paidBy = std::ranges::find(roads, road, &std::pair<int, QString>::first);
    const bool isLateFee = kind == u"20";
    // The form comes from the kind of report if there is one, otherwise from the debt itself.
    const ReportKind *const report = FindReportKind(payment["ywlxDm"].toString());
    const QString form = report ? QString(report->form) : payment["yzpzzlDm"].toString();
    const QHash<QString, QString> items = {
        {"A061005019", QStringLiteral("综合所得")},    {"A061005018", QStringLiteral("分类所得")},
        {"A061005020", QStringLiteral("非居民所得")},  {"A061005002", QStringLiteral("限售股转让所得")},
        {BusinessAdvance, QStringLiteral("经营所得")}, {BusinessAnnual, QStringLiteral("经营所得")}};
    const QString djxh = payment["djxh"].toString();
    QJsonObject ticket = {{"dzsphm", number},
                          {"sbxh", payment["sbxh"]},
                          {"skzlDm", kind},
                          {"sjje", amount},
                          {"jkrq", day.toString(Qt::ISODate)},
                          {"skssqq", payment["skssqq"]},
                          {"yzpzzlDm", isLateFee ? QStringLiteral("BDA0010003") : form},
                          {"pzzlDm", "000006010"},
                          {"skjnfsmc", paidBy == std::end(roads) ? QString() : paidBy->second},
                          {"zsxmmc", "个人所得税"},
                          {"zspmmc", items.value(payment["ywlxDm"].toString(), QStringLiteral("个人所得税"))}};
    // A late fee has a form code of its own, so these two members lead back to the declaration and
    // form of the tax it belongs to.
    if (isLateFee) {
        ticket["zsSbxh"] = payment["sbxh"];
        ticket["zsYzpzzlDm"] = form;
    }
    for (const char *member : {"skssqz", "zrrdah"}) { // of an investor's own tax
        if (payment.contains(QLatin1String(member)))
            ticket[QLatin1String(member)] = payment[QLatin1String(member)];
    }
    // The kind is part of the key because tax and late fee share a receipt number; without it the
    // second ticket would replace the first.
    store.Put(QStringLiteral("ticket"), djxh + u'/' + number + u'/' + kind, djxh, ticket);
}

// Settles all lines of an order, whatever state it was in, so callers check that first. Each line
// gets its own receipt number, apart from the number of the order. An order of two lines, one of
// them late, yields two receipts and three tickets.
static void Finish(Store &store, QJsonObject &order)
{
    order["ddzt"] = Paid;
    order["jkrq"] = Clock::Today().toString(Qt::ISODate);
    QJsonArray lines;
    for (const QJsonValue &ordered : order["mxList"].toArray()) {
        QJsonObject line = ordered.toObject();
        const QString sbxh = line["sbxh"].toString(), number = NewReceipt(store);
        // Entries are in A1 normally and in A3 while a bank is at work, so both lead to A2.
        for (const char *open : {"A1", "A3"})
            SetEntries(store, sbxh, open, "A2", {{"dzsphm", number}, {"jkrq", order["jkrq"]}});
        // Read only now, after SetEntries has stored its changes; an earlier copy would undo them
        // when it is stored below.
        QJsonObject payment = store.Get(Payment, sbxh);
        // The amounts are those fixed in the line when the order was made, so a late fee does not
        // grow between order and payment.
        AddTicket(store, payment, QStringLiteral("10"), line["ybtye"].toString(), number, Clock::Today(),
                  order["jkfs"].toInt());
        if (Amount(line["znj"]) > Money())
            AddTicket(store, payment, QStringLiteral("20"), line["znj"].toString(), number, Clock::Today(),
                      order["jkfs"].toInt());
        payment["ybtye"] = "0.00";
        store.Put(Payment, sbxh, payment["djxh"].toString(), payment);
        line["dzsphm"] = number;
        lines << line;
    }
    order["mxList"] = lines;
    PutOrder(store, order);
    // Otherwise FinishDeductions would find the record later and settle the order a second time.
    // Orders without a deduction have nothing to remove.
    store.Remove(Deduction, order["ddlsh"].toString());
}

// Reads the file anew on each call, so changes to it count from the next request on. A file that
// can't be opened refuses the request with the system's message; one that isn't valid JSON acts
// like an empty one.
static QJsonDocument PracticeData(const Call &call)
{
    QFile file(call.dataFolder + QStringLiteral("/practice/authority.json"));
    if (!file.open(QIODevice::ReadOnly))
        throw Refusal(file.errorString());
    return QJsonDocument::fromJson(file.readAll());
}

QJsonArray BankAccounts(const Call &call)
{
    return PracticeData(call)["bankAccounts"][call.company].toArray();
}

// An investor's own, in the order in which the authority knows them.
static QJsonArray AccountsOf(const Call &call, const QString &investor)
{
    const QJsonArray investors = FindBusiness(call)["tzzList"].toArray();
    const auto found =
        std::ranges::find_if(investors, [&](const QJsonValue &entry) { return entry["zrrdah"] == investor; });
    QJsonArray accounts;
    if (found == investors.end())
        return accounts;
    // The position of the investor in the list of the business picks the accounts, so another
    // order of that list gives the investors other accounts. A position beyond the data yields
    // none.
    for (const QJsonValue &account : PracticeData(call)["investorAccounts"][found - investors.begin()].toArray()) {
        QJsonObject own = account.toObject();
        own["hm"] = found->toObject()["xm"];
        accounts << own;
    }
    return accounts;
}

// The key of an agreement, which isn't its number.
static QString AgreementKey(const QJsonValue &account)
{
    // An account without an agreement gets an empty key, which FindAccount never accepts as a
    // match.
    const QString number = account["sfxyh"].toString();
    return number.isEmpty()
        ? number
        : QString::fromLatin1(QCryptographicHash::hash(number.toUtf8(), QCryptographicHash::Md5).toHex());
}

// Of who owes the tax.
static QJsonObject FindAccount(const Call &call, const QJsonObject &payment, const QString &agreement)
{
    // Business income is paid from the accounts of the investor who owes it, other tax from those
    // of the company.
    const QJsonArray accounts =
        IsBusiness(payment) ? AccountsOf(call, payment["zrrdah"].toString()) : BankAccounts(call);
    for (const QJsonValue &account : accounts) {
        if (!agreement.isEmpty() && AgreementKey(account) == agreement)
            return account.toObject();
    }
    return {};
}

// Small amounts are taken at once. With others the bank is done after some seconds, or when somebody asks for the first
// or the second time.
static void Deduct(const Call &call, QJsonObject &order)
{
    const QJsonObject account = FindAccount(call, order["mxList"][0].toObject(), order["sfxydjuuid"].toString());
    const QString key = account["zh"].toString();
    // The balance in the practice data never changes. What has been taken from an account is added
    // up in the store under its number, and the difference is what is left.
    const Money spent = Amount(call.store.Get(QStringLiteral("spent"), key)["amount"]);
    const Money total = Amount(order["hjje"]);
    // Up to 1000.00 needs no question, up to 50000.00 one, and 50000.01 already two.
    const int questions = total <= Money(1000) ? 0 : total <= Money(50000) ? 1 : 2;
    // An account that wasn't found has no money, so the order fails here too. A failed order no
    // longer blocks its debt.
    if (total > Amount(account["money"]) - spent) {
        order["ddzt"] = Failed;
        order["sbyy"] = QStringLiteral("账户余额不足。");
        return PutOrder(call.store, order);
    }
    // Booked before the bank is done, so a second order meanwhile sees the smaller balance.
    call.store.Put(QStringLiteral("spent"), key, {}, {{"amount", (spent + total).ToText()}});
    if (questions == 0)
        return Finish(call.store, order);
    constexpr int seconds = 15; // for each of them
    order["ddzt"] = Deducting;
    PutOrder(call.store, order);
    // The deduction ends by whichever comes first: AskBank counting the questions down to 0, or
    // FinishDeductions finding the time reached. Two questions give it 30 seconds.
    call.store.Put(Deduction, order["ddlsh"].toString(), call.company,
                   {{"ddlsh", order["ddlsh"]},
                    {"questions", questions},
                    {"until", Clock::Now().addSecs(questions * seconds).toString(Qt::ISODate)}});
    for (const QJsonValue &line : order["mxList"].toArray())
        SetEntries(call.store, line["sbxh"].toString(), "A1", "A3");
}

// Expects an order in state Deducting. With two questions left the first call stores 1 and the
// order stays as it is; the second gets 0 and finishes it. The caller's order is changed along
// with the stored one.
static void AskBank(Store &store, QJsonObject &order)
{
    QJsonObject deduction = store.Get(Deduction, order["ddlsh"].toString());
    const int questions = deduction["questions"].toInt() - 1;
    if (questions <= 0)
        return Finish(store, order);
    deduction["questions"] = questions;
    store.Put(Deduction, order["ddlsh"].toString(), order["djxh"].toString(), deduction);
}

// Settles the company's deductions whose time has come, even if nobody asked about the orders.
// Those still running are left for later.
void FinishDeductions(Store &store, const QString &company)
{
    for (const QJsonObject &deduction : store.List(Deduction, company)) {
        if (QDateTime::fromString(deduction["until"].toString(), Qt::ISODate) > Clock::Now())
            continue;
        QJsonObject order = store.Get(Order, deduction["ddlsh"].toString());
        Finish(store, order);
    }
}

// Describes a debt as it stands today: the late fee is worked out afresh, and the state is that of
// the latest order. Reading it can end an overdue order through FindOrder.
static QJsonObject PayableOf(Store &store, const QJsonObject &payment)
{
    // Business income carries its own deadline, for other tax it follows from the month.
    const QDate deadline = IsBusiness(payment) ? QDate::fromString(payment["jkqx"].toString(), Qt::ISODate)
                                               : PaymentDeadline(payment["skssqq"].toString());
    const Money tax = Amount(payment["ybtye"]), fee = LateFee(tax, deadline, Clock::Today());
    const QJsonObject order = FindOrder(store, payment["ddlsh"].toString());
    const QString first = payment["skssqq"].toString();
    // Going a month ahead and a day back gives the last day of any month: 2024-02-01 leads to
    // 2024-02-29. A debt with an end of its own replaces this below.
    const QDate month = QDate::fromString(first, Qt::ISODate);
    QJsonObject payable = {{"sbxh", payment["sbxh"]},
                           {"ywlxDm", payment["ywlxDm"]},
                           {"sblx", payment["sblx"]},
                           {"skssqq", first},
                           {"skssqz", month.addMonths(1).addDays(-1).toString(Qt::ISODate)},
                           {"ybtse", payment["ybtse"]},
                           {"ybtye", tax.ToText()},
                           {"znj", fee.ToText()},
                           {"jkqx", deadline.toString(Qt::ISODate)},
                           {"skgkDm", "3101150000"},
                           {"skgkMc", "国家金库上海市浦东新区支库"},
                           {"djzclxDm", "173"},
                           {"djzclxMc", "私营有限责任公司"},
                           {"bjznjsq", deadline.daysTo(Clock::Today()) > 60 ? "Y" : "N"},
                           {"ddlsh", order["ddlsh"]},
                           {"jkfs", order["jkfs"]},
                           {"ddzt", order["ddzt"]},
                           {"dzsphm", order["dzsphm"]},
                           {"sbyy", order["sbyy"]}};
    for (const char *member : {"skssqz", "zrrdah", "xm", "declaration"}) { // of an investor's own tax
        if (payment.contains(QLatin1String(member)))
            payable[QLatin1String(member)] = payment[QLatin1String(member)];
    }
    const QJsonObject company = store.Get(QStringLiteral("company"), payment["djxh"].toString());
    payable["swjgDm"] = company["ZGSWJG"];
    payable["swjgMc"] = QStringLiteral("Varnholt上海市浦东新区税务局");
    payable["zsList"] = QJsonArray{QJsonObject{{"zsuuid", payment["sbxh"]},
                                               {"fzsuuid", ""},
                                               {"skzlDm", "10"},
                                               {"ybtye", tax.ToText()},
                                               {"znj", fee.ToText()},
                                               {"jkqx", payable["jkqx"]},
                                               {"yqjnqx", ""}}};
    return payable;
}

// ISO dates compare as text. An empty bound is open, and both bounds belong to the range.
static bool IsWithin(const Call &call, const QJsonValue &day)
{
    const QString from = call.Text("skssqq"), to = call.Text("skssqz"), text = day.toString();
    return (from.isEmpty() || text >= from) && (to.isEmpty() || text <= to);
}

static bool IsForInvestors(const Call &call)
{
    return call.Text("nsrlx") == u"2";
}

// A debt and, as a row of its own, its late fee.
static void AddDebt(QJsonArray &rows, const QJsonObject &payable, const QJsonValue &deferredTo)
{
    // The tax row shows a late fee of 0.00 and the fee row a tax of 0.00, so a client that adds up
    // the rows counts nothing twice. The fee row takes the tax's number with 20 appended and names
    // the tax row as its parent.
    QJsonObject row = {{"zsuuid", payable["sbxh"]},      {"fzsuuid", ""}, {"skzlDm", "10"},
                       {"ybtye", payable["ybtye"]},      {"znj", "0.00"}, {"jkqx", payable["jkqx"]},
                       {"yqjnqx", deferredTo.toString()}};
    // Some of these are numbers and some are missing when there is no order; going through a
    // variant turns them into text, empty for a missing one.
    for (const char *member : {"ddlsh", "dzsphm", "jkfs", "ddzt"})
        row[QLatin1String(member)] = payable[QLatin1String(member)].toVariant().toString();
    rows << row;
    if (Amount(payable["znj"]) > Money())
        rows << QJsonObject{{"zsuuid", payable["sbxh"].toString() + QStringLiteral("20")},
                            {"fzsuuid", payable["sbxh"]},
                            {"skzlDm", "20"},
                            {"ybtye", "0.00"},
                            {"znj", payable["znj"]},
                            {"jkqx", payable["jkqx"]},
                            {"yqjnqx", ""}};
}

// Lists only accounts marked Y, while AddAgreements also lists the others and hands on the mark.
static QJsonArray ValidAgreements(const QJsonArray &accounts)
{
    QJsonArray agreements;
    for (const QJsonValue &account : accounts) {
        if (account["yxbz"] == QStringLiteral("Y"))
            agreements << QJsonObject{
                {"sfxydjuuid", AgreementKey(account)}, {"khyh", account["yhmc"]}, {"jkzh", account["zh"]}};
    }
    return agreements;
}

// What investors have declared, with what is left to pay. Who never owed anything isn't named.
static Answer InvestorsPayables(const Call &call)
{
    const QJsonObject business = FindBusiness(call);
    // One declaration can have several debts, so they are grouped by the number of their
    // declaration.
    QHash<QString, QList<QJsonObject>> open;
    for (const QJsonObject &payment : call.store.List(Payment, call.company)) {
        if (IsBusiness(payment) && Amount(payment["ybtye"]) > Money())
            open[payment["declaration"].toString()] << payment;
    }
    // Gathered once per investor, since AccountsOf reads the data file on each call and an
    // investor can have several declarations.
    QHash<QString, QJsonArray> agreements;
    for (const QJsonValue &investor : business["tzzList"].toArray())
        agreements.insert(investor["zrrdah"].toString(),
                          ValidAgreements(AccountsOf(call, investor["zrrdah"].toString())));
    QJsonArray payables;
    for (const QJsonObject &tax : BusinessTaxes(call.store, call.company)) {
        // A declaration that is paid off stays in the list; it is the declared tax that must be
        // above zero, not what is left of it.
        if (Amount(tax["ybtse"]) <= Money() || !IsWithin(call, tax["skssqq"]) || !IsWithin(call, tax["skssqz"]))
            continue;
        QJsonObject entry;
        for (const char *member : {"sbxh", "ywlxDm", "sblx", "skssqq", "skssqz", "zrrdah", "xm", "ybtse"})
            entry[QLatin1String(member)] = tax[QLatin1String(member)];
        QList<QJsonObject> debts = open.value(tax["sbxh"].toString());
        // ISO dates as text put the earliest deadline first, and debts with the same deadline keep
        // their order.
        std::ranges::stable_sort(debts, {}, [](const QJsonObject &debt) { return debt["jkqx"].toString(); });
        QJsonArray rows;
        qsizetype deducting = 0;
        bool hasApplied = false, mayWait = false;
        for (const QJsonObject &debt : debts) {
            const QJsonObject payable = PayableOf(call.store, debt);
            AddDebt(rows, payable, debt["yqjnqx"]);
            deducting += payable["ddzt"].toInt() == Deducting;
            hasApplied |= payable["bjznjsq"] == QStringLiteral("Y");
            mayWait |= MayBeDeferred(business, debt);
        }
        // Without debts the state is 1, with all of them at the bank 6, otherwise 0: of two debts
        // with one being deducted, the whole still counts as 0.
        entry["jkzt"] = debts.isEmpty() ? "1" : deducting == debts.size() ? "6" : "0";
        entry["bjznjsq"] = hasApplied ? "Y" : "N";
        entry["yqjnbz"] = mayWait ? "Y" : "N";
        entry["sfxyList"] = agreements.value(tax["zrrdah"].toString());
        entry["zsList"] = rows;
        payables << entry;
    }
    return QJsonObject{{"list", payables}};
}

// Serves two kinds of client by nsrlx: investors get declarations with rows for their debts, a
// company gets one flat entry for each open debt whose period starts in the range.
Answer Payables(const Call &call)
{
    if (IsForInvestors(call))
        return InvestorsPayables(call);
    QJsonArray payables;
    for (const QJsonObject &payment : call.store.List(Payment, call.company)) {
        if (!IsBusiness(payment) && Amount(payment["ybtye"]) > Money() && IsWithin(call, payment["skssqq"]))
            payables << PayableOf(call.store, payment);
    }
    return QJsonObject{{"list", payables}};
}

// Adds to the list it is given, so one list can take the accounts of several owners. Members of
// owner are copied into each agreement; accounts without an agreement number are skipped.
static void AddAgreements(QJsonArray &agreements, const Call &call, const QJsonArray &accounts,
                          const QJsonObject &owner = {})
{
    const QJsonValue office = call.store.Get(QStringLiteral("company"), call.company)["ZGSWJG"];
    for (const QJsonValue &account : accounts) {
        if (account["sfxyh"].toString().isEmpty())
            continue;
        QJsonObject agreement = owner;
        agreement["sfxydjuuid"] = AgreementKey(account);
        agreement["sfxyh"] = account["sfxyh"];
        agreement["khyh"] = account["yhmc"];
        agreement["zhmc"] = account["hm"];
        agreement["jkzh"] = account["zh"];
        agreement["swjgDm"] = office;
        agreement["yxbz"] = account["yxbz"];
        agreements << agreement;
    }
}

Answer Agreements(const Call &call)
{
    QJsonArray agreements;
    if (!IsForInvestors(call))
        AddAgreements(agreements, call, BankAccounts(call));
    for (const QJsonValue &investor : call.body["zrrdahList"].toArray())
        AddAgreements(agreements, call, AccountsOf(call, investor.toString()), {{"zrrdah", investor}});
    return QJsonObject{{"list", agreements}};
}

// The part of an order that clients are told about. The state is sent as text although it is
// stored as a number.
static QJsonObject OutcomeOf(const QJsonObject &order)
{
    return {{"ddlsh", order["ddlsh"]},   {"ddzt", QString::number(order["ddzt"].toInt())},
            {"dzsphm", order["dzsphm"]}, {"jkrq", order["jkrq"]},
            {"sbyy", order["sbyy"]},     {"jkqx", order["jkqx"]}};
}

// Fixes the amounts of a debt for an order; Finish needs them later, when the debt itself is set
// to zero. Members the debt doesn't have are left out, and the reason for paying early is added
// only if one was given.
static QJsonObject LineOf(const QJsonObject &payable, const QJsonValue &asked = {})
{
    QJsonObject line;
    for (const char *member : {"sbxh", "ywlxDm", "skssqq", "skssqz", "ybtye", "znj", "zrrdah", "xm", "ybtse"}) {
        if (payable.contains(QLatin1String(member)))
            line[QLatin1String(member)] = payable[QLatin1String(member)];
    }
    if (const QString reason = asked["tqjnyy"].toString(); !reason.isEmpty())
        line["tqjnyy"] = reason;
    return line;
}

// The client chooses the number of the order. All lines are checked before anything is stored for
// the order, so one refused line refuses the whole and leaves no half-made order.
Answer NewPayOrder(const Call &call)
{
    const QString number = call.Text("ddlsh");
    const QJsonObject known = call.store.Get(Order, number);
    if (known["ddzt"].toInt() == Void)
        throw Refusal(QStringLiteral("该请求已失效，请重新缴款。"));
    // A number sent again gets the outcome of the order it made and no second order, so a client
    // that missed the answer can repeat its request.
    if (!known.isEmpty())
        return OutcomeOf(known);

    const int road = call.body["jkfs"].toVariant().toInt();
    const QJsonArray askedLines = call.body["mxList"].toArray();
    QJsonArray lines;
    Money total;
    QDate deadline;
    for (const QJsonValue &asked : askedLines) {
        const QJsonObject payment = call.store.Get(Payment, asked["sbxh"].toString());
        if (payment.isEmpty() || payment["djxh"] != call.company || Amount(payment["ybtye"]) <= Money())
            throw Refusal(QStringLiteral("未查询到该笔欠税，请重新获取。"));
        // The account is looked up by the first line alone, which works because business tax is
        // ordered one debt at a time and other tax shares the accounts of the company.
        if (IsBusiness(payment) && askedLines.size() > 1)
            throw Refusal(QStringLiteral("经营所得税款请逐笔缴纳。"));
        // Compares months as text: a debt deferred to 2024-09 needs a reason in 2024-06, but none
        // in 2024-09 itself.
        if (payment["yqjnqx"].toString().left(7) > Clock::Today().toString(QStringLiteral("yyyy-MM"))
            && asked["tqjnyy"].toString().trimmed().isEmpty())
            throw Refusal(QStringLiteral("该笔税款已享受延缓缴纳政策，提前缴纳需说明原因。"));
        if (const QString open = UnfinishedPayment(call.store, asked["sbxh"].toString()); !open.isEmpty())
            throw Refusal(QStringLiteral("该笔税款已有未完成的缴款（电子税票号码%1），请先完成或作废。").arg(open));
        const QJsonObject payable = PayableOf(call.store, payment);
        // The late fee can grow from day to day, so a client that asked yesterday may hold an old
        // sum and has to ask again.
        if (Amount(payable["ybtye"]) != Amount(asked["ybtye"]) || Amount(payable["znj"]) != Amount(asked["znj"]))
            throw Refusal(QStringLiteral("欠税金额已发生变化，请重新获取后再缴款。"));
        total += Amount(payable["ybtye"]) + Amount(payable["znj"]);
        const QDate last = QDate::fromString(payable["jkqx"].toString(), Qt::ISODate);
        // The order gets the earliest deadline of its lines. The first line sets it, as the date
        // starts out invalid.
        deadline = deadline.isValid() ? std::min(deadline, last) : last;
        lines << LineOf(payable, asked);
    }
    if (lines.isEmpty())
        throw Refusal(QStringLiteral("未查询到该笔欠税，请重新获取。"));
    // Relies on the test above that there is a line at all. An agreement that isn't found has no
    // mark and is refused like an invalid one.
    if (road == ByAgreement
        && FindAccount(call, lines[0].toObject(), call.Text("sfxydjuuid"))["yxbz"] != QStringLiteral("Y"))
        throw Refusal(QStringLiteral("三方协议无效，请重新选择。"));

    if (road == ByVoucher) // a late one can still be paid today
        deadline = std::max(deadline, Clock::Today());
    QJsonObject order = {{"ddlsh", number},
                         {"djxh", call.company},
                         {"jkfs", road},
                         {"ddzt", Issued},
                         {"sfxydjuuid", call.Text("sfxydjuuid")},
                         {"mxList", lines},
                         {"hjje", total.ToText()},
                         {"jkqx", deadline.toString(Qt::ISODate)},
                         {"kprq", Clock::Today().toString(Qt::ISODate)},
                         {"made", Clock::Now().toString(Qt::ISODate)},
                         {"dzsphm", NewReceipt(call.store)}};
    PutOrder(call.store, order);
    // Leads from the printed number back to the order. OrderToPay needs it, because orders are
    // stored under the client's number.
    call.store.Put(QStringLiteral("payorderof"), order["dzsphm"].toString(), {}, {{"ddlsh", number}});
    for (const QJsonValue &line : lines) {
        QJsonObject payment = call.store.Get(Payment, line["sbxh"].toString());
        // Replaces the number of an earlier order, which at this point is finished, failed, void
        // or ended and so no longer blocks the debt.
        payment["ddlsh"] = number;
        call.store.Put(Payment, line["sbxh"].toString(), call.company, payment);
    }
    // Changes the order in place, so the answer below already tells the result: 800.00 with enough
    // money comes back as 3, Paid.
    if (road == ByAgreement)
        Deduct(call, order);
    QJsonObject answer = OutcomeOf(order);
    answer["content"] = number; // nobody else can guess it
    answer["appId"] = "telquin";
    answer["dataId"] = order["dzsphm"];
    answer["sign"] = number;
    answer["action"] = QStringLiteral("/zfpt.html");
    return answer;
}

Answer PayOrderStates(const Call &call)
{
    QJsonArray states;
    for (const QJsonValue &asked : call.body["ddlshList"].toArray()) {
        const QString number = asked.toString();
        QJsonObject order = FindOrder(call.store, number);
        if (order.isEmpty()) { // should it still come, it is too late
            // Keeps the unknown number as a void order, so that NewPayOrder refuses it if the
            // delayed request arrives after all. The client can then pay under a new number
            // without paying twice.
            PutOrder(call.store, {{"ddlsh", number}, {"djxh", call.company}, {"ddzt", Void}});
            states << QJsonObject{{"ddlsh", number}, {"ddzt", ""}};
            continue;
        }
        // Each question about a running deduction brings it closer to its end, and the state sent
        // back is the one after the question.
        if (order["ddzt"].toInt() == Deducting)
            AskBank(call.store, order);
        states << OutcomeOf(order);
    }
    return QJsonObject{{"list", states}};
}

Answer PayOrders(const Call &call)
{
    if (IsForInvestors(call))
        FindBusiness(call); // what was paid before the first question
    QJsonArray orders;
    for (const QJsonObject &stored : call.store.List(Order, call.company)) {
        // Read again through FindOrder, since the listed copy may still call an overdue order
        // Issued.
        const QJsonObject order = FindOrder(call.store, stored["ddlsh"].toString());
        const QJsonArray lines = order["mxList"].toArray();
        const bool isInvestors = IsBusiness(lines.first().toObject());
        const QString from = call.Text("kprqq"), to = call.Text("kprqz"), issued = order["kprq"].toString();
        const bool isAsked = call.Text("jkfs").isEmpty() || call.Text("jkfs").toInt() == order["jkfs"].toInt();
        // An order is listed if one of its lines falls in the period. Void orders that
        // PayOrderStates made have no lines and so never show up. An empty start date limits
        // nothing, as no text is less than it.
        if (!isAsked || isInvestors != IsForInvestors(call) || issued < from || (!to.isEmpty() && issued > to)
            || std::none_of(lines.begin(), lines.end(), [&](const QJsonValue &line) {
                   return IsWithin(call, line["skssqq"]) && (!isInvestors || IsWithin(call, line["skssqz"]));
               }))
            continue;
        QJsonObject entry = OutcomeOf(order);
        for (const char *member : {"jkfs", "hjje", "kprq", "mxList"})
            entry[QLatin1String(member)] = order[QLatin1String(member)];
        orders << entry;
    }
    return QJsonObject{{"list", orders}};
}

// Issued, failed and ended orders can be voided, which is what frees a debt from an ended voucher.
// Voiding a void order changes nothing and gives no error. The answer holds the state after the
// call, so an order that was refused shows why.
Answer VoidPayOrder(const Call &call)
{
    QJsonObject order = FindOrder(call.store, call.Text("ddlsh"));
    const int state = order["ddzt"].toInt();
    QString error;
    if (order.isEmpty() || order["djxh"] != call.company)
        error = QStringLiteral("未查询到该缴款订单。");
    else if (state == Paid || state == Deducting)
        error = QStringLiteral("该缴款订单已缴款或正在扣款，不能作废。");
    else if (state != Void) {
        order["ddzt"] = Void;
        PutOrder(call.store, order);
    }
    return QJsonObject{{"ddzt", QString::number(order["ddzt"].toInt())}, {"errorMessage", error}};
}

Answer CompanyAccounts(const Call &call)
{
    QJsonArray accounts;
    const bool isForRefund = call.Text("yt") == u"2";
    for (const QJsonValue &account : BankAccounts(call)) {
        // For a refund, accounts marked N are left out; other uses get all of them.
        if (isForRefund && account["yxbz"] == QStringLiteral("N"))
            continue;
        QJsonObject entry;
        for (const char *member : {"yhdm", "yhmc", "zh", "wddm", "wdmc", "hm"})
            entry[QLatin1String(member)] = account[QLatin1String(member)];
        accounts << entry;
    }
    return QJsonObject{{"list", accounts}};
}

// Finds an order by its printed number and insists that it can still be paid. As FindOrder ends
// overdue ones first, a voucher whose last day has passed is refused here, and so is one that was
// paid already.
static QJsonObject OrderToPay(Store &store, const QString &number)
{
    const QJsonObject order = FindOrder(store, store.Get(QStringLiteral("payorderof"), number)["ddlsh"].toString());
    if (order.isEmpty())
        throw Refusal(QStringLiteral("未查询到该凭证。"));
    if (order["ddzt"].toInt() != Issued)
        throw Refusal(QStringLiteral("该凭证已缴款、作废或过期，不能缴款。"));
    return order;
}

QString AmountToPay(Store &store, const QString &number)
{
    return OrderToPay(store, number)["hjje"].toString();
}

QString PayAtCounter(Store &store, const QString &number, const QString &amount)
{
    QJsonObject order = OrderToPay(store, number);
    // The whole sum must be paid, with the late fee as it was when the order was made. The
    // comparison is by value, so 100 matches 100.00.
    if (Amount(amount) != Amount(order["hjje"]))
        throw Refusal(QStringLiteral("应缴金额为%1元，请核对后重新缴款。").arg(order["hjje"].toString()));
    Finish(store, order);
    return QStringLiteral("已缴款%1元，请返回客户端更新缴款状态。").arg(order["hjje"].toString());
}

// Pays a debt without the client. An unfinished order for it is settled as a whole, with its other
// lines, so that it can't be paid again later.
void PayTax(Store &store, const QString &sbxh)
{
    QJsonObject payment = store.Get(Payment, sbxh);
    QJsonObject order = store.Get(Order, payment["ddlsh"].toString());
    if (!IsUnfinished(order)) {
        // Without such an order one is made up for this debt with today's late fee. A fresh
        // receipt number in its key keeps it apart from earlier ones for the same declaration, and
        // Finish is what stores it.
        const QString number = QStringLiteral("counter/") + sbxh + u'/' + NewReceipt(store);
        const QJsonObject line = LineOf(PayableOf(store, payment));
        order = {{"ddlsh", number},
                 {"djxh", payment["djxh"]},
                 {"jkfs", ByVoucher},
                 {"mxList", QJsonArray{line}},
                 {"hjje", (Amount(line["ybtye"]) + Amount(line["znj"])).ToText()}};
    }
    Finish(store, order);
}
