/*
 * Wraps a day, a count and a six-decimal number so that property tables can hold them empty, and
 * declares the functions that move such fields to and from JSON. Each wrapper has a PropertyKind,
 * which turns it into text, a PropertyValue or its cleared state, and a ConvertProperty for the
 * way back from a PropertyValue. The empty state has to survive each of these steps, since
 * ReadFields drops a field by its PropertyValue.
 */
#pragma once

#include "frame/Quantities.h"

#include <QJsonObject>

class PropertyTable;
class TBusinessObject;
struct PropertyInfo;

// Fields of filings that can be emptied: written as text, "" is no date and the number 0, and "0" is no date either.

struct FilingDate {
    QDate value = PropertyText::ClearedDate;

    // An invalid date and ClearedDate both mean no day, so code that tests only isValid() can take
    // a cleared date for a real one.
    bool IsEmpty() const { return !value.isValid() || value == PropertyText::ClearedDate; }
    auto operator<=>(const FilingDate &) const = default;
};

// Reports itself as pdtDate, so cells of such fields take the date branch when a sheet is read. An
// empty day is written as "" and Parse turns "" back into an empty day.
template <>
struct PropertyKind<FilingDate> {
    static constexpr TPropDataType Type = pdtDate;
    static constexpr const char *Label = PropertyKind<QDate>::Label;
    static QString Text(FilingDate value) { return value.IsEmpty() ? QString() : PropertyText::FromDate(value.value); }
    static FilingDate Parse(const QString &text)
    {
        const QString plain = text.trimmed();
        return plain.isEmpty() || plain == u'0' ? FilingDate() : FilingDate{PropertyText::ToDate(plain)};
    }
    // The raw date goes out even when it is cleared, so readers of the value have to test for
    // ClearedDate as well as for invalid dates.
    static PropertyValue Value(FilingDate value) { return value.value; }
    static FilingDate Cleared(FilingDate) { return {}; }
};

template <>
inline FilingDate ConvertProperty<FilingDate>(const PropertyValue &value)
{
    return {ConvertProperty<QDate>(value)};
}

struct FilingCount {
    qint64 value = 0;

    auto operator<=>(const FilingCount &) const = default;
};

// Unlike an empty day, an empty count is written as "0". Parse takes both "0" and "" back to 0.
template <>
struct PropertyKind<FilingCount> {
    static constexpr TPropDataType Type = pdtInt64;
    static constexpr const char *Label = PropertyKind<qint64>::Label;
    static QString Text(FilingCount value) { return QString::number(value.value); }
    static FilingCount Parse(const QString &text)
    {
        // Thousands separators go first, so "1,200" is read as 1200. The copy is needed because
        // remove() changes the string it is called on.
        const QString plain = QString(text).remove(u',').trimmed();
        return plain.isEmpty() ? FilingCount() : FilingCount{PropertyKind<qint64>::Parse(plain)};
    }
    static PropertyValue Value(FilingCount value) { return value.value; }
    static FilingCount Cleared(FilingCount) { return {}; }
};

template <>
inline FilingCount ConvertProperty<FilingCount>(const PropertyValue &value)
{
    return {ConvertProperty<qint64>(value)};
}

// A price or a fraction with six decimals.
struct FilingDecimal {
    SixDecimals value;

    auto operator<=>(const FilingDecimal &) const = default;
};

// Type and label come from SixDecimals, so code that branches on the type treats both alike.
template <>
struct PropertyKind<FilingDecimal> {
    static constexpr TPropDataType Type = PropertyKind<SixDecimals>::Type;
    static constexpr const char *Label = PropertyKind<SixDecimals>::Label;
    static QString Text(FilingDecimal value) { return value.value.ToText(); }
    static FilingDecimal Parse(const QString &text)
    {
        // A text of nothing but commas and blanks also ends up empty here and gives the default
        // value, without reaching FromText.
        const QString plain = QString(text).remove(u',').trimmed();
        return plain.isEmpty() ? FilingDecimal() : FilingDecimal{SixDecimals::FromText(plain)};
    }
    static PropertyValue Value(FilingDecimal value)
    {
        // The value travels as text, which keeps the decimals as ToText writes them. The default
        // becomes "", so ReadFields takes it for empty.
        return value == FilingDecimal() ? QString() : value.value.ToText();
    }
    static FilingDecimal Cleared(FilingDecimal) { return {}; }
};

template <>
inline FilingDecimal ConvertProperty<FilingDecimal>(const PropertyValue &value)
{
    return {ConvertProperty<SixDecimals>(value)};
}

// Getter, setter and member of a day in an interface.
#define FILING_DAY(Name)                                                                                               \
public:                                                                                                                \
    QDate Name() const override                                                                                        \
    {                                                                                                                  \
        return m_##Name.value;                                                                                         \
    }                                                                                                                  \
    void Set##Name(const QDate &value) override                                                                        \
    {                                                                                                                  \
        m_##Name.value = value;                                                                                        \
    }                                                                                                                  \
                                                                                                                       \
protected:                                                                                                             \
    FilingDate m_##Name;

// An amount in whole cents, a rate with four decimals, and the price of a share with all that it has.
QString AmountText(const TBusinessObject &object, const PropertyInfo &field);
// The fields of an object as they are stored and sent, without those that are empty, 0 or no date.
QJsonObject ReadFields(const TBusinessObject &object, const PropertyTable &fields);
// The same for the tax authority, which wants no blanks around texts.
QJsonObject SentFields(const TBusinessObject &object, const PropertyTable &fields);
// Sets each field in the table, not just those named in the values: a name that is absent or whose
// value is no JSON string clears its field.
void TakeFields(TBusinessObject &object, const PropertyTable &fields, const QJsonObject &values);
