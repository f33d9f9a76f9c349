#include "KRVTabControl.h"

#include "controls/style/Look.h"

#include <QPainter>

TKRVTabControl::TKRVTabControl(const QString &caption, QWidget *parent) : QAbstractButton(parent)
{
    setText(caption);
    setCursor(Qt::PointingHandCursor);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    setAttribute(Qt::WA_Hover);
}

void TKRVTabControl::SetActive(bool active)
{
    m_active = active;
    if (active && Group > 0 && parentWidget()) {
        for (auto *other : parentWidget()->findChildren<TKRVTabControl *>(Qt::FindDirectChildrenOnly)) {
            if (other != this && other->Group == Group && other->m_active)
                other->SetActive(false);
        }
    }
    update();
}

void TKRVTabControl::SetLineOffsetHorz(int pixels)
{
    m_lineOffset = pixels;
    updateGeometry();
    update();
}

QSize TKRVTabControl::sizeHint() const
{
    return {qMax(70, fontMetrics().horizontalAdvance(text()) + 2 * m_lineOffset + Look::Gap), Look::ControlHeight};
}

void TKRVTabControl::paintEvent(QPaintEvent *)
{
    const int textWidth = fontMetrics().horizontalAdvance(text());
    QRect line(0, height() - 3, textWidth + 2 * m_lineOffset, 2);
    line.moveLeft((width() - line.width()) / 2);

    QPainter painter(this);
    if (hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange)) {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(QColor(Look::Accent), 2));
        painter.setBrush(QColor(Look::AccentSoft));
        painter.drawRoundedRect(QRectF(line).adjusted(1, 4 - height(), -1, -3), Look::Radius, Look::Radius);
    }
    const QRgb text = !isEnabled() ? Look::TextDisabled : m_active || underMouse() ? Look::Accent : Look::Text;
    painter.setPen(QColor(text));
    painter.drawText(rect().adjusted(0, 0, 0, -3), Qt::AlignCenter, this->text());
    painter.fillRect(line, QColor(m_active && isEnabled() ? Look::Accent : Look::Line));
}
