/*
 * Handles the yearly refund of the handling fee, from listing the tickets to applying and
 * cancelling. HandlingFee first carries out the asked step on the stored application and only then
 * builds the answer from what is left, so the answer shows the state after the step. There is one
 * application for each company and year. Its state is never stored but worked out by StateOf from
 * the account number and the count of queries.
 */
#include "Business.h"
#include "Clock.h"
#include "Payments.h"
#include "Services.h"

// What a company gets for withholding: a part of the tax that it paid in the year before, when it applies for it in
// the first months of the year.

static const QString Refund = QStringLiteral("refund");

// Each ticket is rounded before it is added, so the total is the sum of the rounded amounts.
static Money SumOf(const QList<QJsonObject> &tickets)
{
    Money sum;
    for (const QJsonObject &ticket : tickets)
        sum += Money::FromDouble(ticket["sjje"].toString().toDouble()).Rounded();
    return sum;
}

// Two percent of the whole, rounded once.
static Money HandlingFeeOf(Money paid)
{
    // A fiftieth is two percent: 19800 paid gives 396.
    return Money::FromCount(paid.Count() / 50).Rounded();
}

static QList<QJsonObject> TaxPaidIn(const Call &call, int year)
{
    QList<QJsonObject> paid;
    for (const QJsonObject &ticket : call.store.List(QStringLiteral("ticket"), call.company)) {
        // The day of payment decides and not the taxed period, so tax for December that is paid in
        // January belongs to the new year. Tickets of business income are left out.
        if (!IsBusiness(ticket) && ticket["skzlDm"] == QStringLiteral("10")
            && ticket["jkrq"].toString().startsWith(QString::number(year)))
            paid << ticket;
    }
    return paid;
}

// Whoever has not paid through this program yet finds a year of wages tax all the same.
static void PayAYearOfTax(const Call &call, int year)
{
    // Each month pays on the 10th for the month before. For 2024 the first ticket is wages202401
    // with the period 2023-12-01 and 1100, the last one has 2200, and all twelve make 19800. They
    // have to pass the filter of TaxPaidIn, which reads them back afterwards.
    for (int month = 1; month <= 12; ++month) {
        const QDate day(year, month, 10);
        const QJsonObject payment = {{"djxh", call.company},
                                     {"sbxh", QStringLiteral("wages%1").arg(day.toString(u"yyyyMM"))},
                                     {"ywlxDm", "A061005019"},
                                     {"skssqq", day.addMonths(-1).toString(u"yyyy-MM-01")}};
        AddTicket(call.store, payment, QStringLiteral("10"), Money(1000 + 100 * month).ToText(), NewReceipt(call.store),
                  day);
    }
}

// How an application gets on, one step with each question. An account whose number ends in 8 or 9 leads to a refusal.
static QString StateOf(const QJsonObject &application)
{
    // No application at all is a state of its own, which is also what remains after cancelling.
    if (application.isEmpty())
        return QStringLiteral("06");
    const QString account = application["zh"].toString();
    const int asked = application["asked"].toInt();
    // Applying leaves the count at 0 and each query raises it before the state is taken. An
    // account ending in 5 thus shows 04 on applying, 04 at the first query, 07 at the second and
    // 01 from the third on.
    if (asked < 2)
        return QStringLiteral("04");
    // This has to stand before the test for 2, so that such an account is refused at the second
    // query without passing through 07.
    if (account.endsWith(u'8'))
        return QStringLiteral("03");
    if (asked == 2)
        return QStringLiteral("07");
    return account.endsWith(u'9') ? QStringLiteral("02") : QStringLiteral("01");
}

// The last argument marks every row as refunded or none; the caller sets it in state 01 only.
static QJsonArray CheckListOf(const Call &call, const QList<QJsonObject> &tickets, bool isRefunded)
{
    const QJsonObject company = call.store.Get(QStringLiteral("company"), call.company);
    // The company holds the number of an office, and the name is looked up under that number.
    const auto office = [&](const char *member) -> QJsonValue {
        return call.store.Get(QStringLiteral("office"), company[QLatin1StringView(member)].toString())["name"];
    };
    const QJsonValue authority = office("ZGSWJG"), branch = office("ZGSWSKFJ_DM");
    QJsonArray rows;
    for (const QJsonObject &ticket : tickets) {
        rows << QJsonObject{{"zsxmmc", ticket["zsxmmc"]},  {"zspmmc", ticket["zspmmc"]},
                            {"dzsphm", ticket["dzsphm"]},  {"sjtje", ticket["sjje"]},
                            {"rtkrq", ticket["jkrq"]},     {"skssswjgmc", authority},
                            {"zgswskfjmc", branch},        {"zsNd", ticket["skssqq"].toString().left(4)},
                            {"tf", isRefunded ? "1" : "0"}};
    }
    return rows;
}

