#include "Exemption.h"

#include "frame/services/CodeDictService.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItem.h"

bool IsWhollyExempt(const QString &sdxm)
{
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    return QStringList{items->GetCode0704(), items->GetCode0705(), items->GetCode0706(), items->GetCode1001(),
                       items->GetCode1002(), items->GetCode1003(), items->GetCode1004()}
        .contains(sdxm);
}

Money ExemptCompensation()
{
    return GetZHCSCodeDict()->GetDDZGNDPJGZ() * 3;
}

void ExemptIncome(IIncomeRow &row)
{
    if (IsWhollyExempt(row.SDXM()))
        row.SetMSSD(row.SRE());
    else if (As<IKRV_FJM_TaxItemJCLDHTYCXBC>(&row))
        row.SetMSSD(std::min(row.SRE(), ExemptCompensation()));
    else if (const auto *const pension = As<IKRV_FJM_TaxItemSSDYXSYYLJ>(&row))
        row.SetMSSD(pension->CalcMSSD());
}
