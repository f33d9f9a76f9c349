#include "ProcedureFlow.h"

#include "controls/style/Look.h"

#include <QPainter>

namespace {

constexpr int Pad = 50; // bar before the first and after the last ring
constexpr int SpaceBetween = 100;
constexpr int Bar = 4;
constexpr int Ring = 18; // radius
constexpr int Top = 6;
constexpr QRgb Current = 0xffe85d00;
constexpr QRgb NextToCurrent = 0xffffe8cf;

} // namespace

TProcedureFlow::TProcedureFlow(int steps, const QStringList &captions, QWidget *parent)
    : QWidget(parent), m_steps(steps), m_captions(captions)
{
    setFixedHeight(Top + 2 * Ring + 36);
    setMinimumWidth((steps - 1) * SpaceBetween + 2 * steps * Ring + 2 * Pad);
}

void TProcedureFlow::LocateFlow(int step)
{
    m_step = std::clamp(step, 1, m_steps);
    setAccessibleName(QStringLiteral("第%1步，共%2步：%3").arg(m_step).arg(m_steps).arg(m_captions.value(m_step - 1)));
    update();
}

void TProcedureFlow::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const int middle = Top + Ring;
    int x = (width() - minimumWidth()) / 2;
    const auto bar = [&](int length, bool near) {
        painter.fillRect(x, middle - Bar / 2, length, Bar, QColor(near ? NextToCurrent : Look::Line));
        x += length;
    };
    bar(Pad, m_step == 1);
    for (int step = 1; step <= m_steps; ++step) {
        const QColor colour(step == m_step ? Current : Look::TextMuted);
        painter.setPen(QPen(step == m_step ? colour : QColor(Look::Border), 3));
        painter.drawEllipse(QPoint(x + Ring, middle), Ring - 2, Ring - 2);
        painter.setPen(colour);
        painter.setFont(Look::Font(18, step == m_step));
        painter.drawText(QRect(x, middle - Ring, 2 * Ring, 2 * Ring), Qt::AlignCenter, QString::number(step));
        painter.setFont(Look::Font(14, step == m_step));
        constexpr int wide = SpaceBetween + 2 * Ring;
        painter.drawText(QRect(x + Ring - wide / 2, middle + Ring + 8, wide, 22), Qt::AlignCenter,
                         m_captions.value(step - 1));
        x += 2 * Ring;
        if (step < m_steps)
            bar(SpaceBetween, step == m_step || step + 1 == m_step);
    }
    bar(Pad, m_step == m_steps);
}
