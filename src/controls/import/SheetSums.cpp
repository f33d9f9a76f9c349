#include "SheetSums.h"

#include "controls/forms/Handlers.h"
#include "frame/Painting.h"
#include "frame/sheets/CellTexts.h"

bool IsMoney(const IColumnInfo &column)
{
    constexpr int money = 2, number = 3; // as ColumnType tells
    return column.ColumnType() == money || (column.ColumnType() == number && column.Caption().endsWith(u'额'));
}

Money SheetSums::Amount(int column, int row) const
{
    const QString text = m_table.Cells().AmountText(column, row);
    return text.isEmpty() ? Money() : CellTexts::Amount(text).value_or(Money());
}

Money SheetSums::Amount(const TExcelColumnInfoRec &rule, int row) const
{
    Money sum = Amount(rule.ExcelIndex, row);
    for (const TExcelColumnPart &part : rule.Parts)
        sum += part.IsTaken ? -Amount(part.ExcelIndex, row) : Amount(part.ExcelIndex, row);
    return sum;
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

bool SheetSums::HasAmounts(int column) const
{
    return HasLine([&](int row) { return !Amount(column, row).IsZero(); });
}

QString SheetSums::Reckoning(const TExcelColumnInfoRec &rule) const
{
    const auto partsIn = [&](int row) {
        return std::ranges::count_if(
            rule.Parts, [&](const TExcelColumnPart &part) { return !Amount(part.ExcelIndex, row).IsZero(); });
    };
    int best = m_table.DataRow();
    (void)HasLine([&](int row) {
        best = partsIn(row) > partsIn(best) ? row : best;
        return partsIn(best) == std::ssize(rule.Parts);
    });
    QString text = FormatMoney(Amount(rule.ExcelIndex, best));
    std::vector<TExcelColumnPart> parts = rule.Parts;
    std::ranges::stable_sort(parts, {}, &TExcelColumnPart::IsTaken);
    for (const TExcelColumnPart &part : parts) {
        const Money amount = Amount(part.ExcelIndex, best), more = part.IsTaken ? -amount : amount;
        text += more < Money() ? u'－' + FormatMoney(-more) : u'＋' + FormatMoney(more);
    }
    return text + u'＝' + FormatMoney(Amount(rule, best));
}
