#include "Quantities.h"

#include "Error.h"
#include "Rounding.h"

#include <QRegularExpression>

QString SixDecimals::ToText() const
{
    const auto left = static_cast<quint64>(count < 0 ? -count : count);
    QString decimals = QString::number(left % Scale).rightJustified(6, u'0');
    while (decimals.size() > 2 && decimals.endsWith(u'0'))
        decimals.chop(1);
    return (count < 0 ? QStringLiteral("-") : QString()) + QString::number(left / Scale) + u'.' + decimals;
}

SixDecimals SixDecimals::FromText(const QString &text)
{
    constexpr double most = 9e12;
    static const QRegularExpression thousands(QStringLiteral("^[+-]?[0-9]{1,3}(,[0-9]{3})+([.]|$)")); // 8,88 is none
    QString plain = text.trimmed();
    const bool isGrouped = !plain.contains(u',') || thousands.match(plain).hasMatch();
    plain.remove(u',');
    bool isNumber = plain.isEmpty();
    const double number = isNumber ? 0 : plain.toDouble(&isNumber);
    if (!isNumber || !isGrouped || !std::isfinite(number))
        throw ConvertError(QStringLiteral("'%1' is not a number").arg(text));
    if (std::abs(number) > most)
        throw RangeError(QStringLiteral("'%1' is out of range").arg(text));
    return {std::llrint(RoundTo(6, number) * static_cast<double>(Scale))};
}
