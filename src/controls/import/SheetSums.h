#pragma once

#include "frame/sheets/SheetTable.h"
#include "interfaces/frame/Money.h"

#include <optional>

// What the amounts in a sheet tell about its columns: which one is the sum of which others, in every line that names
// somebody. Most columns are told apart by their first lines, so this takes no time in long lists.
class SheetSums {
public:
    explicit SheetSums(const SheetTable &table) : m_table(table) { }

    // Nothing stands in a column that isn't there.
    bool IsSum(int column, const std::vector<int> &added, const std::vector<int> &taken = {}) const;
    bool IsSame(int column, int other) const { return IsSum(column, {other}); }
    bool HasAmounts(int column) const; // other than 0
    bool IsEverLess(int column, int than) const;
    std::optional<Money> Amount(int column, int row) const;
    bool HasLine(const std::function<bool(int row)> &fits) const; // that names somebody

private:
    const SheetTable &m_table;
};
