#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/Money.h"

#include <QDateTime>
#include <QStringList>

#include <limits>
#include <utility>
#include <variant>

// The value of a property in its natural form; enumerations come as the name of the value.
using PropertyValue = std::variant<std::monostate, bool, qint64, double, Money, QDate, QTime, QDateTime, QString>;

// Names an enumeration's values, so that properties can hold it:
//   template <> struct EnumerationNames<TState> { static constexpr const char *Names[] = {"stOpen", "stSent"}; };
template <class T>
struct EnumerationNames;

// Text to value; a failure raises ConvertError or RangeError without naming the property.
namespace PropertyText {

inline const QDate ClearedDate(100, 1, 1);

QString FromValue(const PropertyValue &value); // exact: nothing is rounded
QString FromDouble(double value);
QString FromDate(const QDate &value);
QString FromTime(const QTime &value);
QString FromDateTime(const QDateTime &value);

qint64 ToInteger(const QString &text, qint64 lowest, qint64 highest);
bool ToBoolean(const QString &text);
double ToDouble(const QString &text);
Money ToMoney(const QString &text);
QDate ToDate(const QString &text);
QTime ToTime(const QString &text);
QDateTime ToDateTime(const QString &text);
int ToEnumeration(const QString &text, const char *const *names, int count);

} // namespace PropertyText

// How one type of property is written as text, read from it and cleared.
template <class T>
struct PropertyKind;

template <class T>
struct IntegerKind {
    static constexpr TPropDataType Type = sizeof(T) > 4 ? pdtInt64 : pdtInteger;
    static constexpr const char *Label = "整型";
    static QString Text(T value) { return QString::number(value); }
    static T Parse(const QString &text)
    {
        return static_cast<T>(
            PropertyText::ToInteger(text, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    }
    static PropertyValue Value(T value) { return static_cast<qint64>(value); }
    static T Cleared(T) { return 0; }
};
template <>
struct PropertyKind<int> : IntegerKind<int> { };
template <>
struct PropertyKind<unsigned> : IntegerKind<unsigned> { };
template <>
struct PropertyKind<short> : IntegerKind<short> { };
template <>
struct PropertyKind<signed char> : IntegerKind<signed char> { };
template <>
struct PropertyKind<unsigned char> : IntegerKind<unsigned char> { };
template <>
struct PropertyKind<qint64> : IntegerKind<qint64> { };

template <>
struct PropertyKind<QString> {
    static constexpr TPropDataType Type = pdtText;
    static constexpr const char *Label = "文本";
    static QString Text(const QString &value) { return value; }
    static QString Parse(const QString &text) { return text; }
    static PropertyValue Value(const QString &value) { return value; }
    static QString Cleared(const QString &) { return {}; }
};

template <>
struct PropertyKind<bool> {
    static constexpr TPropDataType Type = pdtEnumeration;
    static constexpr const char *Label = "布尔";
    static QString Text(bool value) { return value ? QStringLiteral("1") : QStringLiteral("0"); }
    static bool Parse(const QString &text) { return PropertyText::ToBoolean(text); }
    static PropertyValue Value(bool value) { return value; }
    static bool Cleared(bool) { return false; }
};

template <>
struct PropertyKind<double> {
    static constexpr TPropDataType Type = pdtFloat;
    static constexpr const char *Label = "金额";
    static QString Text(double value) { return PropertyText::FromDouble(value); }
    static double Parse(const QString &text) { return PropertyText::ToDouble(text); }
    static PropertyValue Value(double value) { return value; }
    static double Cleared(double) { return 0; }
};

template <>
struct PropertyKind<Money> {
    static constexpr TPropDataType Type = pdtMoney;
    static constexpr const char *Label = "金额";
    static QString Text(Money value) { return value.ToText(); }
    static Money Parse(const QString &text) { return PropertyText::ToMoney(text); }
    static PropertyValue Value(Money value) { return value; }
    static Money Cleared(Money) { return {}; }
};

template <>
struct PropertyKind<QDate> {
    static constexpr TPropDataType Type = pdtDate;
    static constexpr const char *Label = "日期";
    static QString Text(const QDate &value) { return PropertyText::FromDate(value); }
    static QDate Parse(const QString &text) { return PropertyText::ToDate(text); }
    static PropertyValue Value(const QDate &value) { return value; }
    static QDate Cleared(const QDate &) { return PropertyText::ClearedDate; }
};

template <>
struct PropertyKind<QTime> {
    static constexpr TPropDataType Type = pdtTime;
    static constexpr const char *Label = "时间";
    static QString Text(const QTime &value) { return PropertyText::FromTime(value); }
    static QTime Parse(const QString &text) { return PropertyText::ToTime(text); }
    static PropertyValue Value(const QTime &value) { return value; }
    static QTime Cleared(const QTime &) { return QTime(0, 0); }
};

template <>
struct PropertyKind<QDateTime> {
    static constexpr TPropDataType Type = pdtDateTime;
    static constexpr const char *Label = "日期/时间";
    static QString Text(const QDateTime &value) { return PropertyText::FromDateTime(value); }
    static QDateTime Parse(const QString &text) { return PropertyText::ToDateTime(text); }
    static PropertyValue Value(const QDateTime &value) { return value; }
    static QDateTime Cleared(const QDateTime &) { return QDateTime(PropertyText::ClearedDate, QTime(0, 0)); }
};

template <class T>
requires std::is_enum_v<T>
struct PropertyKind<T> {
    static constexpr auto &Names = EnumerationNames<T>::Names;
    static constexpr TPropDataType Type = pdtEnumeration;
    static constexpr const char *Label = "枚举";
    static QString Text(T value)
    {
        const auto index = static_cast<size_t>(value);
        return index < std::size(Names) ? QString::fromUtf8(Names[index]) : QString();
    }
    static T Parse(const QString &text)
    {
        return static_cast<T>(PropertyText::ToEnumeration(text, Names, static_cast<int>(std::size(Names))));
    }
    static PropertyValue Value(T value) { return Text(value); }
    static T Cleared(T value) { return value; }
};

// A value read from one object, as another object's property of type T takes it.
template <class T>
T ConvertProperty(const PropertyValue &value)
{
    if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
        if (const qint64 *number = std::get_if<qint64>(&value); number && std::in_range<T>(*number))
            return static_cast<T>(*number);
    } else if constexpr (!std::is_enum_v<T>) {
        if (const T *same = std::get_if<T>(&value))
            return *same;
    }
    const QString text = PropertyText::FromValue(value);
    constexpr bool isDate = std::is_same_v<T, QDate> || std::is_same_v<T, QTime> || std::is_same_v<T, QDateTime>;
    return isDate && text.isEmpty() ? T() : PropertyKind<T>::Parse(text); // a date may never have been set
}
