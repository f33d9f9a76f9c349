/*
 * Turns the value of a column's summary into the footer's text, and finds columns by position,
 * caption or property. FormatValue looks at the kind of value first: a text in place of a sum, and
 * dates, bypass the number pattern, while the rest is made a number and goes through FormatNumber.
 * A DisplayFormat of the column's own takes the place of the default one.
 */
#include "GridColumn.h"

#include "NumberPattern.h"

namespace {

// What stands in front of the smallest, the largest and the average value.
QString Prefix(TVSTSummaryType type)
{
    switch (type) {
    case smMinimum:
        return QStringLiteral("MIN=");
    case smMaximum:
        return QStringLiteral("MAX=");
    case smAverage:
        return QStringLiteral("AVG=");
    default:
        return {};
    }
}

QString DefaultFormat(TVSTSummaryType type, const PropertyValue &value)
{
    if (type == smCount)
        return QStringLiteral("0");
    // The prefix stands before the sign in both halves: a minimum of Money gives
    // "MIN=￥,0.00;MIN=-￥,0.00", a plain sum, which has no prefix, "0.00;-0.00".
    const QString number = std::holds_alternative<Money>(value) ? QStringLiteral("￥,0.00") : QStringLiteral("0.00");
    return QStringLiteral("%1%2;%1-%2").arg(Prefix(type), number);
}

double ToNumber(const PropertyValue &value)
{
    if (const auto *money = std::get_if<Money>(&value))
        return money->ToDouble();
    return PropertyText::FromValue(value).toDouble();
}

} // namespace

QString TVSTFooterColumn::FormatValue(const PropertyValue &value) const
{
    if (value.index() == 0)
        return {};
    if (SummaryType == smNone || (SummaryType == smSum && std::holds_alternative<QString>(value)))
        return PropertyText::FromValue(value); // why there is no sum
    const bool date = std::holds_alternative<QDate>(value) || std::holds_alternative<QTime>(value)
        || std::holds_alternative<QDateTime>(value);
    // A date can't fill a number pattern, so the format serves as mere words in front of it.
    if (date && SummaryType != smCount)
        return (DisplayFormat.isEmpty() ? Prefix(SummaryType) : DisplayFormat) + PropertyText::FromValue(value);
    return FormatNumber(DisplayFormat.isEmpty() ? DefaultFormat(SummaryType, value) : DisplayFormat, ToNumber(value));
}

TVSTColumn *TVSTColumns::GetItem(int index)
{
    return index >= 0 && index < Count() ? &m_columns[static_cast<size_t>(index)] : nullptr;
}

const TVSTColumn *TVSTColumns::GetItem(int index) const
{
    return const_cast<TVSTColumns *>(this)->GetItem(index);
}

int TVSTColumns::IndexOfCaption(const QString &caption) const
{
    // Of several columns with the same caption the first is found.
    const auto found =
        std::find_if(begin(), end(), [&](const TVSTColumn &column) { return column.Caption == caption; });
    return found == end() ? -1 : static_cast<int>(found - begin());
}

int TVSTColumns::IndexOfPropName(const QString &propName) const
{
    const auto found = std::find_if(begin(), end(), [&](const TVSTColumn &column) {
        return column.PropName.compare(propName, Qt::CaseInsensitive) == 0;
    });
    return found == end() ? -1 : static_cast<int>(found - begin());
}
