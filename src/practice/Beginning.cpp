#include "Beginning.h"

#include "Appeals.h"
#include "Passwords.h"
#include "Persons.h"
#include "Services.h"
#include "frame/Error.h"

#include <QDate>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QMap>

static const QString Surnames = QStringLiteral("王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗");
static const QString GivenNames = QStringLiteral("伟芳娜敏静秀丽强磊军洋勇艳杰娟涛明超霞平刚桂英华玉萍红建文辉力");

// The same person for the same number, with an identity number that passes every check.
static QJsonObject PersonOfNumber(int number)
{
    const auto pick = [](const QString &characters, int index) { return characters[index % characters.size()]; };
    const QDate birth = QDate(1965, 1, 1).addDays(number * 7919LL % 14000);
    const int order = number / 14000 * 2 % 1000 + number % 2;
    const QString digits =
        QStringLiteral("310115%1%2").arg(birth.toString(u"yyyyMMdd")).arg(order, 3, 10, QLatin1Char('0'));
    QString name = pick(Surnames, number);
    name += pick(GivenNames, number / 3);
    if (number % 4 != 0)
        name += pick(GivenNames, number / 7 + 5);
    return {{"GH", QStringLiteral("%1").arg(number + 1, 5, 10, QLatin1Char('0'))},
            {"XM", name},
            {"ZZLX", "201"},
            {"ZZHM", digits + IdentityCheckCharacter(digits)},
            {"GJ", "156"},
            {"XB", number % 2 == 1 ? 1 : 2},
            {"CSNY", birth.toString(Qt::ISODate)},
            {"NSRZT", 0},
            {"RZSGLX", number % 10 == 9 ? "29" : "10"},
            {"RZSGRQ", QDate(2019, 1, 1).addDays(number % 1800).toString(Qt::ISODate)},
            {"LXDH", QStringLiteral("139%1").arg(number, 8, 10, QLatin1Char('0'))}};
}

static QString Text(const QJsonObject &object, const char *member)
{
    return object[QLatin1StringView(member)].toString();
}

void Begin(Store &store, const QString &fileName, int persons)
{
    if (store.Count(QStringLiteral("account"), {}) > 0) {
        store.AddIds(QStringLiteral("archive"), QStringLiteral("number"));
        return;
    }
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(QStringLiteral("%1: %2").arg(fileName, file.errorString()));
    const QJsonObject start = QJsonDocument::fromJson(file.readAll()).object();
    const QJsonArray companies = start["companies"].toArray();
    for (const QJsonValue &value : companies) {
        QJsonObject company = value.toObject();
        company["sbmm"] = NewPasswordDigest(Text(company, "sbmm"));
        company["taxes"] = start["taxes"];
        store.Put(QStringLiteral("company"), Text(company, "DJXH"), Text(company, "KJYWRBM"), company);
        for (const QJsonValue &person : start["unverified"].toArray()) {
            const QString djxh = Text(company, "DJXH");
            store.Put(QStringLiteral("unverified"), djxh + person["ZZHM"].toString(), djxh, person.toObject());
        }
        for (const QJsonValue &entry : start["notices"].toArray()) {
            Notify(store, Text(company, "DJXH"), entry["xxlx"].toString().toLatin1().constData(),
                   entry["xxbt"].toString(), entry["xxnr"].toString(), entry["ywkzzd"].toObject());
        }
    }
    for (const QJsonValue &value : start["accounts"].toArray()) {
        QJsonObject account = value.toObject();
        account["password"] = NewPasswordDigest(Text(account, "password"));
        store.Put(QStringLiteral("account"), Text(account, "account"), {}, account);
    }
    for (const auto &[list, kind] :
         {std::pair("offices", "office"), {"documents", "document"}, {"countries", "country"}}) {
        const QJsonObject names = start[QLatin1StringView(list)].toObject();
        for (auto name = names.begin(); name != names.end(); ++name)
            store.Put(QString::fromLatin1(kind), name.key(), {}, {{"name", name.value()}});
    }
    for (const QJsonValue &person : start["persons"].toArray())
        RegisterIdentity(store, person.toObject());
    // The first company has most of them, foreigners among them.
    const QMap<int, QJsonValue> foreigners{{43, start["foreigners"][0]}, {47, start["foreigners"][1]}};
    for (int number = 0; number < persons; ++number) {
        const QJsonValue company = companies[number % 5 == 4 ? 1 : 0];
        const QString djxh = company["DJXH"].toString();
        QJsonObject person = PersonOfNumber(number);
        const QVariantHash own = foreigners.value(number).toObject().toVariantHash();
        for (auto value = own.begin(); value != own.end(); ++value)
            person[value.key()] = QJsonValue::fromVariant(*value);
        RegisterIdentity(store, person);
        const QJsonObject registered = RegisterPerson(store, djxh, person);
        if (number % 10 == 0)
            CollectPensions(store, djxh, registered["ZRRDZDAH"].toString());
    }
}
