#include "KRVPanelBorderEx.h"

#include "controls/style/Look.h"

#include <QEvent>
#include <QPainter>

namespace {

constexpr int NotchHeight = 10;
constexpr int NotchWidth = 26;

} // namespace

TKRVPanelBorderEx::TKRVPanelBorderEx(QWidget *parent) : QScrollArea(parent)
{
    setFrameShape(QFrame::NoFrame);
    setWidgetResizable(true);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    SetSharpCornersSides(scsRight);
}

void TKRVPanelBorderEx::SetSharpCornersSides(TSharpCornersSides side)
{
    m_side = side;
    setViewportMargins(0, side == scsNone ? 0 : NotchHeight + 1, 0, 0);
    update();
}

void TKRVPanelBorderEx::SetSharpCornersOffset(int pixels)
{
    m_offset = pixels;
    update();
}

bool TKRVPanelBorderEx::event(QEvent *event)
{
    const bool handled = QScrollArea::event(event);
    if (event->type() == QEvent::Paint && m_side != scsNone)
        PaintEdge();
    return handled;
}

void TKRVPanelBorderEx::PaintEdge()
{
    const qreal tip = m_side == scsLeft ? m_offset : width() - m_offset;
    const qreal edge = NotchHeight + 0.5;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor(Look::Line));
    painter.drawPolyline(QPolygonF({QPointF(0, edge), QPointF(tip - NotchWidth / 2.0, edge), QPointF(tip, 0.5),
                                    QPointF(tip + NotchWidth / 2.0, edge), QPointF(width(), edge)}));
}
