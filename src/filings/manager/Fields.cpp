/*
 * Turns the fields of an object into JSON texts and back. ReadFields leaves out whatever counts as
 * empty, SentFields trims its result further, and TakeFields clears what it doesn't find, so a
 * copy made through both ends up with the same values. The comparisons of filings and rows rest on
 * the same reading.
 */
#include "Fields.h"

#include "frame/BusinessObject.h"

namespace {

bool IsNothing(const PropertyValue &value)
{
    return std::visit(
        [](const auto &held) {
            using T = std::remove_cvref_t<decltype(held)>;
            if constexpr (std::is_same_v<T, std::monostate>)
                return true;
            else if constexpr (std::is_same_v<T, QString>)
                return held.isEmpty();
            else if constexpr (std::is_same_v<T, QDate>)
                return !held.isValid() || held == PropertyText::ClearedDate;
            else if constexpr (std::is_same_v<T, QDateTime>)
                return !held.isValid() || held.date() == PropertyText::ClearedDate;
            else if constexpr (std::is_same_v<T, QTime>)
                return !held.isValid();
            else
                return held == T();
        },
        value);
}

} // namespace

QString AmountText(const TBusinessObject &object, const PropertyInfo &field)
{
    static const QStringList prices = {"MGJG", "SCJG", "XQRGJG", "XQJ", "XQRSJ", "GPDJRSJ", "JJRSJ", "SYRSJ"};
    const QString shown = object.Text(field);
    if (!prices.contains(field.name))
        return shown;
    // Zeros are dropped only down to the length of the shown text. With 12.50 shown, 12.345600
    // becomes 12.3456 and 12.500000 becomes 12.50; without that bound, 100.000000 would shrink to
    // "100.".
    QString whole = PropertyText::FromValue(field.value(object));
    while (whole.size() > shown.size() && whole.endsWith(u'0'))
        whole.chop(1);
    return whole;
}

QJsonObject ReadFields(const TBusinessObject &object, const PropertyTable &fields)
{
    QJsonObject values;
    for (int index = 0; index < fields.Count(); ++index) {
        const PropertyInfo &field = fields.At(index);
        const PropertyValue value = field.value(object);
        if (IsNothing(value))
            continue;
        const bool isAmount = field.type == pdtMoney;
        const QString text = isAmount ? AmountText(object, field) : PropertyText::FromValue(value);
        // An amount can be zero only once written, as "0.00" is no empty text, so the number
        // decides again here.
        if (!isAmount || text.toDouble() != 0)
            values.insert(field.name, text);
    }
    return values;
}

QJsonObject SentFields(const TBusinessObject &object, const PropertyTable &fields)
{
    QJsonObject values = ReadFields(object, fields);
    // keys() returns a list of its own, so entries can be removed during the loop.
    for (const QString &name : values.keys()) {
        if (const QString text = values[name].toString().trimmed(); text.isEmpty())
            values.remove(name);
        else
            values[name] = text;
    }
    return values;
}

void TakeFields(TBusinessObject &object, const PropertyTable &fields, const QJsonObject &values)
{
    for (int index = 0; index < fields.Count(); ++index) {
        const PropertyInfo &field = fields.At(index);
        // An absent name means empty, as ReadFields wrote it. Without the clearing, an object that
        // is filled again would keep its old value.
        if (const QJsonValue value = values.value(field.name); value.isString())
            field.parse(object, value.toString());
        else
            field.clear(object);
    }
}
