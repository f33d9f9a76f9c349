/*
 * Answers a company's questions about its declarations and tickets from what the store holds. The
 * monthly list and the query for one person both start from HoldingDeclarations, which picks the
 * declarations that count and groups them by month; the log and the details read the store
 * themselves. Rows of a report become JSON through AnswerOf, and for one person each row is also
 * added to a summary kept by month and item. Amounts are read from text, added up as Money and
 * written back as text.
 */
#include "Persons.h"
#include "Reports.h"
#include "Services.h"

#include <QJsonDocument>
#include <QMap>

// What a company asks about its declarations. Every answer is made from the reports as they came.

// Milliseconds of local time, as a number or a text.
static QString DayOf(const QJsonValue &time)
{
    // The variant takes both a JSON number and a text. A missing or unreadable time counts as 0
    // and so falls at the start of 1970. The ISO form lets callers compare days as plain strings.
    return QDateTime::fromMSecsSinceEpoch(time.toVariant().toLongLong()).date().toString(Qt::ISODate);
}

// Those that hold and begin within the asked time, by month.
static QMap<QString, QList<QJsonObject>> HoldingDeclarations(const Call &call)
{
    // Both bounds belong to the range. If the first lies behind the second, nothing matches and
    // the map stays empty.
    const QString from = DayOf(call.body["skssqq"]), to = DayOf(call.body["skssqz"]);
    QMap<QString, QList<QJsonObject>> months;
    for (const QJsonObject &declaration : call.store.List(QStringLiteral("declaration"), call.company)) {
        const QString first = declaration["skssqq"].toString();
        // Only the beginning of the period is compared, so one that ends after the asked time
        // still counts. The map sorts by this text, which puts the months in order, and a month
        // without declarations gets no key.
        if (Holds(declaration) && first >= from && first <= to)
            months[first] << declaration;
    }
    return months;
}

// The store keeps amounts as texts. An empty or unreadable text gives zero, and so does a JSON
// number, because toString() makes an empty text of it.
static Money AmountOf(const QJsonValue &text)
{
    return Money::FromDouble(text.toString().toDouble());
}

static QJsonObject RecordOf(const QJsonObject &declaration)
{
    // This is null for an unknown kind, which leaves the name below empty instead of refusing the
    // whole list.
    const ReportKind *const kind = FindReportKind(declaration["ywlxDm"].toString());
    const QString department = declaration["bmbh"].toString();
    QStringList key{declaration["djxh"].toString(), department, declaration["skssqq"].toString().remove(u'-').left(6),
                    declaration["ywlxDm"].toString()};
    // Without a department there must be no double underscore: 123, no department, 2024-03-01 and
    // A061005019 give 123_202403_A061005019.
    key.removeAll(QString());
    QJsonObject record = {
        {"ywwym", key.join(u'_')},
        {"sbbmc", kind ? kind->name : QString()},
        {"sblx", declaration["sblx"] == QStringLiteral("1") ? QStringLiteral("更正申报") : QStringLiteral("正常申报")},
        {"sbrc", declaration["rows"]},
        {"bqsrhjhj", AmountOf(declaration["sre"]).ToText()},
        {"ybtsehj", AmountOf(declaration["ybtse"]).ToText()},
        {"sfyz", "1"}};
    // A member that the declaration lacks still appears in the record, as an empty text.
    for (const char *member : {"ywlxDm", "sblsh", "sbxh", "sbsj", "bmbh", "jyqdDm", "jyqdmc"})
        record[QLatin1StringView(member)] = declaration[QLatin1StringView(member)].toString();
    return record;
}

Answer Declarations(const Call &call)
{
    QJsonArray months;
    const auto declared = HoldingDeclarations(call);
    // The map is const, so begin() doesn't detach it and the months come in ascending order.
    for (auto month = declared.begin(); month != declared.end(); ++month) {
        int rows = 0;
        Money income, tax;
        QJsonArray records;
        // The month's totals use the same AmountOf as the records, so they agree with the rows
        // listed beneath them.
        for (const QJsonObject &declaration : *month) {
            rows += declaration["rows"].toInt();
            income += AmountOf(declaration["sre"]);
            tax += AmountOf(declaration["ybtse"]);
            records << RecordOf(declaration);
        }
        months << QJsonObject{{"skssqq", month.key()},
                              {"sbrc", rows},
                              {"bqsrhjhj", income.ToText()},
                              {"ybtsehj", tax.ToText()},
                              {"qySbjlList", records}};
    }
    return months;
}

