/*
 * Reads a report front to back, one element for each call of Next(). Names and texts are views
 * into the caller's bytes, so nothing is copied until Text() decodes a leaf. The names of open
 * elements lie on a stack, against which each closing tag is checked, and whatever doesn't fit
 * throws.
 */
#include "ReportText.h"

#include "Services.h"

#include <algorithm>

static Refusal Malformed()
{
    return Refusal(QStringLiteral("申报报文格式有误。"));
}

ReportText::ReportText(const QByteArray &text) : m_all(text)
{
    // Control characters other than tab, line feed and carriage return are not allowed in XML 1.0.
    // The cast matters where char is signed, since bytes of UTF-8 from 0x80 on would otherwise
    // count as below 0x20.
    const auto isForbidden = [](char c) { return static_cast<uchar>(c) < 0x20 && c != '\t' && c != '\n' && c != '\r'; };
    if (!m_all.isValidUtf8() || std::ranges::any_of(m_all, isForbidden))
        throw Malformed();
}

qsizetype ReportText::Find(const char *wanted, qsizetype from) const
{
    const qsizetype place = m_all.indexOf(wanted, from);
    return place >= 0 ? place : throw Malformed();
}

bool ReportText::Next()
{
    m_place = m_all.indexOf('<', m_place);
    // Skips a declaration such as <?xml ...?> and goes on to the tag behind it.
    if (m_place >= 0 && m_all.sliced(m_place).startsWith("<?"))
        m_place = m_all.indexOf('<', Find("?>", m_place));
    if (m_place < 0) {
        if (!m_open.empty())
            throw Malformed();
        // Staying at the end makes every further call return false again.
        m_place = m_all.size();
        return false;
    }
    const qsizetype end = Find(">", m_place);
    QByteArrayView tag = m_all.sliced(m_place + 1, end - m_place - 1);
    m_place = end + 1;
    m_text = {};
    if (tag.startsWith('/')) {
        m_kind = End;
        m_name = tag.sliced(1);
        if (m_open.empty() || m_open.back() != m_name)
            throw Malformed();
        m_open.pop_back();
        return true;
    }
    const bool isEmpty = tag.endsWith('/');
    // The name ends at the first space or slash; attributes are passed over.
    m_name = tag.first(std::ranges::find_if(tag, [](char c) { return c == ' ' || c == '/'; }) - tag.begin());
    m_kind = isEmpty ? Leaf : Begin;
    if (isEmpty)
        return true;
    const qsizetype next = Find("<", m_place);
    // A leaf is taken together with its closing tag, so it is reported once, has no End and never
    // enters the stack.
    if (m_all.sliced(next).startsWith("</")) {
        m_kind = Leaf;
        m_text = m_all.sliced(m_place, next - m_place);
        m_place = Find(">", next) + 1;
        // In <a>5</a> next is 4 and m_place 8, so one character from 6 on is compared, the a.
        if (m_all.sliced(next + 2, m_place - next - 3) != m_name)
            throw Malformed();
    } else {
        m_open.push_back(m_name);
    }
    return true;
}

QString ReportText::Text() const
{
    QString text = QString::fromUtf8(m_text);
    if (!text.contains(u'&'))
        return text;
    constexpr std::pair<const char *, char16_t> entities[] = {
        {"&lt;", u'<'}, {"&gt;", u'>'}, {"&quot;", u'"'}, {"&apos;", u'\''}, {"&amp;", u'&'}}; // the last one last
    // Every ampersand must begin one of the five entities: "1&lt;2" has one of each and passes,
    // while "&nbsp;" or a lone ampersand is refused.
    const qsizetype count = text.count(u'&');
    qsizetype known = 0;
    for (const auto &[entity, character] : entities)
        known += m_text.toByteArray().count(entity);
    if (known != count)
        throw Malformed();
    // With the ampersand last, "&amp;lt;" becomes "&lt;" and isn't decoded a second time.
    for (const auto &[entity, character] : entities)
        text.replace(QLatin1StringView(entity), QString(QChar(character)));
    return text;
}
