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
    static const QRegularExpression specifier(QStringLiteral("%(?:\\.([0-9]+))?([%sdf])"));
    qsizetype next = 0;
    const auto argument = [&] {
        if (next == arguments.size())
            throw Error(QStringLiteral("Too few arguments for '%1'").arg(format));
        return arguments[next++];
    };
    const auto number = [&]() -> qint64 {
        const QVariant value = argument();
        bool whole = false;
        const qint64 result = value.toLongLong(&whole);
        if (!whole)
            throw ConvertError(QStringLiteral("'%1' is not an integer for '%2'").arg(value.toString(), format));
        return result;
    };
    const auto real = [&](int decimals) {
        return QString::number(RoundTo(decimals, argument().toDouble()), 'f', decimals);
    };

    QString sql;
    for (qsizetype position = 0; position < format.size();) {
        const auto match = specifier.match(format, position, QRegularExpression::NormalMatch,
                                           QRegularExpression::AnchorAtOffsetMatchOption);
        if (QStringView(format).sliced(position).startsWith(placeholder, Qt::CaseInsensitive)) {
            sql += QuoteSQL(argument().toString());
            position += placeholder.size();
        } else if (match.hasMatch()) {
            const int digits = match.captured(1).toInt();
            const QString kind = match.captured(2);
            if (kind == QLatin1String("d"))
                sql += QString::number(number()).rightJustified(digits, QLatin1Char('0'));
            else if (kind == QLatin1String("f"))
                sql += real(match.hasCaptured(1) ? digits : 2);
            else
                sql += kind == QLatin1String("s") ? argument().toString() : kind;
            position = match.capturedEnd();
        } else {
            sql += format[position++];
        }
    }
    return sql;
}
