/*
 * Works out the totals below the columns and paints them. Summarize makes one text per column: it
 * asks OnSummary first, then counts or reads the rows through Summary, and lets the column's
 * footer format the result. Painting only draws these stored texts, so Summarize has to run again
 * whenever rows or columns change. The positions come from the tree's header, which keeps each
 * total under its column.
 */
#include "GridParts.h"

#include "controls/style/Look.h"
#include "frame/Log.h"

#include <QPainter>
#include <QScrollBar>

#include <cmath>

namespace {

constexpr int TextMargin = 10;

// Adds many amounts without losing cents to the rounding of each step.
class ExactSum {
public:
    void Add(double value)
    {
        const double total = m_total + value;
        // Collects what the addition rounded off, taken from the larger of the two numbers. Adding
        // 1e16, 1 and -1e16 leaves m_total at 0, but the 1 is kept in m_lost and Total gives 1.
        m_lost += std::abs(m_total) >= std::abs(value) ? (m_total - total) + value : (value - total) + m_total;
        m_total = total;
    }
    double Total() const { return m_total + m_lost; }

private:
    double m_total = 0;
    double m_lost = 0;
};

} // namespace

void TVSTFooter::SetColour(const QColor &colour)
{
    m_colour = colour;
    update();
}

QString TVSTFooter::Text(int column) const
{
    // A column without a text yet gives an empty string.
    return m_texts.value(column);
}

TVSTFooter::RowList TVSTFooter::Rows() const
{
    RowList rows;
    // The references hold the objects while they are read. An entry may be null; Summary skips it.
    const int count = RowCount();
    for (int row = 0; row < count; ++row)
        rows.emplace_back(m.allRows ? m.allRows->At<TBusinessObject>(row) : m.model.At(row)->object.Get());
    return rows;
}

PropertyValue TVSTFooter::Summary(const TVSTColumn &column, int index, const RowList &rows) const
{
    TVSTColumnReader reader = m.model.Reader(index);
    const bool adds = column.Footer.SummaryType == smSum || column.Footer.SummaryType == smAverage;
    ExactSum sum;
    PropertyValue best;
    QString failure;
    for (const Ref<TBusinessObject> &object : rows) {
        if (!object)
            continue;
        try {
            if (adds) {
                sum.Add(reader.Number(*object));
            } else if (PropertyValue value = reader.Comparable(*object); value.index() != 0) {
                // The first value found is taken as it is, since an empty best has nothing to
                // compare with. Of equal values the earlier one stays.
                const bool better = column.Footer.SummaryType == smMinimum ? value < best : best < value;
                if (best.index() == 0 || better)
                    best = std::move(value);
            }
        } catch (const std::exception &exception) {
            // A row that can't be read is left out and the others still count; the last failure is
            // the one that gets logged.
            failure = QString::fromUtf8(exception.what());
        }
    }
    if (!failure.isEmpty()) // one line, however many rows there are
        LogMessage(QStringLiteral("[TVSTDataSummary.DoSum]字段[%1]%2").arg(column.PropName, failure));
    // Dividing by at least 1 makes the average of an empty list 0 instead of an invalid number.
    if (adds)
        return column.Footer.SummaryType == smSum ? sum.Total()
                                                  : sum.Total() / double(std::max<size_t>(1, rows.size()));
    return best.index() == 0 ? PropertyValue(0.0) : best;
}

void TVSTFooter::Summarize()
{
    // A hidden footer does no work and keeps its old texts, so it must be summarized again once it
    // is shown.
    if (isHidden())
        return;
    m_texts.clear();
    RowList rows; // looked up once, and only for columns that need them
    for (int index = 0; index < m.grid.Columns.Count(); ++index) {
        const TVSTColumn &column = *m.grid.Columns.GetItem(index);
        if (column.Footer.SummaryType == smNone) {
            // Text finds its entry by column number, so a column without a summary needs an entry
            // as well.
            m_texts.append(QStringLiteral("--"));
            continue;
        }
        PropertyValue value;
        const bool isTold = m.grid.OnSummary && m.grid.OnSummary(column, value);
        // Counting needs no look at the rows themselves, which spares lists that only show a count
        // the reading of all objects.
        if (!isTold && column.Footer.SummaryType == smCount) {
            value = qint64(RowCount());
        } else if (!isTold) {
            if (rows.empty())
                rows = Rows();
            value = Summary(column, index, rows);
        }
        m_texts.append(column.Footer.FormatValue(value));
    }
    update();
}

void TVSTFooter::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), m_colour);
    painter.setFont(m.font);
    const TVSTHeader *header = m.tree->Header();
    const int fixed = header->FixedWidth();
    const auto draw = [&](int from, int to) {
        for (int column = from; column < to; ++column) {
            if (header->isSectionHidden(column))
                continue;
            const QRect cell(header->Left(column), 0, header->sectionSize(column), height());
            // A column 120 wide leaves 99 for its text: 10 free at the left, and 11 at the right,
            // where the last pixel belongs to the vertical line.
            const QRect area = cell.adjusted(TextMargin, 0, -TextMargin - 1, 0);
            const Qt::Alignment alignment = m.grid.Columns.GetItem(column)->Footer.Alignment;
            painter.setPen(QColor(Look::Text));
            m.grid.Widen(column, DrawText(painter, area, alignment, Text(column)));
            if (m.gridLines && cell.right() < width() - 1)
                FillLine(painter, {cell.right(), 0, 1, height()}, m.lineColour);
        }
    };
    // Header and column list may differ in length; the smaller count keeps GetItem from returning
    // null in draw.
    const int columns = qMin(header->count(), m.grid.Columns.Count());
    // The scrolling columns are clipped at the edge of the fixed ones, or they would be painted
    // into them when scrolled to the left. The fixed columns follow without a clip.
    painter.setClipRect(fixed, 0, width(), height());
    draw(m.fixedColumns, columns);
    painter.setClipping(false);
    draw(0, qMin(m.fixedColumns, columns));
    FillLine(painter, {0, 0, width(), 1}, m.lineColour);
    if (m.tree->horizontalScrollBar()->maximum() > 0)
        FillLine(painter, {0, height() - 1, width(), 1}, m.lineColour);
}

// The footer has no rows to scroll, so the wheel moves the columns sideways here.
void TVSTFooter::wheelEvent(QWheelEvent *event)
{
    QCoreApplication::sendEvent(m.tree->horizontalScrollBar(), event);
}
