#include "IncomeMonth.h"

#include "Refusal.h"
#include "frame/MonthText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_CategoryManager.h"
#include "interfaces/income/IKRV_DeclareManager.h"
#include "interfaces/taxpayer/INsrItem.h"

IncomeMonth IncomeMonth::Current()
{
    return {GetGlobalVars()->GetKjywrInfo()->KJYWRID(), GlobalSystemBusinessInfo()->SDYF()};
}

bool IsPastMonth()
{
    const ISystemBusinessInfo *const periods = GlobalSystemBusinessInfo();
    return periods->SDYF() < periods->KJYF();
}

bool IsAmending(IKRV_CategoryManager *categories)
{
    IKRV_DeclareManager *const declarations = categories ? categories->GetDeclareManager() : nullptr;
    const Ref<const IKRV_DeclareInfo> record = declarations ? declarations->GetDeclareInfo() : nullptr;
    return record && record->IsAmending();
}

void RequireUndeclared(IKRV_CategoryManager *categories)
{
    RequireUndeclared(categories ? categories->GetDeclareManager() : nullptr);
}

void RequireUndeclared(IKRV_DeclareManager *declarations)
{
    if (declarations && declarations->IsDeclared())
        throw Refusal(
            ecMessage,
            QStringLiteral("您本月[%1]数据已经申报，不能修改明细数据！").arg(MonthText(declarations->GetSDYF())));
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
