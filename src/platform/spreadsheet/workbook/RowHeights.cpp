#include "RowHeights.h"

#include <algorithm>
#include <cmath>

namespace Book {

static constexpr double LineSpacing = 1.3;
static constexpr int Highest = 409 * 20;

static quint64 Key(int column, int row)
{
    return quint64(row) << 16 | quint64(column);
}

RowHeights::RowHeights(const Workbook &book, const Sheet &sheet) : m_book(book), m_sheet(sheet)
{
    const double usual = book.styles.At(0).font.points;
    for (int i = 0; i < book.styles.Count(); ++i) {
        const Style &style = book.styles.At(static_cast<quint16>(i));
        const bool matters = style.wrap || style.font.points > usual;
        m_lineHeights.push_back(matters ? static_cast<int>(std::ceil(style.font.points * LineSpacing * 20)) : 0);
    }
    // Merged cells have no say in the height, as office programs have it.
    for (const Area &area : sheet.merges)
        m_merged.insert(Key(area.firstColumn, area.firstRow));
}

int RowHeights::Of(const Row &row) const
{
    int height = 0;
    for (const Cell &cell : row.cells) {
        const int line = m_lineHeights[cell.style];
        if (!line || cell.kind == Kind::Blank || m_merged.contains(Key(cell.column, row.index)))
            continue;
        height = std::max(height, line * Lines(cell, m_book.styles.At(cell.style)));
    }
    const int usual = m_sheet.defaultHeight ? m_sheet.defaultHeight : Default;
    return height > usual * 1.2 ? std::min(height, Highest) : 0;
}

int RowHeights::Lines(const Cell &cell, const Style &style) const
{
    const Value value = m_book.Result(cell);
    if (!style.wrap || value.kind != Kind::Text)
        return 1;
    const Columns *columns = m_sheet.FindColumn(cell.column);
    const double scale = m_book.styles.At(0).font.points / style.font.points;
    const double room = std::max(1.0, (columns ? columns->width : m_sheet.defaultWidth) * scale);
    int lines = 0;
    const QString text = m_book.Text(value.index);
    for (const QStringView part : QStringView(text).split('\n'))
        lines += std::max(1, static_cast<int>(std::ceil(TextWidth(part) / room)));
    return lines;
}

} // namespace Book
