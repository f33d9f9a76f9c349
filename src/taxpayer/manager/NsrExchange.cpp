#include "NsrExchange.h"

#include "NsrChanges.h"
#include "NsrRules.h"

#include <QCryptographicHash>
#include <QJsonArray>
#include <QJsonDocument>
#include <QSet>

namespace NsrExchange {

namespace {

QJsonObject Record(const TNsrItem &person)
{
    QJsonObject record{{"NSRID", person.NSRID()}};
    const PropertyTable &columns = TNsrItem::Table();
    static const int first = columns.IndexOf(u"KJYWRID");
    for (int column = 0; column < TNsrItem::ColumnCount; ++column) {
        if (!TNsrItem::IsTold(static_cast<TNsrItem::Column>(column)))
            continue;
        const PropertyInfo &property = columns.At(first + column);
        const QString text = property.text(person);
        const bool isEmpty =
            property.type == pdtDate ? !NsrRules::HasDate(std::get<QDate>(property.value(person))) : text.isEmpty();
        if (!isEmpty)
            record[property.name] = text;
    }
    return record;
}

// By which a lost answer is found: the authority knows the person in this shape only if the request arrived.
QString Mark(QJsonObject record)
{
    for (const char *given : {"ZRRDZDAH", "ZRRDJXH", "NSRSBH", "BDDAH"})
        record.remove(QLatin1String(given));
    const QByteArray text = QJsonDocument(record).toJson(QJsonDocument::Compact);
    return QString::fromLatin1(QCryptographicHash::hash(text, QCryptographicHash::Sha1).toHex());
}

QJsonObject MarkedRecord(const TNsrItem &person)
{
    QJsonObject record = Record(person);
    record["mark"] = Mark(record);
    return record;
}

QJsonObject Key(const TNsrItem &person)
{
    QJsonObject key{{"NSRID", person.NSRID()}, {"ZRRDZDAH", person.ZRRDZDAH()}};
    key["ZZLX"] = person.ZZLX();
    key["ZZHM"] = person.ZZHM();
    if (person.SBZT() == nssAwaitingFeedback)
        key["mark"] = Mark(Record(person));
    return key;
}

Outcomes AskFor(const char *code, const TNsrItems::Persons &persons, QJsonObject (*describe)(const TNsrItem &))
{
    QJsonArray asked;
    for (const Ref<TNsrItem> &person : persons)
        asked.append(describe(*person));
    Outcomes outcomes;
    for (const QJsonValue &answer : Ask(code, {{"persons", asked}}).toArray())
        outcomes.push_back({answer["NSRID"].toString(), answer.toObject()});
    return outcomes;
}

std::vector<QJsonObject> Objects(const QJsonValue &list)
{
    std::vector<QJsonObject> objects;
    for (const QJsonValue &object : list.toArray())
        objects.push_back(object.toObject());
    return objects;
}

} // namespace

Outcomes Submit(const TNsrItems::Persons &persons)
{
    return AskFor("NP001", persons, MarkedRecord);
}

Outcomes States(const TNsrItems::Persons &persons)
{
    return AskFor("NP002", persons, Key);
}

std::vector<QJsonObject> Download(const QString &smsCode, Progress &progress)
{
    std::vector<QJsonObject> persons;
    QString after;
    QSet<QString> seen;
    for (;;) {
        const QJsonValue page = Ask("NP003", {{"code", smsCode}, {"after", after}, {"count", Portion}});
        for (QJsonObject &person : Objects(page["persons"]))
            persons.push_back(std::move(person));
        progress.MoveTo(
            static_cast<int>(persons.size() * 100 / std::max<size_t>(persons.size() + 1, page["total"].toInt())));
        const QString next = page["after"].toString();
        if (next.isEmpty())
            return persons;
        if (seen.contains(next)) // the same pages would come for ever
            throw AskError({}, QStringLiteral("税务局返回的数据有误，下载已中止，请稍后重试。"));
        seen.insert(next);
        after = next;
    }
}

QJsonObject Find(const QJsonObject &wanted)
{
    return Ask("NP004", wanted).toObject();
}

std::vector<QJsonObject> Identities(const QString &archive)
{
    return Objects(Ask("NP005", {{"ZRRDZDAH", archive}})["records"]);
}

void DeleteIdentity(const QString &archive)
{
    Ask("NP006", {{"ZRRDZDAH", archive}});
}

void Apply(const QJsonObject &values, TNsrItem &person)
{
    const QString archive = person.ZRRDZDAH();
    for (auto value = values.begin(); value != values.end(); ++value) {
        if (value.key() != QLatin1String("NSRID") && TNsrItem::Table().Find(value.key()))
            person.SetPropValueByName(value.key(), value.value().toVariant().toString());
    }
    if (person.ZRRDZDAH() != archive)
        AddMergedArchive(person, archive);
}

} // namespace NsrExchange
