#include "IniText.h"

#include "Gbk.h"

namespace {

bool Same(QStringView a, QStringView b)
{
    return a.trimmed().compare(b.trimmed(), Qt::CaseInsensitive) == 0;
}

bool IsHead(QStringView line)
{
    line = line.trimmed();
    return line.startsWith(u'[') && line.contains(u']');
}

bool IsQuoted(QStringView value)
{
    return value.size() > 1 && value.front() == value.back() && (value[0] == u'"' || value[0] == u'\'');
}

} // namespace

IniText::IniText(const QByteArray &gbk)
{
    if (gbk.isEmpty())
        return;
    m_lines = FromGbk(gbk).split(u'\n');
    for (QString &line : m_lines) {
        if (line.endsWith(u'\r'))
            line.chop(1);
    }
    if (m_lines.last().isEmpty())
        m_lines.removeLast();
}

QByteArray IniText::ToBytes() const
{
    QString text;
    for (const QString &line : m_lines)
        text += line + QLatin1String("\r\n");
    return ToGbk(text);
}

QString IniText::Value(const QString &section, const QString &key, const QString &fallback) const
{
    const qsizetype line = Line(section, key);
    if (line < 0)
        return fallback;
    const QString value = m_lines[line].sliced(m_lines[line].indexOf(u'=') + 1).trimmed();
    return IsQuoted(value) ? value.sliced(1, value.size() - 2) : value;
}

void IniText::SetValue(const QString &section, const QString &key, const QString &value)
{
    // A line break would end the value, and readers drop outer blanks and one pair of quotes.
    QString text = value;
    text.replace(u'\r', u' ').replace(u'\n', u' ');
    if (IsQuoted(text) || text != text.trimmed())
        text = u'"' + text + u'"';
    text.prepend(key + u'=');

    const qsizetype line = Line(section, key);
    if (line >= 0) {
        m_lines[line] = text;
        return;
    }
    qsizetype head = Head(section);
    if (head < 0) {
        head = m_lines.size();
        m_lines += u'[' + section + u']';
    }
    qsizetype end = End(head);
    while (end > head + 1 && m_lines[end - 1].trimmed().isEmpty())
        --end;
    m_lines.insert(end, text);
}

void IniText::RemoveSection(const QString &section)
{
    if (const qsizetype head = Head(section); head >= 0)
        m_lines.remove(head, End(head) - head);
}

void IniText::RemoveKey(const QString &section, const QString &key)
{
    if (const qsizetype line = Line(section, key); line >= 0)
        m_lines.removeAt(line);
}

qsizetype IniText::Head(const QString &section) const
{
    for (qsizetype i = 0; i < m_lines.size(); ++i) {
        const QStringView line = QStringView(m_lines[i]).trimmed();
        if (IsHead(line) && Same(line.sliced(1, line.indexOf(u']') - 1), section))
            return i;
    }
    return -1;
}

qsizetype IniText::End(qsizetype head) const
{
    qsizetype end = head + 1;
    while (end < m_lines.size() && !IsHead(m_lines[end]))
        ++end;
    return end;
}

qsizetype IniText::Line(const QString &section, const QString &key) const
{
    const qsizetype head = Head(section);
    for (qsizetype i = head + 1, end = head < 0 ? 0 : End(head); i < end; ++i) {
        const qsizetype equals = m_lines[i].indexOf(u'=');
        if (equals > 0 && Same(QStringView(m_lines[i]).first(equals), key))
            return i;
    }
    return -1;
}
