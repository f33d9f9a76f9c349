#include "DeductionsLeftOut.h"

#include "HeadingWords.h"
#include "InsuranceHeading.h"
#include "SheetSums.h"

std::vector<int> DeductionsLeftOut(const SheetTable &table, const PayBalance &balance,
                                   const TExcelColumnInfoRecs &rules)
{
    const auto isPension = [](const TExcelColumnInfoRec &rule) {
        return rule.PropName == QLatin1String("BQZXKC.JBYLAOBXF");
    };
    if (std::ranges::none_of(rules, isPension)) // nothing is deducted from this kind of income
        return {};
    const SheetSums sums(table);
    std::vector<int> left, whole;
    bool hasTaken = false;
    for (int column = 0; column < std::ssize(table.Columns()); ++column) {
        const SheetTable::Column &heading = table.Columns()[static_cast<size_t>(column)];
        const InsuranceHeading told(QStringList{SheetTable::WithoutUnit(heading.Plain)} + heading.Titles);
        if (std::ranges::find(rules, column, &TExcelColumnInfoRec::ExcelIndex) != rules.end()) {
            hasTaken = hasTaken || told.IsDeducted();
            continue;
        }
        const bool isDonation = heading.Plain.contains(u'捐') && !HeadingWords::IsOfOtherTime(heading.Plain);
        if ((isDonation || told.IsDeducted()) && !heading.IsHidden && !balance.IsKept(column)
            && sums.HasAmounts(column))
            (told.IsSum() && !balance ? whole : left).push_back(column);
    }
    if (!hasTaken) // a sum has what is taken
        left.insert(left.end(), whole.begin(), whole.end());
    return left;
}
