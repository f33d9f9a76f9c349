#include "Exemption.h"

#include "frame/services/CodeDictService.h"
#include "income/ClassifiedRates.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItem.h"
#include "law/TaxLaw.h"

bool IsWhollyExempt(const QString &sdxm)
{
    const ClassifiedItem *const item = FindClassifiedItem(sdxm);
    return item && item->isExempt;
}

Money ExemptCompensation(const QString &month)
{
    return GetZHCSCodeDict()->GetDDZGNDPJGZ() * TaxLaw::ExemptAverageWages.In(month);
}

void ExemptIncome(IIncomeRow &row)
{
    if (IsWhollyExempt(row.SDXM()))
        row.SetMSSD(row.SRE());
    else if (As<IKRV_FJM_TaxItemJCLDHTYCXBC>(&row))
        row.SetMSSD(std::min(row.SRE(), ExemptCompensation(row.SDYF())));
    else if (const auto *const pension = As<IKRV_FJM_TaxItemSSDYXSYYLJ>(&row))
        row.SetMSSD(pension->CalcMSSD());
}
