/*
 * Estimates row heights from the wrapped texts and font sizes of the cells. The constructor
 * prepares a line height for each style and a lookup of merged areas; Needed then takes the
 * highest cell of a row, its lines times that height. The object keeps pointers into the sheet's
 * merges, so these must not change while it is in use.
 */
#include "RowHeights.h"

#include <algorithm>
#include <cmath>

namespace Book {

static constexpr double LineSpacing = 1.45; // the fonts that replace a missing one need the most
static constexpr int Highest = 409 * 20;

static quint64 Key(int column, int row)
{
    return quint64(row) << 16 | quint64(column);
}

int RowHeights::OfLine(double points)
{
    return static_cast<int>(std::ceil(points * LineSpacing * 20));
}

RowHeights::RowHeights(const Workbook &book, const Sheet &sheet) : m_book(book), m_sheet(sheet)
{
    const double usual = book.styles.At(0).font.points;
    for (int i = 0; i < book.styles.Count(); ++i) {
        const Style &style = book.styles.At(static_cast<quint16>(i));
        const bool matters = style.wrap || style.font.points > usual;
        m_lineHeights.push_back(matters ? OfLine(style.font.points) : 0);
    }
    for (const Area &area : sheet.merges)
        m_merged.insert(Key(area.firstColumn, area.firstRow), &area);
}

int RowHeights::Needed(const Row &row, bool withMerged) const
{
    int height = 0;
    for (const Cell &cell : row.cells) {
        const int line = m_lineHeights[cell.style];
        if (!line || cell.kind == Kind::Blank)
            continue;
        const Area *const merged = m_merged.value(Key(cell.column, row.index));
        // An area over several rows is left out in either case, as its text doesn't have to fit
        // into this row alone.
        if (merged && (!withMerged || merged->firstRow != merged->lastRow))
            continue;
        height = std::max(
            height, line * Lines(cell, m_book.styles.At(cell.style), merged ? merged->lastColumn : int(cell.column)));
    }
    const int usual = m_sheet.defaultHeight ? m_sheet.defaultHeight : Default;
    // Small excesses count as usual: with 270, one line of 10 points (290) gives 0, but two (580)
    // exceed 324 and are kept.
    return height > usual * 1.2 ? std::min(height, Highest) : 0;
}

int RowHeights::Lines(const Cell &cell, const Style &style, int lastColumn) const
{
    const Value value = m_book.Result(cell);
    if (!style.wrap || value.kind != Kind::Text)
        return 1;
    double width = 0;
    for (int column = cell.column; column <= lastColumn; ++column) {
        const Columns *const columns = m_sheet.FindColumn(column);
        width += columns ? columns->width : m_sheet.defaultWidth;
    }
    // Column widths count characters of style 0's font, so a font twice as large halves the room.
    // At least 1 keeps columns without width from causing a division by zero.
    const double room = std::max(1.0, width * m_book.styles.At(0).font.points / style.font.points);
    int lines = 0;
    const QString text = m_book.Text(value.index);
    for (const QStringView part : QStringView(text).split('\n'))
        lines += std::max(1, static_cast<int>(std::ceil(TextWidth(part) / room)));
    return lines;
}

} // namespace Book