// What happened to a month's declarations. Who declares by department sees nothing here.
Answer DeclarationLog(const Call &call)
{
    QJsonArray events;
    for (const QJsonObject &declaration : call.store.List(QStringLiteral("declaration"), call.company)) {
        const QString state = declaration["state"].toString();
        // The month is compared as text and has to be written just as the declaration has it; here
        // it isn't converted from milliseconds.
        const bool isAsked = declaration["ywlxDm"].toString() == call.Text("ywlxDm")
            && declaration["skssqq"].toString() == call.Text("skssqq") && declaration["bmbh"].toString().isEmpty();
        // Holds() would not do here, since it drops withdrawn declarations, whose withdrawal is
        // one of the events to show. Failed ones and those still delayed are left out.
        if (!isAsked || state == u"failed" || declaration["delays"].toInt() > 0)
            continue;
        const auto add = [&](const QString &kind, const QJsonValue &time) {
            events << QJsonObject{{"sblx", kind},
                                  {"sbsj", time},
                                  {"jyqdDm", declaration["jyqdDm"].toString()},
                                  {"jyqdmc", declaration["jyqdmc"].toString()}};
        };
        // Sending comes first, as 1 for a correction and 0 for anything else.
        add(declaration["sblx"] == QStringLiteral("1") ? QStringLiteral("1") : QStringLiteral("0"),
            declaration["sbsj"]);
        // A withdrawn declaration gives two events, its sending at sbsj and then kind 2 at zfsj.
        if (state == u"withdrawn")
            add(QStringLiteral("2"), declaration["zfsj"].toString());
    }
    return events;
}

// One declaration with all its rows, for who has sent it from another computer.
Answer DeclarationDetails(const Call &call)
{
    RequirePhoneCode(call);
    const QJsonObject declaration = call.store.Get(QStringLiteral("declaration"), call.Text("sblsh"));
    // A declaration of another company, one that doesn't hold and one of another kind all end in
    // the same refusal.
    if (declaration["djxh"] != call.company || !Holds(declaration)
        || declaration["ywlxDm"].toString() != call.Text("ywlxdm"))
        throw Refusal(QStringLiteral("未查询到该申报记录。"));
    // Each row is turned into bytes as soon as it is read, so a long report never stands in memory
    // as a tree of JSON values.
    QByteArray rows;
    ReportRow head;
    ReadReportRows(
        call.store, declaration,
        [&](const ReportRow &row) {
            // The comma goes before every row but the first; no rows at all give an empty list.
            rows += rows.isEmpty() ? "" : ",";
            rows += QJsonDocument(AnswerOf(row)).toJson(QJsonDocument::Compact);
        },
        &head);
    QJsonObject details = AnswerOf(head);
    details["sbrq"] = QDateTime::fromString(declaration["sbsj"].toString(), u"yyyy-MM-dd hh:mm:ss").toMSecsSinceEpoch();
    QByteArray text = QJsonDocument(details).toJson(QJsonDocument::Compact);
    // Cuts the closing brace so that the list can follow as the last member: {"a":1} becomes
    // {"a":1,"mxList":[...]}. The comma needs at least one member before it, which sbrq
    // guarantees.
    text.chop(1);
    text += ",\"mxList\":[" + rows + "]}";
    // Base64 consists of ASCII only, so Latin-1 loses nothing, while the JSON inside is UTF-8.
    return QString::fromLatin1(text.toBase64());
}

// The row of a month's summary, from the rows of any declaration that have the item.
static const char *const SummaryMembers[] = {
    "sre",     "mssr",    "jcfy",    "jbylbxf", "jbylbxf1", "sybxf",  "zfgjj", "znjy",       "zfdklx",       "sylr",
    "zfzj",    "jxjy",    "yyzh",    "nj",      "syjkbx",   "syylbx", "qtkc",  "sqkcxmccyz", "qtkcqt",       "bqjmse",
    "ljykjse", "bqykjse", "ljyyjse", "bqyyjse", "ybtse",    "ykjse",  "yjse",  "zykcdjzje",  "sqkcxmyxkcdsf"};
