#include "Clock.h"
#include "Persons.h"
#include "Services.h"
#include "interfaces/frame/Money.h"
#include "law/TaxLaw.h"

#include <QJsonDocument>
#include <QMap>
#include <QSet>

// Filings of preferential treatment. "filing" is what holds, the version accepted last; "filingsent" is what came under
// the number of a sending, and what became of it.

static const QString Filing = QStringLiteral("filing");
static const QString Sent = QStringLiteral("filingsent");

enum State { Open = 0, InProcess = 1, Accepted = 2, Refused = 3, Void = 4 };

namespace {

// What decides about one filing.
struct Case {
    Store &store;
    const QString company;
    const QJsonObject filing;
    const QList<QJsonObject> others; // accepted filings of the same company and kind, without its own former version

    QString Text(const char *field) const { return filing["nr"][QLatin1StringView(field)].toString(); }
    QString Name(const QString &archive) const
    {
        const QString name = store.Get(QStringLiteral("person"), company + u'/' + archive)["XM"].toString();
        return name.isEmpty() ? archive : name;
    }
};

// Messages of acceptance come in note; a fault is what is given back.
struct Rule {
    const char *kind; // balx
    const char *table; // balb, null for all
    QString (*fault)(const Case &filing, QString &note);
};

qint64 Whole(const QJsonValue &row, const QString &field)
{
    return row["nr"][field].toString().toLongLong();
}

QString ShareOfStaff(const Case &filing, QString &)
{
    QSet<QString> persons;
    QList<QJsonObject> all = filing.others;
    all.append(filing.filing);
    for (const QJsonObject &one : all) {
        if (one["balb"] != filing.filing["balb"])
            continue;
        for (const QJsonValue &row : one["mxList"].toArray())
            persons.insert(row["zrrdah"].toString());
    }
    const qint64 staff = filing.Text("LYPJRS").toLongLong();
    return persons.size() * 10 <= staff * 3
        ? QString()
        : QStringLiteral("激励对象%1人，超过近6个月平均人数%2人的30%。").arg(persons.size()).arg(staff);
}

QString LastDayToPay(const Case &filing, QString &note)
{
    static const QHash<QString, QString> taxed = {
        {"DYBA0201", QStringLiteral("XQR")}, {"DYBA0202", QStringLiteral("SYR")}, {"DYBA0203", QStringLiteral("JJR")}};
    QDate last;
    for (const QJsonValue &row : filing.filing["mxList"].toArray()) {
        const QDate day = QDate::fromString(row["nr"][taxed[row["sjlb"].toString()]].toString(), Qt::ISODate);
        const QDate end = day.addMonths(TaxLaw::DeferralMonths.In(day.toString(u"yyyyMM")));
        if (!last.isValid() || end < last)
            last = end;
    }
    if (last.isValid())
        note = QStringLiteral("最迟应于%1缴清税款。").arg(last.toString(Qt::ISODate));
    return {};
}

// Whoever has deferred shares has filed them, and not fewer.
QString SharesOfReport(const Case &filing, QString &)
{
    struct Form {
        const char *field, *rows, *name;
    };
    static constexpr Form forms[] = {{"GPQQ", "DYBA0101", "股票期权"},
                                     {"XZXGP", "DYBA0103", "限制性股票"},
                                     {"GQJL", "DYBA0102", "股权奖励"},
                                     {"JSRG", "DYBA0301", "技术成果投资入股"}};
    QHash<QString, qint64> filed; // by person and form
    for (const QJsonObject &other : filing.others) {
        for (const QJsonValue &row : other["mxList"].toArray())
            filed[row["zrrdah"].toString() + row["sjlb"].toString()] += Whole(row, QStringLiteral("GS"));
    }
    for (const QJsonValue &row : filing.filing["mxList"].toArray()) {
        const QString person = row["zrrdah"].toString();
        for (const Form &form : forms) {
            const QString field = QLatin1StringView(form.field), key = person + QLatin1StringView(form.rows);
            const qint64 shares =
                Whole(row, field + QStringLiteral("_ZRGS")) + Whole(row, field + QStringLiteral("_SYGS"));
            if (shares == 0)
                continue;
            const QString name = QString::fromUtf8(form.name);
            if (!filed.contains(key))
                return QStringLiteral("【%1】没有【%2】的递延纳税备案。").arg(filing.Name(person), name);
            if (filed[key] != 0 && shares > filed[key])
                return QStringLiteral("【%1】的【%2】共%3股，超过已备案的%4股。")
                    .arg(filing.Name(person), name)
                    .arg(shares)
                    .arg(filed[key]);
        }
    }
    return {};
}

Money Amount(const QJsonValue &fields, const char *field)
{
    return Money::FromDouble(fields["nr"][QLatin1StringView(field)].toString().toDouble()).Rounded();
}

// What one income brings may be filed in several parts, but not more than all of it.
QString RewardsOfIncome(const Case &filing, QString &)
{
    Money rewarded;
    QList<QJsonObject> all = filing.others;
    all.append(filing.filing);
    for (const QJsonObject &one : all) {
        const bool isSame =
            std::ranges::all_of(std::initializer_list<const char *>{"JSHTXMMC", "ZHSRSJ"}, [&](auto name) {
                return one["nr"][QLatin1StringView(name)].toString() == filing.Text(name);
            });
        for (const QJsonValue &row : isSame ? one["mxList"].toArray() : QJsonArray())
            rewarded += Amount(row, "XJJLJE");
    }
    const Money income = Amount(filing.filing, "ZHSRE");
    return rewarded <= income ? QString()
                              : QStringLiteral("同一项目的现金奖励累计%1元，超过取得转化收入金额%2元。")
                                    .arg(rewarded.ToText(), income.ToText());
}

// Nobody is reported twice for the same days.
QString StaysAbroad(const Case &filing, QString &)
{
    const auto text = [](const QJsonValue &row, const char *field) {
        return row["nr"][QLatin1StringView(field)].toString();
    };
    for (const QJsonValue &row : filing.filing["mxList"].toArray()) {
        for (const QJsonObject &other : filing.others) {
            for (const QJsonValue &known : other["mxList"].toArray()) {
                if (other["balb"] == filing.filing["balb"] && known["zrrdah"] == row["zrrdah"]
                    && text(known, "PWJGHDQ") == text(row, "PWJGHDQ") && text(known, "PQQXQ") <= text(row, "PQQXZ")
                    && text(row, "PQQXQ") <= text(known, "PQQXZ"))
                    return QStringLiteral("【%1】%2至%3的派遣信息已报送，备案编号：%4。")
                        .arg(filing.Name(row["zrrdah"].toString()), text(row, "PQQXQ"), text(row, "PQQXZ"),
                             other["babh"].toString());
            }
        }
    }
    return {};
}

constexpr Rule Rules[] = {
    {"DYBA", "DYBA01", ShareOfStaff},           {"DYBA", "DYBA02", LastDayToPay},  {"DYBA", "DYBA04", SharesOfReport},
    {"KJCGZHXJJLBA", nullptr, RewardsOfIncome}, {"PYCJBGB", nullptr, StaysAbroad},
};

// Two filings with the same text say the same, in whatever order their rows stand.
QByteArray Content(const QJsonObject &filing)
{
    QList<QByteArray> rows;
    for (const QJsonValue &row : filing["mxList"].toArray())
        rows
            << QJsonDocument(QJsonObject{{"sjlb", row["sjlb"]}, {"zrrdah", row["zrrdah"]}, {"nr", row["nr"]}}).toJson();
    std::ranges::sort(rows);
    QString table = filing["balb"].toString();
    if (table == u"DYBA04") { // the year that the report is about
        const QDate month = QDate::fromString(filing["sdyf"].toString() + QStringLiteral("01"), u"yyyyMMdd");
        table += QString::number(month.addMonths(1).year() - 1);
    }
    return table.toUtf8() + QJsonDocument(filing["nr"].toObject()).toJson() + rows.join();
}

bool Says(const QJsonObject &filing, const char *text)
{
    return QJsonDocument(filing).toJson().contains(text);
}

// Whoever has got another document since is the same human being: his rows get the number that he has now.
class PresentNumbers {
public:
    explicit PresentNumbers(const Call &call) : m_call(call) { }