// One row for each kind of income.
static QJsonArray StatementOf(const QList<QJsonObject> &tickets)
{
    // Groups by the name of the item. A group exists only with a ticket in it, so first() and
    // last() below always find one.
    QMap<QString, QList<QJsonObject>> items;
    for (const QJsonObject &ticket : tickets)
        items[ticket["zspmmc"].toString()] << ticket;
    QJsonArray rows;
    for (const QList<QJsonObject> &item : items) {
        const QString count = QString::number(item.size());
        // The document number is a span from the first to the last ticket of the group; a single
        // ticket stands at both ends.
        rows << QJsonObject{{"pzzlmc", "税收电子缴款书"},
                            {"pzzgmc", "电子"},
                            {"pzhm", item.first()["dzsphm"].toString() + u'-' + item.last()["dzsphm"].toString()},
                            {"bqlqsl", count},
                            {"bqtysl", count},
                            {"zsxmmc", item.first()["zsxmmc"]},
                            {"zspmmc", item.first()["zspmmc"]},
                            {"se", SumOf(item).ToText()}};
    }
    return rows;
}

static void Apply(const Call &call, const QString &key)
{
    // The account must be one of the company's own, and number and branch have to match in the
    // same entry.
    const QJsonArray accounts = BankAccounts(call);
    if (std::none_of(accounts.begin(), accounts.end(), [&](const QJsonValue &account) {
            return account["zh"].toString() == call.Text("zh") && account["wddm"].toString() == call.Text("wddm");
        }))
        throw Refusal(QStringLiteral("未查询到该退库银行账号，请重新选择。"));
    // The new entry has no "asked", which reads as 0, so the states start from the beginning, also
    // after an earlier application was cancelled.
    call.store.Put(Refund, key, call.company,
                   {{"zh", call.Text("zh")},
                    {"dzsphmList", call.body["dzsphmList"]},
                    {"sqrq", Clock::Today().toString(Qt::ISODate)}});
}

Answer HandlingFee(const Call &call)
{
    enum Step { Query = 1, Confirm, Application, Cancel };
    // Text that isn't a number gives step 0, which changes nothing and only shows how things
    // stand. The year is always the one before today's.
    const int step = call.Text("cz").toInt(), year = Clock::Today().year() - 1;
    const QString key = call.company + u'/' + QString::number(year);
    QJsonObject application = call.store.Get(Refund, key);
    // The limit holds for applying and cancelling, and 30 March itself is still in time. Query and
    // Confirm work all year.
    if (step >= Application && Clock::Today() > QDate(year + 1, 3, 30))
        throw Refusal(QStringLiteral("已超过退付手续费申请期限。"));
    if (step == Application && application.isEmpty()) { // the same application may come twice
        Apply(call, key);
        // Read back so that the rest of the method works on the application as stored.
        application = call.store.Get(Refund, key);
    } else if (step == Cancel) {
        // Cancelling twice is refused, since the second time there is no application and the state
        // is 06.
        if (!QStringList{"02", "03", "04", "05"}.contains(StateOf(application)))
            throw Refusal(QStringLiteral("当前申请状态不允许撤销。"));
        call.store.Remove(Refund, key);
        // Emptied as well, or the answer would still show the removed application.
        application = {};
    } else if (step == Query && !application.isEmpty()) {
        // Only a query moves the application on, and it is counted before the state is taken
        // below.
        application["asked"] = application["asked"].toInt() + 1;
        call.store.Put(Refund, key, call.company, application);
    }

    QList<QJsonObject> tickets = TaxPaidIn(call, year);
    if (tickets.isEmpty()) {
        // The tickets are read again, because the list from before doesn't contain the new ones.
        PayAYearOfTax(call, year);
        tickets = TaxPaidIn(call, year);
    }
    // Before an application the whole list is offered. On confirming, and as long as an
    // application exists, only the chosen tickets count.
    const bool isStatement = step == Confirm || !application.isEmpty();
    if (isStatement) {
        // A stored choice wins over the one in the call, so the statement can't change once the
        // company has applied. An empty choice leaves no tickets and a fee of zero.
        const QJsonArray chosen =
            application.isEmpty() ? call.body["dzsphmList"].toArray() : application["dzsphmList"].toArray();
        tickets.removeIf([&](const QJsonObject &ticket) { return !chosen.contains(ticket["dzsphm"]); });
    }
    const QString state = StateOf(application);
    QJsonObject answer = {{"jbdbh", QStringLiteral("JBD%1%2").arg(year).arg(call.company.right(6))},
                          {"qq", QDate(year, 1, 1).toString(Qt::ISODate)},
                          {"qz", QDate(year, 12, 31).toString(Qt::ISODate)},
                          {"sqztDm", state},
                          {"zh", application["zh"].toString()},
                          {"sqrq", application["sqrq"].toString()},
                          {"qcList", CheckListOf(call, tickets, state == u"01")}};
    if (isStatement) {
        answer["jbdList"] = StatementOf(tickets);
        answer["sxf"] = HandlingFeeOf(SumOf(tickets)).ToText();
    }
    return answer;
}