using Summary = QHash<QLatin1StringView, Money>;

// The summary carries the same amounts under several names: two for what is withheld this month,
// two for what was withheld before, and one each for the year. It adds instead of assigning, since
// several rows may share a month and an item. The keys are views of string literals and thus
// outlive the hash.
static void AddWithheld(Summary &sums, Money withheld, Money before, Money withheldThisYear, Money beforeThisYear)
{
    for (const auto &[name, amount] :
         std::initializer_list<std::pair<const char *, Money>>{{"ykjse", withheld},
                                                               {"bqykjse", withheld},
                                                               {"yjse", before},
                                                               {"bqyyjse", before},
                                                               {"ljykjse", withheldThisYear},
                                                               {"ljyyjse", beforeThisYear}})
        sums[QLatin1StringView(name)] += amount;
}

// Adds one row to the sums of its month and item. Each part of a report has its own element names,
// so each branch maps them to the common names of the summary. The withheld tax goes through
// AddWithheld, because its meaning differs by part.
static void AddRow(Summary &sums, const ReportRow &row, ReportMember::Part part)
{
    using Pairs = std::initializer_list<std::pair<const char *, const char *>>;
    // In each pair the name in the summary comes first and the element of the row second.
    const auto add = [&](const Pairs &pairs) {
        for (const auto &[name, element] : pairs)
            sums[QLatin1StringView(name)] += row.Amount(element);
    };
    if (part == ReportMember::Comprehensive) {
        add({{"sre", "bqsre"},         {"mssr", "bqmssr"},
             {"jcfy", "yjbjcfy"},      {"jbylbxf", "jbylbxf"},
             {"jbylbxf1", "jbyilbxf"}, {"sybxf", "sybxf"},
             {"zfgjj", "zfgjj"},       {"nj", "nj"},
             {"syjkbx", "syjkbx"},     {"syylbx", "syylbx"},
             {"znjy", "znjyzc"},       {"sylr", "sylrzc"},
             {"zfdklx", "zfdklxzc"},   {"zfzj", "zfzjzc"},
             {"jxjy", "jxjyzc"},       {"yyzh", "yyezhzc"},
             {"qtkc", "bqqtkcHj"},     {"sqkcxmyxkcdsf", "yxkcdsf"},
             {"qtkcqt", "qtje"},       {"zykcdjzje", "bqzykcdjze"},
             {"bqjmse", "bqjmse"},     {"ybtse", "ybtse"}});
        // What is taxed on the income since January was due this month less what had been withheld before.
        const bool isCumulative = QStringList{"0101", "0402", "0403", "0489"}.contains(row.Text("sdxmdm"));
        const Money withheld = row.Amount("ljyingkjse"), before = row.Amount("ljyiyujse");
        // With ljyingkjse 500, ljyiyujse 380 and ybtse 120, cumulative income gives 120 withheld
        // and 0 before for the month, other income 500 and 380. The sums for the year are 500 and
        // 380 in both cases.
        AddWithheld(sums, isCumulative ? row.Amount("ybtse") : withheld, isCumulative ? Money() : before, withheld,
                    before);
    } else if (part == ReportMember::Shares) {
        add({{"sre", "zrsre"}, {"qtkc", "xj"}, {"sqkcxmccyz", "xsgyz"}, {"sqkcxmyxkcdsf", "hlsf"}, {"ybtse", "kjse"}});
        // For shares nothing counts as withheld before, and the month and the year get the same
        // amount.
        AddWithheld(sums, row.Amount("kjse"), {}, row.Amount("kjse"), {});
    } else {
        add({{"sre", "sre"},
             {"mssr", "mssr"},
             {"jcfy", "jcfy"},
             {"qtkc", "sqkcxmhj"},
             {"sqkcxmccyz", "ccyz"},
             {"sqkcxmyxkcdsf", "yxkcdsf"},
             {"qtkcqt", "qtje"},
             {"zykcdjzje", "zykcdjze"},
             {"bqjmse", "jmse"},
             {"ybtse", "ybtse"}});
        // This comes on top of qtje, which has just been added under the same name.
        sums[QLatin1StringView("qtkcqt")] += row.Amount("tzdk"); // classified income only
        // Classified income states the tax to withhold. For the rest it is the tax less the
        // relief: 1000 less 100 gives 900.
        const Money withheld =
            part == ReportMember::Classified ? row.Amount("yingkjse") : row.Amount("ynse") - row.Amount("jmse");
        // Nothing accumulates over the year here, so the amounts of the month serve for the year
        // too.
        AddWithheld(sums, withheld, row.Amount("yikjse"), withheld, row.Amount("yikjse"));
    }
}

