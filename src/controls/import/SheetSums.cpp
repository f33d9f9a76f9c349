#include "SheetSums.h"

#include "frame/Painting.h"
#include "frame/sheets/CellTexts.h"

std::optional<Money> SheetSums::Amount(int column, int row) const
{
    return CellTexts::Amount(m_table.Cells().AmountText(column, row));
}

bool SheetSums::HasLine(const std::function<bool(int row)> &fits) const
{
    for (int row = m_table.LastHeading() + 1; row < m_table.Cells().RowCount(); ++row) {
        PaintNowAndThen();
        if (m_table.NamesSomebody(row) && fits(row))
            return true;
    }
    return false;
}

bool SheetSums::IsSum(int column, const std::vector<int> &added, const std::vector<int> &taken) const
{
    bool hasAmount = false;
    return !HasLine([&](int row) {
        const std::optional<Money> sum = Amount(column, row);
        if (!sum) // a heading that comes once more
            return Amount(added.front(), row).has_value();
        Money left = *sum;
        for (const int part : added)
            left -= Amount(part, row).value_or(Money());
        for (const int part : taken) { // which some write as negative amounts
            const Money amount = Amount(part, row).value_or(Money());
            left += amount < Money() ? -amount : amount;
        }
        hasAmount = hasAmount || !sum->IsZero();
        constexpr int cent = Money::Scale / 100; // that rounding takes or gives
        return std::abs(left.Count()) > cent;
    }) && hasAmount;
}

bool SheetSums::HasAmounts(int column) const
{
    return HasLine([&](int row) { return !Amount(column, row).value_or(Money()).IsZero(); });
}

bool SheetSums::IsEverLess(int column, int than) const
{
    return HasLine(
        [&](int row) { return Amount(column, row).value_or(Money()) < Amount(than, row).value_or(Money()); });
}
