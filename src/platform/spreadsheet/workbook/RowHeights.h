#pragma once

#include "Workbook.h"

#include <QSet>

namespace Book {

// How high rows have to be for their texts. Many programs trust the height that the file states, also for rows
// that fit themselves, and would cut off all but the first line.
class RowHeights {
public:
    RowHeights(const Workbook &book, const Sheet &sheet);
    int Of(const Row &row) const; // in twentieths of a point; 0 = as all others
    static constexpr int Default = 270;

private:
    int Lines(const Cell &cell, const Style &style) const;

    const Workbook &m_book;
    const Sheet &m_sheet;
    std::vector<int> m_lineHeights; // by style; 0 = the cell can't need more than the default
    QSet<quint64> m_merged;
};

} // namespace Book
