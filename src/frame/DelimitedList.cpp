#include "DelimitedList.h"

QStringList DelimitedList(const QString &text, QChar delimiter)
{
    constexpr QChar quote = u'"';
    const auto isBlank = [&](qsizetype at) { return at < text.size() && text[at] <= u' '; };
    QStringList entries;
    qsizetype at = 0;
    while (isBlank(at))
        ++at;
    while (at < text.size()) {
        QString entry;
        if (text[at] == quote) {
            for (++at; at < text.size(); ++at) {
                if (text[at] == quote && (++at >= text.size() || text[at] != quote)) // a doubled quote stays
                    break;
                entry += text[at];
            }
        } else {
            for (; at < text.size() && text[at] > u' ' && text[at] != delimiter; ++at)
                entry += text[at];
        }
        entries << entry;
        while (isBlank(at))
            ++at;
        if (at < text.size() && text[at] == delimiter) {
            if (++at == text.size())
                entries << QString();
            while (isBlank(at))
                ++at;
        }
    }
    return entries;
}

QString JoinSentences(const QStringList &remarks)
{
    QString line;
    for (const QString &remark : remarks) {
        if (!line.isEmpty() && !QStringLiteral("。！？").contains(line.back()))
            line += u'；';
        line += remark;
    }
    return line;
}
