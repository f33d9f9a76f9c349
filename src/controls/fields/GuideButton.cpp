#include "GuideButton.h"

#include "controls/style/Look.h"

#include <QPainter>

namespace {

struct State {
    QRgb face, border, text, textEx;
};

// Up and down.
constexpr State Styles[][2] = {
    {{0xffeaf4ff, 0xffd6e9fc, 0xff2f6fd0, 0xffc25410}, {Look::Accent, Look::Accent, Look::Surface, Look::Surface}},
    {{Look::SurfaceSoft, Look::Line, 0xff606471, 0xff606471},
     {Look::Accent, Look::Accent, Look::Surface, Look::Surface}},
    {{Look::SurfaceSoft, Look::Line, 0xff606471, 0xff606471}, {Look::SurfaceSoft, Look::Line, 0xff606471, 0xff606471}},
};

} // namespace

TGuideButton::TGuideButton(QWidget *parent) : QAbstractButton(parent)
{
    setCursor(Qt::PointingHandCursor);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    setAttribute(Qt::WA_Hover);
}

void TGuideButton::SetTextEx(const QString &text)
{
    m_textEx = text;
    setToolTip(text);
    updateGeometry();
    update();
}

void TGuideButton::SetDown(bool down)
{
    m_down = down;
    update();
}

void TGuideButton::SetGuideStyleIndex(int index)
{
    if (index < 0 || index >= int(std::size(Styles)))
        return;
    m_style = index;
    update();
}

QFont TGuideButton::TextFont() const
{
    return Look::Font(16);
}

QFont TGuideButton::TextExFont() const
{
    return Look::Font(13);
}

QSize TGuideButton::sizeHint() const
{
    const int texts =
        QFontMetrics(TextFont()).horizontalAdvance(text()) + QFontMetrics(TextExFont()).horizontalAdvance(m_textEx);
    return {qMax(120, texts + 2 * Look::Gap), 36};
}

QSize TGuideButton::minimumSizeHint() const
{
    return {QFontMetrics(TextFont()).horizontalAdvance(text()) + 2 * Look::Gap, sizeHint().height()};
}

void TGuideButton::paintEvent(QPaintEvent *)
{
    State state = Styles[m_style][m_down];
    if (!isEnabled())
        state = {Look::SurfaceSoft, Look::Line, Look::TextDisabled, Look::TextDisabled};
    else if (underMouse() && !m_down)
        state.face = Look::AccentSoft;

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const bool byKeyboard = hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange);
    painter.setPen(byKeyboard ? QPen(QColor(Look::AccentPressed), 2) : QPen(QColor(state.border)));
    painter.setBrush(QColor(state.face));
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), Look::Radius, Look::Radius);
    if (byKeyboard && m_down) {
        painter.setPen(QColor(Look::Surface));
        painter.drawRoundedRect(QRectF(rect()).adjusted(2.5, 2.5, -2.5, -2.5), Look::Radius, Look::Radius);
    }

    const int width = QFontMetrics(TextFont()).horizontalAdvance(text());
    const QFontMetrics metrics(TextExFont());
    const QString textEx = metrics.elidedText(m_textEx, Qt::ElideRight, this->width() - width - Look::Gap);
    const int widthEx = metrics.horizontalAdvance(textEx);
    QRect place = rect();
    place.setLeft((this->width() - width - widthEx) / 2);
    painter.setFont(TextFont());
    painter.setPen(QColor(state.text));
    painter.drawText(place, Qt::AlignVCenter, text());
    place.translate(width, 0);
    painter.setFont(TextExFont());
    painter.setPen(QColor(state.textEx));
    painter.drawText(place, Qt::AlignVCenter, textEx);
}