    QJsonObject In(QJsonObject filing)
    {
        QJsonArray rows;
        for (const QJsonValue &each : filing["mxList"].toArray()) {
            QJsonObject row = each.toObject();
            if (const QString archive = row["zrrdah"].toString(); !archive.isEmpty())
                row["zrrdah"] = Of(archive);
            rows << row;
        }
        filing["mxList"] = rows;
        return filing;
    }

private:
    bool IsRegistered(const QString &archive) const
    {
        return !m_call.store.Get(QStringLiteral("person"), m_call.company + u'/' + archive).isEmpty();
    }
    QString Of(const QString &archive)
    {
        QString &present = m_known[archive];
        if (!present.isEmpty())
            return present;
        present = archive;
        if (!IsRegistered(archive)) {
            for (const QString &number : ArchivesOf(m_call.store, archive)) {
                if (IsRegistered(number))
                    present = number;
            }
        }
        return present;
    }

    const Call &m_call;
    QHash<QString, QString> m_known;
};

QJsonObject Decide(const Call &call, QJsonObject sent)
{
    const auto refuse = [&](const QString &reason) {
        sent["clzt"] = Refused;
        sent["message"] = reason;
        return sent;
    };
    if (Says(sent, "审核中") && sent["clzt"].toInt() == Open) {
        sent["clzt"] = InProcess;
        return sent;
    }
    if (Says(sent, "退回"))
        return refuse(QStringLiteral("备案资料不完整，请补充后重新报送。"));
    PresentNumbers numbers(call);
    const QJsonObject asked = numbers.In(sent);
    for (const QJsonValue &row : asked["mxList"].toArray()) {
        const QString person = row["zrrdah"].toString();
        if (!person.isEmpty() && call.store.Get(QStringLiteral("person"), call.company + u'/' + person).isEmpty())
            return refuse(QStringLiteral("未查询到【%1】的人员信息，请先报送。").arg(person));
    }
    QJsonObject former;
    QList<QJsonObject> others;
    for (const QJsonObject &filing : call.store.List(Filing, call.company)) {
        if (filing["wysbh"] == sent["wysbh"])
            former = filing;
        else if (filing["balx"] == sent["balx"] && filing["clzt"].toInt() == Accepted)
            others << numbers.In(filing);
    }
    const QByteArray content = Content(asked);
    for (const QJsonObject &other : others) {
        if (Content(other) == content)
            return refuse(QStringLiteral("与已受理的备案重复，备案编号：%1。").arg(other["babh"].toString()));
    }
    QString note;
    const Case filing{call.store, call.company, asked, others};
    for (const Rule &rule : Rules) {
        if (sent["balx"] != QLatin1StringView(rule.kind)
            || (rule.table && sent["balb"] != QLatin1StringView(rule.table)))
            continue;
        if (const QString fault = rule.fault(filing, note); !fault.isEmpty())
            return refuse(fault);
    }
    sent["clzt"] = Accepted;
    sent["message"] = note;
    sent["babh"] = !former.isEmpty()
        ? former["babh"].toString()
        : QStringLiteral("BA%1%2").arg(Clock::Today().year()).arg(call.store.NextNumber(Filing), 8, 10, QChar(u'0'));
    call.store.Put(Filing, sent["wysbh"].toString(), call.company, sent);
    return sent;
}

// Somebody was told that it never arrived.
bool IsDead(const QJsonObject &sent)
{
    return sent["dead"].toBool();
}

// They rise from sending to sending.
QString NewReceipt(const Call &call)
{
    return QStringLiteral("SB%1").arg(call.store.NextNumber(Sent), 10, 10, QChar(u'0'));
}

bool IsVoid(const Call &call, const QJsonValue &key)
{
    return call.store.Get(Filing, key.toString())["clzt"].toInt() == Void;
}

} // namespace

