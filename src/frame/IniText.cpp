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
    if (const qsizetype first = gbk.indexOf('\n'); first == 0 || (first > 0 && gbk[first - 1] != '\r'))
        m_end = "\n";
    for (qsizetype start = 0; start < gbk.size();) {
        const qsizetype end = gbk.indexOf('\n', start);
        const QByteArray line = end < 0 ? gbk.sliced(start) : gbk.sliced(start, end + 1 - start);
        start += line.size();
        QByteArray text = line;
        while (text.endsWith('\n') || text.endsWith('\r'))
            text.chop(1);
        m_lines.append({FromGbk(text), line});
    }
}

QByteArray IniText::ToBytes() const
{
    QByteArray bytes;
    for (const TextLine &line : m_lines)
        bytes += line.bytes;
    return bytes;
}

IniText::TextLine IniText::Written(const QString &text) const
{
    return {text, ToGbk(text) + m_end};
}

QString IniText::Value(const QString &section, const QString &key, const QString &fallback) const
{
    const qsizetype line = Line(section, key);
    if (line < 0)
        return fallback;
    const QString &text = m_lines[line].text;
    const QString value = text.sliced(text.indexOf(u'=') + 1).trimmed();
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
        m_lines[line] = Written(text);
        return;
    }
    if (!m_lines.isEmpty() && !m_lines.last().bytes.endsWith('\n'))
        m_lines.last().bytes += m_end;
    qsizetype head = Head(section);
    if (head < 0) {
        head = m_lines.size();
        m_lines.append(Written(u'[' + section + u']'));
    }
    qsizetype end = End(head);
    while (end > head + 1 && m_lines[end - 1].text.trimmed().isEmpty())
        --end;
    m_lines.insert(end, Written(text));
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
        const QStringView line = QStringView(m_lines[i].text).trimmed();
        if (IsHead(line) && Same(line.sliced(1, line.indexOf(u']') - 1), section))
            return i;
    }
    return -1;
}

qsizetype IniText::End(qsizetype head) const
{
    qsizetype end = head + 1;
    while (end < m_lines.size() && !IsHead(m_lines[end].text))
        ++end;
    return end;
}

qsizetype IniText::Line(const QString &section, const QString &key) const
{
    const qsizetype head = Head(section);
    for (qsizetype i = head + 1, end = head < 0 ? 0 : End(head); i < end; ++i) {
        const qsizetype equals = m_lines[i].text.indexOf(u'=');
        if (equals > 0 && Same(QStringView(m_lines[i].text).first(equals), key))
            return i;
    }
    return -1;
}
