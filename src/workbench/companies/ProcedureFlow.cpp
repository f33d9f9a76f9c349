/*
 * Draws the steps of a wizard as numbered rings in a row, joined by bars, with captions below.
 * LocateFlow sets the current step and asks for a repaint; paintEvent then draws from left to
 * right, moving one x position along as it goes. The constants serve both the minimum size and the
 * painting, so the two have to change together.
 */
#include "ProcedureFlow.h"

#include "controls/style/Look.h"

#include <QPainter>

namespace {

constexpr int Pad = 50; // bar before the first and after the last ring
constexpr int SpaceBetween = 100;
constexpr int Bar = 6;
constexpr int Outer = 30; // radius of a ring
constexpr int Inner = 25;
constexpr int Above = 4;
constexpr int CaptionHeight = 24;
constexpr QRgb Current = Look::WarningText;
constexpr QRgb NextToCurrent = 0xffffe8cf;
constexpr QRgb OtherBar = 0xffcfcfcf;
constexpr QRgb OtherRing = 0xffe1e1e1;

} // namespace

TProcedureFlow::TProcedureFlow(int steps, const QStringList &captions, QWidget *parent)
    : QWidget(parent), m_steps(steps), m_captions(captions)
{
    setFixedHeight(Above + 2 * Outer + Look::Gap + CaptionHeight);
    // Four steps need 3 * 100 for the bars between, 8 * 30 for the rings and 2 * 50 at the ends,
    // 640 in all.
    setMinimumWidth((steps - 1) * SpaceBetween + 2 * steps * Outer + 2 * Pad);
}

void TProcedureFlow::LocateFlow(int step)
{
    // Clamping needs at least one step, as the upper bound must not lie below 1.
    m_step = std::clamp(step, 1, m_steps);
    setAccessibleName(QStringLiteral("第%1步，共%2步：%3").arg(m_step).arg(m_steps).arg(m_captions.value(m_step - 1)));
    update();
}

void TProcedureFlow::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const int middle = Above + Outer;
    // Spare width is split evenly, which keeps the row centred.
    int x = (width() - minimumWidth()) / 2;
    const auto bar = [&](int length, bool near) {
        painter.fillRect(x, middle - Bar / 2, length, Bar, QColor(near ? NextToCurrent : OtherBar));
        x += length;
    };
    bar(Pad, m_step == 1);
    for (int step = 1; step <= m_steps; ++step) {
        const bool current = step == m_step;
        // The pen straddles its path: at radius 27.5 and 5 wide it fills exactly the band from 25
        // to 30.
        constexpr qreal radius = (Outer + Inner) / 2.0;
        painter.setPen(QPen(QColor(current ? Current : OtherRing), Outer - Inner));
        painter.drawEllipse(QPointF(x + Outer, middle), radius, radius);
        painter.setPen(QColor(current ? Current : Look::TextMuted));
        painter.setFont(Look::Font(32));
        painter.drawText(QRect(x, middle - Outer, 2 * Outer, 2 * Outer), Qt::AlignCenter, QString::number(step));
        painter.setPen(QColor(current ? Look::Text : Look::TextMuted));
        painter.setFont(Look::Font(16, current));
        // As wide as the distance from ring to ring, 160, so neighbouring captions meet without
        // overlapping. At the minimum width the first one starts at 50 + 30 - 80 = 0, which is why
        // Pad can't shrink alone.
        constexpr int wide = SpaceBetween + 2 * Outer;
        painter.drawText(QRect(x + Outer - wide / 2, middle + Outer + Look::Gap, wide, CaptionHeight), Qt::AlignCenter,
                         m_captions.value(step - 1));
        x += 2 * Outer;
        // A bar is tinted when either of its ends is the current step: at step 2 those are the
        // bars from 1 to 2 and from 2 to 3.
        if (step < m_steps)
            bar(SpaceBetween, current || step + 1 == m_step);
    }
    bar(Pad, m_step == m_steps);
}