Answer SendFiling(const Call &call)
{
    const QString number = call.Text("fslsh");
    QJsonObject sent = call.store.Get(Sent, number);
    if (IsDead(sent))
        throw Refusal(QStringLiteral("该申报已失效，请重新发送。"));
    if (sent.isEmpty()) {
        sent = call.body.toObject();
        sent["sbjlh"] = NewReceipt(call);
        call.store.Put(Sent, number, call.company, sent);
    }
    return QJsonObject{{"sbjlh", sent["sbjlh"]}, {"clzt", IsVoid(call, sent["wysbh"]) ? "4" : ""}};
}

Answer FilingFeedback(const Call &call)
{
    QJsonArray answers;
    for (const QJsonValue &asked : call.body["fslshList"].toArray()) {
        const QString number = asked.toString();
        QJsonObject sent = call.store.Get(Sent, number);
        if (sent.isEmpty() || IsDead(sent)) { // should it still come, it's too late
            if (sent.isEmpty())
                call.store.Put(Sent, number, call.company, {{"dead", true}, {"sbjlh", NewReceipt(call)}});
            answers << QJsonObject{{"fslsh", number}, {"clzt", ""}, {"babh", ""}, {"message", ""}};
            continue;
        }
        const bool isVoid = IsVoid(call, sent["wysbh"]);
        if (const int state = sent["clzt"].toInt(); !isVoid && (state == Open || state == InProcess)) {
            sent = Decide(call, sent);
            call.store.Put(Sent, number, call.company, sent);
        }
        answers << QJsonObject{{"fslsh", number},
                               {"clzt", QString::number(isVoid ? int(Void) : sent["clzt"].toInt())},
                               {"babh", sent["babh"].toString()},
                               {"message", sent["message"].toString()}};
    }
    return QJsonObject{{"list", answers}};
}

