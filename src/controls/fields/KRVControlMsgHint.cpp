/*
 * Shows a message bubble with an arrow beside an anchor rectangle, without taking the focus. Both
 * Popup calls store text and anchor and run Place, which chooses the side, the position and the
 * arrow's offset; Outline and Body then derive the shape from m_above and m_arrow. With
 * PopupFollowing, an event filter places the bubble again when the anchor moves and hides it when
 * the anchor disappears.
 */
#include "KRVControlMsgHint.h"

#include "controls/style/Look.h"

#include <QEvent>
#include <QPainter>
#include <QScreen>

namespace {

constexpr int LeastWidth = 292;
constexpr int ArrowWidth = 11;
constexpr int ArrowHeight = 7;
constexpr int ArrowOffset = 16;
constexpr int HorizontalInset = 12;
constexpr int VerticalInset = 6;
constexpr int CornerRadius = 6;
constexpr int TextFlags = Qt::AlignLeft | Qt::AlignVCenter | Qt::TextWrapAnywhere;

} // namespace

TControlMsgHint::TControlMsgHint(QWidget *owner)
    : QWidget(owner, Qt::ToolTip | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint | Qt::WindowDoesNotAcceptFocus),
      BKColor(0xfe, 0xf0, 0xef), FontColor(Look::ErrorText)
{
    setAttribute(Qt::WA_TranslucentBackground, Look::CanBlend());
    setAttribute(Qt::WA_ShowWithoutActivating);
    setMouseTracking(true);
    resize(LeastWidth, 0);
}

void TControlMsgHint::Popup(const QRect &anchor, const QString &text, TArrowDirection direction, int shift, int gap)
{
    m_text = text;
    m_anchor = anchor;
    m_direction = direction;
    m_shift = shift;
    m_gap = gap;
    Place();
    show();
    raise();
}

void TControlMsgHint::PopupFollowing(const QString &text, QWidget *anchor, TArrowDirection direction, int shift,
                                     int gap)
{
    if (m_followed != anchor) {
        m_followed = anchor;
        // A widget gets no move event when only its parent moves, so every ancestor up to the
        // window is watched as well.
        for (QWidget *widget = anchor; widget; widget = widget->isWindow() ? nullptr : widget->parentWidget())
            widget->installEventFilter(this);
    }
    Popup(QRect(anchor->mapToGlobal(QPoint()), anchor->size()), text, direction, shift, gap);
}

QFont TControlMsgHint::HintFont() const
{
    return Look::Font(FoneSize);
}

void TControlMsgHint::Place()
{
    // screenAt gives null when the anchor's centre lies on no screen.
    const QScreen *screen = QGuiApplication::screenAt(m_anchor.center());
    const QRect area = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    // Starts from the current width, at first 292, so a wide anchor widens the hint and a narrower
    // one later doesn't shrink it.
    const int width = qMax(this->width(), m_anchor.width());
    // The height is practically unlimited, so the wrapped text alone decides how tall the hint
    // gets.
    const QRect room(0, 0, width - 2 * HorizontalInset, 100'000);
    const int height = QFontMetrics(HintFont()).boundingRect(room, TextFlags & ~Qt::AlignVCenter, m_text).height()
        + 2 * VerticalInset + ArrowHeight;

    // By default the hint goes below unless it would pass the screen's end. With the area's
    // bottom() at 1039, an anchor ending at 1010, a gap of 4 and a height of 40, 1055 exceeds 1040
    // and it goes above.
    m_above = m_direction == adBottom
        || (m_direction == adDefault && m_anchor.bottom() + 1 + m_gap + height > area.bottom() + 1);
    const int wanted = m_anchor.left() - m_shift;
    // The left limit is applied last, so it wins when the hint is wider than the screen.
    const int left = qMax(area.left(), qMin(wanted, area.right() + 1 - width));
    // Moves the arrow by as much as the hint was pushed aside, so it still points at the same
    // spot. If 1700 is wanted but 1628 is the furthest possible, the arrow goes from 16 to 88. The
    // bounds keep it off the rounded corners.
    m_arrow = qBound(CornerRadius, ArrowOffset + wanted - left, width - ArrowWidth - CornerRadius);
    setGeometry(left, m_above ? m_anchor.top() - height - m_gap : m_anchor.bottom() + 1 + m_gap, width, height);
    // Without blending the corners can't be transparent, so the window itself is cut to the
    // outline.
    if (!Look::CanBlend())
        setMask(Outline().toFillPolygon().toPolygon());
    update();
}

QRectF TControlMsgHint::Body() const
{
    // The half pixels centre the one-pixel border on whole pixels; the side of the arrow gives up
    // its height.
    return QRectF(rect()).adjusted(0.5, m_above ? 0.5 : ArrowHeight + 0.5, -0.5, m_above ? -ArrowHeight - 0.5 : -0.5);
}

QPainterPath TControlMsgHint::Outline() const
{
    const QRectF body = Body();
    const qreal base = m_above ? body.bottom() : body.top();
    QPainterPath arrow;
    arrow.addPolygon(QPolygonF({QPointF(m_arrow, base), QPointF(m_arrow + ArrowWidth / 2.0, m_above ? height() : 0),
                                QPointF(m_arrow + ArrowWidth, base)}));
    arrow.closeSubpath();
    QPainterPath outline;
    outline.addRoundedRect(body, CornerRadius, CornerRadius);
    // Merging both shapes keeps the border from running across the arrow's base.
    return outline.united(arrow);
}

void TControlMsgHint::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(BKColor.darker(108));
    painter.setBrush(BKColor);
    painter.drawPath(Outline());
    painter.setFont(HintFont());
    painter.setPen(FontColor);
    painter.drawText(Body().adjusted(HorizontalInset, 0, -HorizontalInset, 0).toRect(), TextFlags, m_text);
}

// The mouse is on its way to what lies below.
void TControlMsgHint::mouseMoveEvent(QMouseEvent *)
{
    hide();
}

bool TControlMsgHint::eventFilter(QObject *watched, QEvent *event)
{
    if (isVisible() && m_followed) {
        if (event->type() == QEvent::Hide) {
            hide();
        } else if (event->type() == QEvent::Move || event->type() == QEvent::Resize) {
            // The event may come from an ancestor, so the position is taken from the anchor
            // itself.
            m_anchor = QRect(m_followed->mapToGlobal(QPoint()), m_followed->size());
            Place();
        }
    }
    return QWidget::eventFilter(watched, event);
}
