/*
 * Keeps the cells of a sheet in sorted vectors that hold only what was touched. Seek finds a key's
 * place in rows and cells alike; the Find methods give null for what is missing, while the Take
 * methods insert it at that place and so keep the order that the searches need. An insertion can
 * move the other elements, so references and pointers got earlier must not be used after a later
 * Take.
 */
#include "Sheet.h"

#include <algorithm>
#include <cmath>

namespace Book {

Value NumberValue(double number, Kind kind)
{
    Value value;
    // The code replaces the number whatever kind was asked for: infinity becomes an Error with 36.
    value.number = std::isfinite(number) ? number : double(errNumber);
    value.kind = std::isfinite(number) ? kind : Kind::Error;
    return value;
}

// The place of a key in a sorted list that mostly has no gaps: its own number is tried first.
template <class Items, class Key>
static auto Seek(Items &items, int key, Key keyOf)
{
    // With rows 0, 1, 2 and 5, key 2 is found at its own position, 5 by the binary search, and 4
    // gives the place of row 5, before which it would be inserted. A result can thus be another
    // key or the end, and callers have to compare.
    const auto count = static_cast<int>(items.size());
    if (key >= 0 && key < count && keyOf(items[static_cast<size_t>(key)]) == key)
        return items.begin() + key;
    // Spares the search when a sheet is filled in order and each key goes behind the last.
    if (!count || keyOf(items.back()) < key)
        return items.end();
    return std::lower_bound(items.begin(), items.end(), key,
                            [&](const auto &item, int wanted) { return keyOf(item) < wanted; });
}

static constexpr auto IndexOf = [](const Row &row) { return row.index; };
static constexpr auto ColumnOf = [](const Cell &cell) { return int(cell.column); };

const Row *Sheet::FindRow(int row) const
{
    const auto place = Seek(rows, row, IndexOf);
    return place != rows.end() && place->index == row ? &*place : nullptr;
}

Row &Sheet::TakeRow(int row)
{
    auto place = Seek(rows, row, IndexOf);
    if (place == rows.end() || place->index != row) {
        place = rows.emplace(place);
        place->index = row;
    }
    return *place;
}

const Cell *Sheet::Find(int column, int row) const
{
    const Row *found = FindRow(row);
    if (!found)
        return nullptr;
    const auto place = Seek(found->cells, column, ColumnOf);
    return place != found->cells.end() && place->column == column ? &*place : nullptr;
}

Cell &Sheet::TakeCell(Row &row, int column)
{
    auto place = Seek(row.cells, column, ColumnOf);
    if (place == row.cells.end() || place->column != column) {
        place = row.cells.emplace(place);
        place->column = static_cast<quint16>(column);
    }
    return *place;
}

Cell &Sheet::Take(int column, int row)
{
    Row &owner = TakeRow(row);
    const size_t before = owner.cells.size();
    Cell &cell = TakeCell(owner, column);
    // Only a cell just made takes over a format; one that was there keeps its own, even style 0.
    // The row's style goes before the column's, and 0 in the row counts as none.
    if (owner.cells.size() != before) {
        const Columns *format = FindColumn(column);
        cell.style = owner.style ? owner.style : format ? format->style : quint16(0);
    }
    return cell;
}

const Columns *Sheet::FindColumn(int column) const
{
    for (const Columns &span : columns) {
        if (span.first <= column && column <= span.last)
            return &span;
    }
    return nullptr;
}

Columns &Sheet::TakeColumn(int column)
{
    // Spans are sorted and don't overlap, so the first that ends at or after the column either
    // contains it or marks the gap where a new one belongs.
    auto place = std::find_if(columns.begin(), columns.end(), [&](const Columns &span) { return span.last >= column; });
    if (place == columns.end() || place->first > column) {
        place = columns.emplace(place);
        place->first = place->last = column;
        place->width = defaultWidth;
        return *place;
    }
    // Splits the span so that changes touch this column alone, with width and style copied to all
    // pieces. For column 5 in a span from 2 to 8, this step leaves 2 to 4 and 5 to 8, the next one
    // 5 and 6 to 8.
    if (place->first < column) {
        place = columns.insert(place, *place);
        place->last = column - 1;
        (++place)->first = column;
    }
    if (place->last > column) {
        place = columns.insert(place, *place);
        place->last = column;
        (place + 1)->first = column + 1;
    }
    return *place;
}

static bool Holds(const Cell &cell)
{
    return cell.kind != Kind::Blank;
}

int Sheet::RowCount() const
{
    // Searches from the end, as trailing rows may have only blank cells with a format, which don't
    // count. The index is zero-based, hence the 1 added; a sheet without contents gives 0.
    const auto last =
        std::find_if(rows.rbegin(), rows.rend(), [](const Row &row) { return std::ranges::any_of(row.cells, Holds); });
    return last == rows.rend() ? 0 : last->index + 1;
}

int Sheet::ColumnCount() const
{
    int count = 0;
    for (const Row &row : rows) {
        const auto last = std::find_if(row.cells.rbegin(), row.cells.rend(), Holds);
        if (last != row.cells.rend())
            count = std::max(count, last->column + 1);
    }
    return count;
}

} // namespace Book
