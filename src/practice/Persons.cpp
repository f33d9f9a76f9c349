#include "Persons.h"

#include "Services.h"

#include <QDate>

static const QString ResidentCard = QStringLiteral("201");

// States as the client's register keeps them.
enum SubmissionState { Accepted = 2, Rejected = 3 };
enum VerificationState { Unverified = 0, Verifying = 1, Verified = 2, VerificationFailed = 3 };

QChar IdentityCheckCharacter(QStringView digits)
{
    static constexpr int weights[] = {7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2};
    int sum = 0;
    for (qsizetype place = 0; place < 17; ++place)
        sum += digits[place].digitValue() * weights[place];
    return QLatin1Char("10X98765432"[sum % 11]);
}

static bool IsIdentityNumber(const QString &number)
{
    static const QRegularExpression form(QStringLiteral("^[1-9]\\d{16}[\\dX]$"));
    return form.match(number).hasMatch() && QDate::fromString(number.mid(6, 8), u"yyyyMMdd").isValid()
        && number[17] == IdentityCheckCharacter(number);
}

// A person has one archive, whichever companies report them.
static QString CheckIdentity(const QJsonObject &person, const QJsonObject &archive)
{
    if (person["XM"].toString().trimmed().isEmpty() || person["ZZHM"].toString().isEmpty())
        return QStringLiteral("姓名和证件号码不能为空。");
    if (person["ZZLX"] == ResidentCard && !IsIdentityNumber(person["ZZHM"].toString()))
        return QStringLiteral("身份证件号码不符合编码规则。");
    if (!archive.isEmpty() && archive["XM"] != person["XM"])
        return QStringLiteral("姓名与证件号码不一致，请核实。");
    return {};
}

QJsonObject RegisterPerson(Store &store, const QString &djxh, const QJsonObject &submitted)
{
    QJsonObject person = submitted;
    person.remove("NSRID"); // the client's own key
    const QString identity = person["ZZLX"].toString() + QLatin1Char(':') + person["ZZHM"].toString();
    QJsonObject archive = store.Get(QStringLiteral("identity"), identity);
    const QString error = CheckIdentity(person, archive);
    if (!error.isEmpty())
        return {{"SBZT", Rejected}, {"FKXX", error}};

    const bool isResident = person["ZZLX"] == ResidentCard;
    if (archive.isEmpty()) {
        const QString number = QString::number(store.NextNumber(QStringLiteral("person"))).rightJustified(12, u'0');
        archive = {{"XM", person["XM"]},
                   {"ZRRDZDAH", QStringLiteral("310000") + number},
                   {"ZRRDJXH", QStringLiteral("30213100") + number},
                   {"NSRSBH", isResident ? person["ZZHM"] : QJsonValue(QStringLiteral("C310000") + number)}};
        store.Put(QStringLiteral("identity"), identity, {}, archive);
    }
    const bool hasAccount = !person["YHZH"].toString().isEmpty();
    const QJsonObject outcome = {{"SBZT", Accepted},
                                 {"FKXX", QString()},
                                 {"ZRRDZDAH", archive["ZRRDZDAH"]},
                                 {"ZRRDJXH", archive["ZRRDJXH"]},
                                 {"NSRSBH", archive["NSRSBH"]},
                                 {"RZZT", isResident ? Verified : Unverified},
                                 {"YHZH_YZZT", hasAccount ? Verifying : Unverified}};
    for (auto member = outcome.begin(); member != outcome.end(); ++member)
        person[member.key()] = member.value();
    store.Put(QStringLiteral("person"), djxh + QLatin1Char('/') + archive["ZRRDZDAH"].toString(), djxh, person);
    return outcome;
}

Answer SubmitPersons(const Call &call)
{
    QJsonArray outcomes;
    for (const QJsonValue &person : call.body["persons"].toArray()) {
        QJsonObject outcome = RegisterPerson(call.store, call.company, person.toObject());
        outcome["NSRID"] = person["NSRID"];
        outcomes << outcome;
    }
    return outcomes;
}

// A bank card is verified by the time somebody asks.
Answer PersonStates(const Call &call)
{
    QJsonArray states;
    for (const QJsonValue &asked : call.body["persons"].toArray()) {
        const QString id = call.company + QLatin1Char('/') + asked["ZRRDZDAH"].toString();
        QJsonObject person = call.store.Get(QStringLiteral("person"), id);
        if (person.isEmpty())
            continue;
        if (person["YHZH_YZZT"] == Verifying) {
            const qsizetype digits = person["YHZH"].toString().size();
            person["YHZH_YZZT"] = digits >= 12 && digits <= 19 ? Verified : VerificationFailed;
            call.store.Put(QStringLiteral("person"), id, call.company, person);
        }
        states << QJsonObject{{"NSRID", asked["NSRID"]},
                              {"SBZT", person["SBZT"]},
                              {"FKXX", person["FKXX"]},
                              {"RZZT", person["RZZT"]},
                              {"YHZH_YZZT", person["YHZH_YZZT"]}};
    }
    return states;
}

// In pieces: each begins after the archive number that ended the one before. Only who still works for
// the company comes back.
Answer DownloadPersons(const Call &call)
{
    const QJsonObject account = call.store.Get(QStringLiteral("account"), call.login["account"].toString());
    if (account.isEmpty() || call.Text("code") != account["phone"].toString().right(6))
        throw Refusal(QStringLiteral("短信验证码错误，请重新输入。"));
    const int count = qMax(1, call.body["count"].toInt(1000));
    const QString after = call.company + QLatin1Char('/') + call.Text("after");
    const QList<QJsonObject> page = call.store.List(QStringLiteral("person"), call.company, after, count);
    QJsonArray persons;
    for (const QJsonObject &person : page) {
        if (person["LZRQ"].toString().isEmpty() && person["RZSGLX"] != QStringLiteral("29"))
            persons << person;
    }
    const QJsonValue last = page.size() == count ? page.last()["ZRRDZDAH"] : QJsonValue(QString());
    return QJsonObject{{"total", call.store.Count(QStringLiteral("person"), call.company)},
                       {"persons", persons},
                       {"after", last}}; // empty at the end
}

Answer FindPerson(const Call &call)
{
    const QString taxNumber = call.Text("NSRSBH");
    const QString identity = taxNumber.isEmpty() ? call.Text("ZZLX") + QLatin1Char(':') + call.Text("ZZHM")
                                                 : ResidentCard + QLatin1Char(':') + taxNumber;
    const QJsonObject archive = call.store.Get(QStringLiteral("identity"), identity);
    if (archive.isEmpty())
        throw Refusal(QStringLiteral("未查询到该人员的信息。"));
    const QString id = call.company + QLatin1Char('/') + archive["ZRRDZDAH"].toString();
    const QJsonObject person = call.store.Get(QStringLiteral("person"), id);
    return person.isEmpty() ? archive : person;
}
