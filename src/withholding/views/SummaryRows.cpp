#include "SummaryRows.h"

#include "Month.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Withholding.h"
#include "withholding/items/TaxItemGroup.h"

namespace {

template <class Figure>
Figure Sum(const IKRV_YKYJ_TaxItemManager &manager, Figure (IKRV_YKYJ_TaxItemManagerHZXM::*figure)(const QString &))
{
    Figure sum{};
    if (IKRV_YKYJ_TaxItemManagerHZXM *const summaries = SummariesOf(manager)) {
        for (const QString &code : TaxItemGroups::Find(manager.GetSDXM())->SummaryCodes())
            sum += (summaries->*figure)(code);
    }
    return sum;
}

} // namespace

IKRV_YKYJ_TaxItemManagerHZXM *SummariesOf(const IKRV_YKYJ_TaxItemManager &manager)
{
    return GetHZSBKTXXCodeDict()->IsItemOpened(manager.GetSDXM()) ? YKYJ()->GetSummaryManager() : nullptr;
}

int SummaryCount(const IKRV_YKYJ_TaxItemManager &manager)
{
    return Sum(manager, &IKRV_YKYJ_TaxItemManagerHZXM::GetRows);
}

Money SummaryIncome(const IKRV_YKYJ_TaxItemManager &manager)
{
    return Sum(manager, &IKRV_YKYJ_TaxItemManagerHZXM::GetSRE);
}
