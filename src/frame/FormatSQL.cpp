#include "FormatSQL.h"

#include "Error.h"
#include "Rounding.h"

#include <QRegularExpression>

QString QuoteSQL(const QString &text)
{
    const QLatin1Char quote('\'');
    return quote + QString(text).replace(quote, QLatin1String("''")) + quote;
}

QString FormatSQL(const QString &format, const QVariantList &arguments, const QString &placeholder)
{
    static const QRegularExpression specifier(QStringLiteral("%(?:%|([0-9]*)(?:\\.([0-9]+))?([sdf]))"));
    qsizetype next = 0;
    const auto argument = [&] {
        if (next == arguments.size())
            throw Error(QStringLiteral("Too few arguments for '%1'").arg(format));
        return arguments[next++];
    };
    const auto number = [&](auto read) {
        const QVariant value = argument();
        bool done = false;
        const auto result = (value.*read)(&done);
        if (!done)
            throw ConvertError(QStringLiteral("'%1' is not a number for '%2'").arg(value.toString(), format));
        return result;
    };

    QString sql;
    for (qsizetype position = 0; position < format.size();) {
        const auto match = specifier.match(format, position, QRegularExpression::NormalMatch,
                                           QRegularExpression::AnchorAtOffsetMatchOption);
        if (QStringView(format).sliced(position).startsWith(placeholder, Qt::CaseInsensitive)) {
            sql += QuoteSQL(argument().toString());
            position += placeholder.size();
        } else if (match.hasMatch()) {
            const QString digits = match.captured(2);
            const QString kind = match.captured(3);
            QString value(QLatin1Char('%'));
            if (kind == QLatin1String("d")) {
                value = QString::number(number(&QVariant::toLongLong)).rightJustified(digits.toInt(), QLatin1Char('0'));
            } else if (kind == QLatin1String("f")) {
                const int decimals = digits.isEmpty() ? 2 : digits.toInt();
                value = QString::number(RoundTo(decimals, number(&QVariant::toDouble)), 'f', decimals);
            } else if (kind == QLatin1String("s")) {
                value = argument().toString();
            }
            sql += value.rightJustified(match.captured(1).toInt());
            position = match.capturedEnd();
        } else {
            sql += format[position++];
        }
    }
    return sql;
}
