#include "Banner.h"

#include "controls/style/Look.h"

#include <QPainter>

void DrawBanner(QPainter &painter, const QRect &rect)
{
    QLinearGradient shade(rect.topLeft(), rect.bottomRight());
    shade.setColorAt(0, QColor(Look::Accent));
    shade.setColorAt(1, QColor(0xff1f4f9e));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillRect(rect, shade);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(255, 255, 255, 14));
    for (const qreal size : {0.75, 0.45})
        painter.drawEllipse(QPointF(rect.bottomRight()), rect.width() * size, rect.width() * size);
}
