#include "Exemption.h"

#include "IncomeRow.h"
#include "frame/services/CodeDictService.h"
#include "income/ClassifiedRates.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItem.h"
#include "interfaces/taxpayer/INsrItem.h"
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

void TIncomeRow::VerifyExemption(Findings &found)
{
    const ClassifiedItem *const item = FindClassifiedItem(SDXM());
    if (!item || !item->exemptUpTo || !item->exemptUpTo->HoldsIn(SDYF()) || SRE() <= 0 || !MSSD().IsZero())
        return;
    const int most = item->exemptUpTo->In(SDYF());
    const INsrItem *const person = GetNsr();
    if (most != 0 && (SRE() > most || (person && person->IsVirtual()))) // who stands for several got more than one
        return;
    const QString limit = most == 0 ? QString() : QStringLiteral("一次不超过%1元的").arg(most);
    if (found.Hint(true, "MSSD",
                   QStringLiteral("【%1】%2免征个人所得税，而免税收入为0.00元，是否继续？")
                       .arg(GetSDXMCodeDict()->GetNameByCode(SDXM()), limit)))
        AskToConfirm(QStringLiteral("MSSD"));
}
