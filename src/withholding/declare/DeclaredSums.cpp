/*
 * Works out from a declared report which sums of the year it was made with, and stores them where
 * they differ from those of the month before. A sum since January less the month's own amount is
 * what stood there earlier. When UseDeclaredSums returns true, the caller has to calculate and
 * store the tax first and then call ForgetDeclaredSums.
 */
#include "DeclaredSums.h"

#include "frame/ReportRow.h"
#include "frame/services/BaseFuncs.h"
#include "income/Statements.h"
#include "income/declare/ReportedRows.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "withholding/items/TaxItemGroup.h"

#include <QHash>

namespace {

// In the report since January and of the month alone, in the order of the stored columns.
constexpr struct {
    const char *sum;
    const char *ofMonth;
} Sums[] = {{"ljsre", "bqsre"},       {"ljfy", "bqfy"},          {"ljmssr", "bqmssr"},
            {"ljzxkcHj", "bqzxkcHj"}, {"ljqtkcHj", "bqqtkcHj"},  {"ljzykcdjze", "bqzykcdjze"},
            {"ljjmse", "bqjmse"},     {"ljyiyujse", "bqyiyujse"}};
// Must keep the order and number of Sums, because values are read and bound by position: the last
// pair, ljyiyujse and bqyiyujse, belongs to YKJSE.
const QString Columns = QStringLiteral("LJSRE,LJFY,LJMSSR,LJZXKC,LJQTKC,LJZYKCDJZE,LJJMSE,YKJSE");

using SumsBefore = std::array<Money, std::size(Sums)>;

} // namespace

bool UseDeclaredSums(const ReportedRows &declared, const IncomeMonth &month)
{
    // January has no earlier month in its year: for 202401 this gives 202312, the years differ and
    // there is nothing to replace.
    const QString last = GetBaseFuncs()->PrevPeriod(month.month);
    if (last.left(4) != month.month.left(4))
        return false;
    QHash<std::pair<QString, QString>, SumsBefore> known; // by person and item
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID,SDXM,%1 FROM KRV_YKYJ_WQLJB WHERE KJYWRID=? AND SDYF=?").arg(Columns),
               {month.company, last});
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        SumsBefore &sums = known[{row->Value(0)->AsText(), row->Value(1)->AsText()}];
        // Columns 0 and 1 hold the person and the item, so the sums start at column 2.
        for (size_t sum = 0; sum < sums.size(); ++sum)
            sums[sum] = row->Value(2 + static_cast<int>(sum))->AsMoney();
    }
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    bool isOther = false;
    declared.ForEach([&](const ReportRow &row, const INsrItem &person) {
        const QString sdxm = row.Text("sdxmdm");
        const TaxItemGroup *const group = TaxItemGroups::Find(sdxm);
        // Only items that carry sums through the year matter here. Share incentives do so without
        // being cumulative, so they are named separately.
        if (!group || (!group->cumulative && group != &TaxItemGroups::ShareIncentives))
            return;
        SumsBefore sums;
        // For example, ljsre 30000 with bqsre 10000 leaves 20000 for the months before.
        std::ranges::transform(Sums, sums.begin(), [&](const auto &each) {
            return (row.Amount(each.sum) - row.Amount(each.ofMonth)).Rounded();
        });
        // Without a stored row the comparison is with default amounts, so sums equal to those add
        // no row.
        if (sums == known.value({person.NSRID(), sdxm}))
            return;
        isOther = true;
        // REPLACE drops the old row, so FFYF is read back from it by the inner SELECT and would be
        // lost otherwise.
        Execute(command.Get(),
                QStringLiteral("REPLACE INTO KRV_YKYJ_WQLJB(KJYWRID,SDYF,NSRID,SDXM,%1,FFYF) VALUES(?1,?2,?3,?4,?5,?6,"
                               "?7,?8,?9,?10,?11,?12,(SELECT FFYF FROM KRV_YKYJ_WQLJB WHERE KJYWRID=?1 AND SDYF=?2 AND "
                               "NSRID=?3 AND SDXM=?4))")
                    .arg(Columns),
                {month.company, last, person.NSRID(), sdxm, sums[0], sums[1], sums[2], sums[3], sums[4], sums[5],
                 sums[6], sums[7]});
    });
    return isOther;
}

// Two months are touched: XZSJ is blanked in the month before, whose sums were replaced, and
// SQSBLSH and BJSBLSH in the declared month itself.
void ForgetDeclaredSums(const IncomeMonth &month)
{
    Execute(QStringLiteral("UPDATE KRV_YKYJ_JSB SET XZSJ='' WHERE KJYWRID=? AND SDYF=?"),
            {month.company, GetBaseFuncs()->PrevPeriod(month.month)});
    Execute(QStringLiteral("UPDATE KRV_YKYJ_JSB SET SQSBLSH='',BJSBLSH=NULL WHERE KJYWRID=? AND SDYF=?"),
            {month.company, month.month});
}
