/*
 * Reads and changes texts of "name=value" pairs by splitting them at ";" and each pair at its
 * first "=". That works because values are escaped on the way in and restored on the way out.
 * SetParamText drops empty parts, while SetParamTextInPlace keeps those in the middle.
 */
#include "ParamText.h"

#include <QStringList>

namespace {

constexpr QLatin1Char Separator(';');

bool IsNamed(const QString &pair, const QString &name)
{
    // A pair without "=" counts as a name as a whole.
    return pair.section(QLatin1Char('='), 0, 0).compare(name, Qt::CaseInsensitive) == 0;
}

} // namespace

QString EscapeParamValue(QString text)
{
    // "a=b;c" becomes "a&eq%b&lim%c".
    return text.replace(QLatin1Char('='), QLatin1String("&eq%")).replace(Separator, QLatin1String("&lim%"));
}

QString UnescapeParamValue(QString text)
{
    return text.replace(QLatin1String("&eq%"), QLatin1String("=")).replace(QLatin1String("&lim%"), QLatin1String(";"));
}

QString GetParamText(const QString &text, const QString &name)
{
    const QStringList pairs = text.split(Separator, Qt::SkipEmptyParts);
    for (const QString &pair : pairs) {
        // Takes all behind the first "=", so "a=b=c" gives "b=c".
        const QString value = pair.section(QLatin1Char('='), 1);
        // An empty value is passed over, so that a later pair of the same name can answer.
        if (!value.isEmpty() && IsNamed(pair, name))
            return UnescapeParamValue(value);
    }
    return {};
}

QString SetParamText(const QString &text, const QString &name, const QString &value)
{
    const QString pair = name + QLatin1Char('=') + EscapeParamValue(value);
    QStringList pairs = text.split(Separator, Qt::SkipEmptyParts);
    for (qsizetype index = 0; index < pairs.size(); ++index) {
        if (!IsNamed(pairs[index], name))
            continue;
        if (value.isEmpty())
            pairs.removeAt(index);
        else
            pairs[index] = pair;
        // Ends after the first match, and with a semicolon: "a=1;b=2" with b set to 3 gives
        // "a=1;b=3;". A pair added at the end gets none.
        return pairs.isEmpty() ? QString() : pairs.join(Separator) + Separator;
    }
    return text.isEmpty() || text.endsWith(Separator) ? text + pair : text + Separator + pair;
}

QString SetParamTextInPlace(const QString &text, const QString &name, const QString &value)
{
    const QString trimmed = text.trimmed();
    const QString escapedName = EscapeParamValue(name);
    if (escapedName.isEmpty())
        return trimmed;
    const QString pair = escapedName + QLatin1Char('=') + EscapeParamValue(value);
    if (trimmed.isEmpty())
        return pair;
    // Empty parts stay here, so that a ";;" in the middle survives the join.
    QStringList pairs = trimmed.split(Separator);
    const auto find = [&](const QString &beginning, bool whole) {
        for (qsizetype index = 0; index < pairs.size(); ++index) {
            if (whole ? pairs[index].compare(beginning, Qt::CaseInsensitive) == 0
                      : pairs[index].startsWith(beginning, Qt::CaseInsensitive))
                return index;
        }
        return qsizetype(-1);
    };
    // A pair with "=" goes before a bare name, even one further ahead: "A;a=1" with A set to 2
    // gives "A;A=2".
    qsizetype found = find(escapedName + QLatin1Char('='), false);
    if (found < 0)
        found = find(escapedName, true);
    if (found < 0)
        return trimmed + Separator + pair;
    pairs[found] = pair;
    // A semicolon at the end leaves an empty last part; without it "a=1;" becomes "a=2", with no
    // semicolon.
    if (pairs.last().isEmpty())
        pairs.removeLast();
    return pairs.join(Separator);
}
