#include "ProgressBar.h"

#include <cmath>

TSBProgressBar::TSBProgressBar(QWidget *parent) : QProgressBar(parent)
{
    setRange(0, 100);
    setValue(0);
    setFixedHeight(20);
    setAlignment(Qt::AlignCenter);
}

void TSBProgressBar::SetMax(int value)
{
    Range &range = m_ranges.back();
    range.max = value;
    range.position = qMin(range.position, range.max);
    Redraw();
}

void TSBProgressBar::SetMin(int value)
{
    Range &range = m_ranges.back();
    range.min = value;
    range.position = qMax(range.position, range.min);
    Redraw();
}

void TSBProgressBar::SetProgress(int value)
{
    Range &range = m_ranges.back();
    range.position = value > range.max ? range.max : qMax<double>(value, range.min);
    Redraw();
}

void TSBProgressBar::BeginSubRange(int fromPercent, int toPercent)
{
    const Range &outer = m_ranges.back();
    const double width = outer.high - outer.low;
    Range inner;
    inner.end = qMin(toPercent, 100);
    inner.low = std::trunc(outer.low + width * qMax(fromPercent, 0) / 100);
    inner.high = std::trunc(outer.low + width * inner.end / 100);
    m_ranges.push_back(inner);
    Redraw();
}

void TSBProgressBar::EndSubRange()
{
    if (m_ranges.size() > 1) {
        const double end = m_ranges.back().end;
        m_ranges.pop_back();
        Range &outer = m_ranges.back();
        outer.position = outer.min + (outer.max - outer.min) * end / 100;
    }
    Redraw();
}

int TSBProgressBar::Percent() const
{
    const Range &range = m_ranges.back();
    const double share = range.max == range.min ? 0 : (range.position - range.min) / (range.max - range.min);
    return static_cast<int>(std::lrint(range.low + (range.high - range.low) * share));
}

QString TSBProgressBar::text() const
{
    return PosTextPrefix + (Percentage ? QStringLiteral("%1%").arg(Percent()) : QString::number(Progress()))
        + PosTextSuffix;
}

void TSBProgressBar::Redraw()
{
    setValue(qBound(0, Percent(), 100));
    update(); // the text may change alone
}
