#include "DeductionsLeftOut.h"

#include "HeadingWords.h"
#include "InsuranceHeading.h"
#include "SheetSums.h"

std::vector<int> DeductionsLeftOut(const SheetTable &table, const TExcelColumnInfoRecs &rules)
{
    const auto isPension = [](const TExcelColumnInfoRec &rule) {
        return rule.PropName == QLatin1String("BQZXKC.JBYLAOBXF");
    };
    if (std::ranges::none_of(rules, isPension)) // nothing is deducted from this kind of income
        return {};
    const SheetSums sums(table);
    std::vector<int> parts, whole, left; // of what is taken: single ones, and sums
    std::vector<int> others; // single ones that aren't
    for (int column = 0; column < std::ssize(table.Columns()); ++column) {
        const SheetTable::Column &heading = table.Columns()[static_cast<size_t>(column)];
        const InsuranceHeading told(QStringList{SheetTable::WithoutUnit(heading.Plain)} + heading.Titles);
        const bool isTaken = std::ranges::find(rules, column, &TExcelColumnInfoRec::ExcelIndex) != rules.end();
        const bool isDonation = heading.Plain.contains(u'捐') && !HeadingWords::IsOfOtherTime(heading.Plain);
        if (isDonation && !isTaken && !heading.IsHidden && sums.HasAmounts(column))
            left.push_back(column);
        if (!told.IsDeducted() || (!isTaken && (heading.IsHidden || !sums.HasAmounts(column))))
            continue;
        if (isTaken)
            (told.IsSum() ? whole : parts).push_back(column);
        else
            left.push_back(column);
        if (!isTaken && !told.IsSum())
            others.push_back(column);
    }
    // A sum may have only the first of them: 社保合计 stands before 公积金.
    const auto isSumOf = [&](int sum, const std::vector<int> &all) {
        for (size_t from = 0; from < all.size(); ++from) {
            for (size_t count = all.size() - from; count > 0; --count) {
                const auto first = all.begin() + static_cast<std::ptrdiff_t>(from);
                if (sums.IsSum(sum, {first, first + static_cast<std::ptrdiff_t>(count)}))
                    return true;
            }
        }
        return false;
    };
    std::vector<int> single = parts;
    single.insert(single.end(), others.begin(), others.end());
    std::ranges::sort(single);
    std::erase_if(left, [&](int column) {
        const bool isPart = std::ranges::find(others, column) != others.end();
        const auto hasIt = [&](int sum) { return isSumOf(sum, others); };
        return isPart ? std::ranges::any_of(whole, hasIt) : isSumOf(column, single);
    });
    return left;
}
