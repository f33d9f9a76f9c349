/*
 * Shows a caption as plain text or, with IsHtml, as markup that RichText translates for Qt. The
 * caption is kept as it was given, so that either form can be made from it again. For a link, the
 * mouse handlers swap LinkFont in and the former font back. A release of the left button inside
 * the label emits Clicked, link or not.
 */
#include "KRVLabel.h"

#include "controls/style/Look.h"

#include <QMouseEvent>
#include <QPainter>
#include <QRegularExpression>

namespace {

constexpr int MarkWidth = 9; // with the space behind it

// "#d93025", "$002530d9" with blue first, a name such as "clRed", or the number of a colour.
QColor ReadColor(const QString &text)
{
    if (text.size() > 1 && text.startsWith(QLatin1String("cl"), Qt::CaseInsensitive))
        return QColor(text.sliced(2));
    if (text.size() == 7 && text.startsWith(u'#'))
        return QColor(text);
    const bool hexadecimal = text.size() == 9 && text.startsWith(u'$');
    // The lowest byte is red: $002530d9 gives d9, 30 and 25, that is #d93025, and 255 is pure red.
    // Text that is no number counts as 0, black.
    const uint number = hexadecimal ? text.sliced(1).toUInt(nullptr, 16) : text.toUInt();
    return QColor(number & 0xff, number >> 8 & 0xff, number >> 16 & 0xff);
}

QString StyleOf(const QString &tag, const QString &value)
{
    if (tag == QLatin1String("ff"))
        return QStringLiteral("font-family:'%1'").arg(QString(value).remove(u'\''));
    if (tag == QLatin1String("fs"))
        return value.toInt() > 0 ? QStringLiteral("font-size:%1pt").arg(value.toInt()) : QString();
    const QColor colour = ReadColor(value);
    const QLatin1String property(tag == QLatin1String("fc") ? "color" : "background-color");
    return colour.isValid() ? property + u':' + colour.name() : QString();
}

// What the label's own tags are for Qt; all others mean nothing.
QString RichTag(const QString &tag)
{
    static const QRegularExpression simple(QStringLiteral("^(/?[biu]|br)$"));
    static const QRegularExpression styled(QStringLiteral("^(fs|ff|fc|color)=(.+)$"));
    static const QRegularExpression closing(QStringLiteral("^/(fs|ff|fc|color)$"));
    if (simple.match(tag).hasMatch())
        return u'<' + tag + u'>';
    // A value that StyleOf cannot use still opens a span, so that the closing tag finds its pair.
    // Escaping keeps a quote in the value from ending the attribute.
    if (const auto found = styled.match(tag); found.hasMatch())
        return QStringLiteral("<span style=\"%1\">").arg(StyleOf(found.captured(1), found.captured(2)).toHtmlEscaped());
    return closing.match(tag).hasMatch() ? QStringLiteral("</span>") : QString();
}

QString RichText(QString text)
{
    static const QRegularExpression control(QStringLiteral("[\\x00-\\x1f]"));
    // A '<' without its '>' takes the rest of the caption with it: "a < b" shows "a ".
    static const QRegularExpression tag(QStringLiteral("<([^>]*)(>|$)"));
    text.remove(control);
    QString rich = QStringLiteral("<span style=\"white-space:pre\">");
    qsizetype from = 0;
    for (auto found = tag.globalMatch(text); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        // Text between the tags is escaped, so that & shows as it is.
        rich += text.mid(from, match.capturedStart() - from).toHtmlEscaped() + RichTag(match.captured(1).toLower());
        from = match.capturedEnd();
    }
    return rich + text.sliced(from).toHtmlEscaped() + QStringLiteral("</span>");
}

} // namespace

TKRVLabel::TKRVLabel(const QString &caption, QWidget *parent) : QLabel(parent), LinkFont(font())
{
    // LinkFont is a copy made at construction; a font given to the label later does not reach it.
    LinkFont.setUnderline(true);
    SetCaption(caption);
}

void TKRVLabel::SetCaption(const QString &caption)
{
    m_caption = caption;
    setTextFormat(m_isHtml ? Qt::RichText : Qt::PlainText);
    setText(m_isHtml ? RichText(caption) : caption);
}

void TKRVLabel::SetIsHtml(bool html)
{
    m_isHtml = html;
    SetCaption(m_caption);
}

void TKRVLabel::SetMarked(bool marked)
{
    m_marked = marked;
    // The alignment is read at this moment, so it should be set before the mark.
    setContentsMargins(marked && alignment() & Qt::AlignLeft ? MarkWidth : 0, 0, 0, 0);
}

void TKRVLabel::SetIsLink(bool link)
{
    m_isLink = link;
    setForegroundRole(link ? QPalette::Link : QPalette::NoRole);
    setCursor(link ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void TKRVLabel::paintEvent(QPaintEvent *event)
{
    QLabel::paintEvent(event);
    if (!m_marked || !(alignment() & Qt::AlignLeft))
        return;
    QPainter painter(this);
    painter.setPen(QColor(Look::ErrorText));
    // rect() includes the margin, so the star stands in the space that SetMarked keeps free.
    painter.drawText(rect().translated(0, 2), static_cast<int>(alignment()), QStringLiteral("*"));
}

void TKRVLabel::enterEvent(QEnterEvent *event)
{
    // Saved for any label, so that one made a link while under the mouse has a font to return to.
    m_font = font();
    if (m_isLink)
        setFont(LinkFont);
    QLabel::enterEvent(event);
}

void TKRVLabel::leaveEvent(QEvent *event)
{
    if (m_isLink)
        setFont(m_font);
    QLabel::leaveEvent(event);
}

void TKRVLabel::mouseReleaseEvent(QMouseEvent *event)
{
    QLabel::mouseReleaseEvent(event);
    if (event->button() == Qt::LeftButton && rect().contains(event->position().toPoint()))
        emit Clicked();
}
