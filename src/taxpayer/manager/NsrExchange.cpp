#include "NsrExchange.h"

#include "NsrRules.h"

#include <QJsonArray>

namespace NsrExchange {

namespace {

constexpr int Portion = 500;

// What belongs to this register alone.
bool IsSent(const QString &column)
{
    static const QStringList own = {"KJYWRID",   "GH",    "SBZT", "FKXX", "RZZT",
                                    "YHZH_YZZT", "SFBMD", "SJLY", "GXSJ", "SBFS"};
    return !own.contains(column);
}

QJsonObject Record(const TNsrItem &person)
{
    QJsonObject record;
    const PropertyTable &columns = TNsrItem::Table();
    for (int index = 0; index < columns.Count(); ++index) {
        const PropertyInfo &column = columns.At(index);
        if (!IsSent(column.name))
            continue;
        const QString text = column.text(person);
        const bool isEmpty =
            column.type == pdtDate ? !NsrRules::HasDate(std::get<QDate>(column.value(person))) : text.isEmpty();
        if (!isEmpty)
            record[column.name] = text;
    }
    return record;
}

QJsonObject Key(const TNsrItem &person)
{
    return {{"NSRID", person.NSRID()}, {"ZRRDZDAH", person.ZRRDZDAH()}};
}

void AskInPortions(const char *code, const TNsrItems &persons, QJsonObject (*describe)(const TNsrItem &),
                   const Receiver &receive, Progress &progress)
{
    for (int first = 0; first < persons.GetCount(); first += Portion) {
        progress.MoveTo(first * 100 / persons.GetCount());
        QJsonArray asked;
        for (int index = first; index < std::min(first + Portion, persons.GetCount()); ++index)
            asked.append(describe(*persons.At(index)));
        std::vector<Outcome> outcomes;
        for (const QJsonValue &answer : Ask(code, {{"persons", asked}}).toArray())
            outcomes.push_back({answer["NSRID"].toString(), answer.toObject()});
        receive(outcomes);
    }
}

} // namespace

void Submit(const TNsrItems &persons, const Receiver &receive, Progress &progress)
{
    AskInPortions("NP001", persons, Record, receive, progress);
}

void AskStates(const TNsrItems &persons, const Receiver &receive, Progress &progress)
{
    AskInPortions("NP002", persons, Key, receive, progress);
}

TNsrItems::Persons Download(const QString &smsCode, Progress &progress)
{
    TNsrItems::Persons persons;
    QString after;
    do {
        const QJsonValue page = Ask("NP003", {{"code", smsCode}, {"after", after}, {"count", Portion}});
        for (const QJsonValue &record : page["persons"].toArray())
            Apply(record.toObject(), *persons.emplace_back(MakeRef<TNsrItem>()));
        progress.MoveTo(
            static_cast<int>(persons.size() * 100 / std::max<size_t>(persons.size() + 1, page["total"].toInt())));
        after = page["after"].toString();
    } while (!after.isEmpty());
    return persons;
}

QJsonObject Find(const QJsonObject &wanted)
{
    return Ask("NP004", wanted).toObject();
}

void Apply(const QJsonObject &values, TNsrItem &person)
{
    for (auto value = values.begin(); value != values.end(); ++value) {
        if (value.key() != QLatin1String("NSRID"))
            person.SetPropValueByName(value.key(), value.value().toVariant().toString());
    }
}

} // namespace NsrExchange
