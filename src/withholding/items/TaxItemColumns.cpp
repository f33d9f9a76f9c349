/*
 * Turns TaxItemColumns.def into a constant table and answers questions about columns from it:
 * which one has a name, whether it is open in a month, and which ones are deductions of a group.
 */
#include "TaxItemColumns.h"

#include <algorithm>

namespace TaxItemColumns {

std::span<const TaxItemColumn> All()
{
#define AMOUNT(Name, Group, Use, ...) {#Name, Group, TaxItemColumn::Use, __VA_ARGS__},
#define COUNT AMOUNT
#define TEXT AMOUNT
#define SHARED AMOUNT
    static constexpr TaxItemColumn columns[] = {
#include "interfaces/withholding/TaxItemColumns.def"
    };
    return columns;
}

const TaxItemColumn *Find(QStringView name)
{
    const auto column = std::ranges::find_if(All(), [&](const TaxItemColumn &each) {
        return name.compare(QLatin1StringView(each.name), Qt::CaseInsensitive) == 0;
    });
    return column == All().end() ? nullptr : &*column;
}

bool IsOpenIn(const QString &property, const QString &month)
{
    // A path is cut to what follows its last dot. Without a dot lastIndexOf gives -1, and mid(0)
    // keeps the whole name. Names that the table doesn't know count as open.
    const TaxItemColumn *const column = Find(QStringView(property).mid(property.lastIndexOf(u'.') + 1));
    return !column || column->since.HoldsIn(month);
}

QStringList DeductionsOf(const char *group, const QString &prefix)
{
    QStringList names;
    for (const TaxItemColumn &column : All()) {
        if (column.IsDeductionOf(QLatin1StringView(group)))
            names += prefix + QLatin1StringView(column.name);
    }
    return names;
}

} // namespace TaxItemColumns
