#include "Secrets.h"

#include <algorithm>
#include <array>

// What tells how an exchange went, and about nobody. Any other text may name a person or let somebody in.
static bool IsPlain(QByteArrayView member)
{
    static constexpr std::array<QByteArrayView, 11> names = {
        "type", "errorCode", "state", "status", "yblsh", "skssqq", "skssqz", "cxlxDm", "count", "total", "version"};
    return std::any_of(names.begin(), names.end(),
                       [&](QByteArrayView name) { return name.compare(member, Qt::CaseInsensitive) == 0; });
}

static qsizetype SkipBlanks(const QByteArray &text, qsizetype at)
{
    while (at < text.size() && QByteArrayView(" \t\r\n").contains(text[at]))
        ++at;
    return at;
}

// Where the value or name that begins there ends; a cut text ends it too.
static qsizetype EndOfValue(const QByteArray &text, qsizetype at)
{
    if (at < text.size() && text[at] == '"') {
        for (++at; at < text.size() && text[at] != '"'; ++at) {
            if (text[at] == '\\')
                ++at;
        }
        return qMin(at + 1, text.size());
    }
    while (at < text.size() && !QByteArrayView(",]}").contains(text[at]))
        ++at;
    return at;
}

QByteArray WithoutSecrets(const QByteArray &text)
{
    static constexpr qsizetype harmless = 8; // shorter numbers are amounts and marks, longer ones phones and accounts
    QByteArray result;
    result.reserve(text.size());
    bool isPlain = false; // the member that the next value belongs to
    bool isPassword = false;
    for (qsizetype at = 0; at < text.size();) {
        const char first = text[at];
        if (first == '"') {
            const qsizetype end = EndOfValue(text, at);
            const qsizetype colon = SkipBlanks(text, end);
            if (colon < text.size() && text[colon] == ':') {
                const auto name = QByteArrayView(text).sliced(at + 1, qMax<qsizetype>(end - at - 2, 0));
                isPlain = IsPlain(name);
                const QByteArray member = name.toByteArray().toLower();
                isPassword = member.contains("password") || member.endsWith("sbmm") || member == "code";
                result.append(text.constData() + at, end - at);
            } else if (isPlain || end - at == 2) {
                result.append(text.constData() + at, end - at);
            } else {
                result.append("\"***\"");
            }
            at = end;
        } else if (QByteArrayView(" \t\r\n,:[]{}").contains(first)) {
            if (first == '}' || first == ']')
                isPlain = false;
            result.append(first);
            ++at;
        } else {
            const qsizetype end = EndOfValue(text, at);
            if (isPassword || (!isPlain && end - at > harmless))
                result.append("\"***\"");
            else
                result.append(text.constData() + at, end - at);
            at = end;
        }
    }
    return result;
}