// What was declared for one person, whatever archive number it stood under.
Answer DeclaredForPerson(const Call &call)
{
    // The keys are the parts of a report, the values the members of the answer that take their
    // rows.
    static const QMap<int, QString> lists = {{ReportMember::Comprehensive, QStringLiteral("zhsdList")},
                                             {ReportMember::Classified, QStringLiteral("flsdList")},
                                             {ReportMember::Shares, QStringLiteral("xsgzrList")},
                                             {ReportMember::NonResident, QStringLiteral("fjmsdList")}};
    // An empty number gives no archives, therefore no rows, and the answer consists of empty
    // lists.
    const QStringList archives = ArchivesOf(call.store, call.Text("zrrdah"));
    QMap<int, QJsonArray> rows;
    QMap<std::pair<QString, QString>, Summary> summaries; // by month and item
    const auto declared = HoldingDeclarations(call);
    for (auto month = declared.begin(); month != declared.end(); ++month) {
        for (const QJsonObject &declaration : *month) {
            for (const ReportRow &row : RowsOfPerson(call.store, declaration, archives)) {
                // All members of a row belong to one part, so the first one tells it; a row needs
                // at least one member.
                const ReportMember::Part part = row.members.front().part;
                QJsonObject answer = AnswerOf(row);
                answer["skssqq"] = month.key();
                for (const auto &[from, to] : std::initializer_list<std::pair<QString, QString>>{
                         {"ljzxkchj", "ljzxkczc"}, {"ljzxfjkcHj", "ljzxfjkchj"}}) {
                    // AnswerOf leaves out amounts of zero, so the member to rename may be absent.
                    if (part == ReportMember::Comprehensive && answer.contains(from))
                        answer[to] = answer.take(from);
                }
                QString item = row.Text("sdxmdm");
                if (part == ReportMember::Shares) {
                    item = QStringLiteral("0903"); // these rows have no item, since there is but one
                    answer["sdxmDm"] = item;
                    answer["kjse"] = answer.take("ynse");
                }
                rows[part] << answer;
                // The sums come from the row itself and not from the answer, so the renaming above
                // doesn't touch them. The first row of a month and item creates its entry.
                AddRow(summaries[{month.key(), item}], row, part);
            }
        }
    }
    QJsonArray summary;
    // The map orders the summary by month and then by item.
    for (auto entry = summaries.begin(); entry != summaries.end(); ++entry) {
        QJsonObject row = {{"skssqq", entry.key().first}, {"sdxmDm", entry.key().second}};
        // Every member appears here, even when no row has added to it, unlike in the rows, where
        // zeros are left out.
        for (const char *member : SummaryMembers)
            row[QLatin1StringView(member)] = entry->value(QLatin1StringView(member)).ToText();
        summary << row;
    }
    QJsonObject answer = {{"hzList", summary}};
    // Goes over the names and not over the rows found, so that a part without rows still gets its
    // empty list.
    for (auto list = lists.begin(); list != lists.end(); ++list)
        answer[*list] = rows.value(list.key());
    return answer;
}

// Tax that was withheld; what investors paid for themselves has a query of its own.
Answer TaxPayments(const Call &call)
{
    const QString from = DayOf(call.body["jkrqq"]), to = DayOf(call.body["jkrqz"]);
    QList<QJsonObject> tickets = call.store.List(QStringLiteral("ticket"), call.company);
    // A ticket with an archive number belongs to an investor and is dropped. Both days of the
    // range count.
    tickets.removeIf([&](const QJsonObject &ticket) {
        const QString day = ticket["jkrq"].toString();
        return !ticket["zrrdah"].toString().isEmpty() || day < from || day > to;
    });
    // The sort is stable, so payments of the same day keep the order in which the store gave them.
    std::ranges::stable_sort(tickets, {}, [](const QJsonObject &ticket) { return ticket["jkrq"].toString(); });
    QJsonArray payments;
    for (const QJsonObject &ticket : tickets)
        payments << ticket;
    return payments;
}