Answer VoidFiling(const Call &call)
{
    QJsonObject filing = call.store.Get(Filing, call.Text("wysbh"));
    const auto refuse = [&](const QString &reason) {
        return QJsonObject{{"clzt", filing["clzt"].toVariant().toString()}, {"message", reason}};
    };
    if (filing.isEmpty())
        return refuse(QStringLiteral("未查询到该备案。"));
    if (filing["clzt"].toInt() != Void) {
        if (Says(filing, "核查中"))
            return refuse(QStringLiteral("该报告正在核查，暂不能作废。"));
        filing["clzt"] = Void;
        call.store.Put(Filing, call.Text("wysbh"), call.company, filing);
    }
    return QJsonObject{{"clzt", "4"}, {"message", ""}};
}

// The version that holds, when it came after the sending that the client knows of; else nothing. Whoever has sent one
// meanwhile may not ask for its outcome: it is decided now.
Answer AcceptedFiling(const Call &call)
{
    const QString known = call.store.Get(Sent, call.Text("fslsh"))["sbjlh"].toString();
    QMap<QString, QJsonObject> open; // by receipt
    for (const QJsonObject &sent : call.store.List(Sent, call.company)) {
        const QString receipt = sent["sbjlh"].toString();
        if (sent["wysbh"] == call.body["wysbh"] && receipt > known && sent["clzt"].toInt() <= InProcess)
            open.insert(receipt, sent);
    }
    for (const QJsonObject &sent : std::as_const(open)) {
        const QJsonObject decided = Decide(call, sent);
        call.store.Put(Sent, sent["fslsh"].toString(), call.company, decided);
        if (decided["clzt"].toInt() == InProcess)
            return QJsonObject{{"clzt", "1"}};
    }
    const QJsonObject filing = call.store.Get(Filing, call.Text("wysbh"));
    return filing["clzt"].toInt() == Accepted && filing["sbjlh"].toString() > known ? filing : QJsonObject();
}
