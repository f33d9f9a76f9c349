#pragma once

#include "PropertyText.h"

// Numbers that an amount of money can't hold or show: its text has two decimals.

// A part of a whole in percent, shown with four decimals.
struct Percentage {
    Money value;

    auto operator<=>(const Percentage &) const = default;
};

template <>
struct PropertyKind<Percentage> {
    static constexpr TPropDataType Type = pdtMoney;
    static constexpr const char *Label = PropertyKind<Money>::Label;
    static QString Text(Percentage value) { return QString::number(value.value.ToDouble(), 'f', 4); }
    static Percentage Parse(const QString &text) { return {PropertyKind<Money>::Parse(text)}; }
    static PropertyValue Value(Percentage value) { return value.value; }
    static Percentage Cleared(Percentage) { return {}; }
};

template <>
inline Percentage ConvertProperty<Percentage>(const PropertyValue &value)
{
    return {ConvertProperty<Money>(value)};
}

// A price of a share or a fraction, exact to six decimals. Its text has at least two of them and no zeros behind.
struct SixDecimals {
    static constexpr qint64 Scale = 1000000;

    qint64 count = 0; // millionths

    auto operator<=>(const SixDecimals &) const = default;
    QString ToText() const;
    static SixDecimals FromText(const QString &text); // halves away from zero; raises like other properties
};

template <>
struct PropertyKind<SixDecimals> {
    static constexpr TPropDataType Type = pdtText; // as a number it would pass through types with fewer decimals
    static constexpr const char *Label = PropertyKind<Money>::Label;
    static QString Text(SixDecimals value) { return value.ToText(); }
    static SixDecimals Parse(const QString &text) { return SixDecimals::FromText(text); }
    static PropertyValue Value(SixDecimals value) { return value.ToText(); }
    static SixDecimals Cleared(SixDecimals) { return {}; }
};

template <>
inline SixDecimals ConvertProperty<SixDecimals>(const PropertyValue &value)
{
    const double *const number = std::get_if<double>(&value); // whose text could have fewer decimals
    return SixDecimals::FromText(number ? QString::number(*number, 'f', 6) : PropertyText::FromValue(value));
}
