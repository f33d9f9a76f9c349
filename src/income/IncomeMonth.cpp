#include "IncomeMonth.h"

#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

IncomeMonth IncomeMonth::Current()
{
    return {GetGlobalVars()->GetKjywrInfo()->KJYWRID(), GlobalSystemBusinessInfo()->SDYF()};
}

bool IsPastMonth()
{
    const ISystemBusinessInfo *const periods = GlobalSystemBusinessInfo();
    return periods->SDYF() < periods->KJYF();
}

INsrItem *FindItemPerson(const QString &nsrid)
{
    ITaxNsrManager *const reg = GetTaxNsrManager();
    if (!reg || nsrid.isEmpty())
        return nullptr;
    INsrItem *const person = reg->FindNsrByID(nsrid);
    return person ? person : reg->FindVirtualNsr(nsrid);
}

QString BuildWYSBH(const QString &reportKind, int sblx, int sbcs)
{
    return QStringList{reportKind, GetGlobalVars()->GetKjywrInfo()->KJYWRBM(), GetBaseFuncs()->NowStamp(),
                       QString::number(sblx), QString::number(sbcs).rightJustified(2, QLatin1Char('0'))}
        .join(QLatin1Char('_'));
}
