#include "Secrets.h"

#include <algorithm>
#include <array>

static bool IsSecret(QByteArrayView member)
{
    static constexpr std::array<QByteArrayView, 9> names = {
        "password", "oldPassword", "newPassword", "token", "capText", "sbmm", "ysbmm", "xsbmm", "newsbmm"};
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
    QByteArray result;
    result.reserve(text.size());
    qsizetype written = 0;
    for (qsizetype at = text.indexOf('"'); at >= 0; at = text.indexOf('"', at)) {
        const qsizetype end = EndOfValue(text, at);
        const qsizetype colon = SkipBlanks(text, end);
        const bool isMember = colon < text.size() && text[colon] == ':';
        if (!isMember || !IsSecret(QByteArrayView(text).sliced(at + 1, qMax<qsizetype>(end - at - 2, 0)))) {
            at = end;
            continue;
        }
        const qsizetype value = SkipBlanks(text, colon + 1);
        result.append(text.constData() + written, value - written).append("\"***\"");
        written = at = EndOfValue(text, value);
    }
    return result.append(text.constData() + written, text.size() - written);
}
