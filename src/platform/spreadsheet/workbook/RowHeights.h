#pragma once

#include "Workbook.h"

#include <QHash>

namespace Book {

// How high rows have to be for their texts. Many programs trust the height that the file states, also for rows
// that fit themselves, and would cut off all but the first line.
class RowHeights {
public:
    RowHeights(const Workbook &book, const Sheet &sheet);
    int Of(const Row &row) const { return Needed(row, false); } // in twentieths of a point; 0 = as all others
    // Office programs leave merged cells out when they fit a row: who counts them in has to set the height.
    int WithMerged(const Row &row) const { return Needed(row, true); }
    static constexpr int Default = 270;
    static int OfLine(double points); // of the font

private:
    int Needed(const Row &row, bool withMerged) const;
    int Lines(const Cell &cell, const Style &style, int lastColumn) const;

    const Workbook &m_book;
    const Sheet &m_sheet;
    std::vector<int> m_lineHeights; // by style; 0 = the cell can't need more than the default
    QHash<quint64, const Area *> m_merged; // by their first cell
};

} // namespace Book
