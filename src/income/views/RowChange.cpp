#include "RowChange.h"

#include "controls/fields/KRVEdit.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItem.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"

#include <QRegularExpressionValidator>

void SetAmountInput(TKRVEdit &edit)
{
    static const QRegularExpression amount(QStringLiteral("[0-9]{0,14}(\\.[0-9]{0,2})?"));
    edit.SetInputStyle(TKRVEdit::ISNumber);
    edit.SetDecimalLength(2);
    edit.setValidator(new QRegularExpressionValidator(amount, &edit));
}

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

static void ExemptIncome(IIncomeRow &row)
{
    if (IsWhollyExempt(row.SDXM()))
        row.SetMSSD(row.SRE());
    else if (As<IKRV_FJM_TaxItemJCLDHTYCXBC>(&row))
        row.SetMSSD(std::min(row.SRE(), ExemptCompensation()));
    else if (const auto *const pension = As<IKRV_FJM_TaxItemSSDYXSYYLJ>(&row))
        row.SetMSSD(pension->CalcMSSD());
}

void FollowUserChange(IIncomeRow &row, const QString &property, Money donation)
{
    if (property == QLatin1String("SRE"))
        ExemptIncome(row);
    // Nobody deducts more than he gave, and most deduct all of it.
    if (property == QLatin1String("ZYKCJZE") && (row.SJJZE() == donation || row.SJJZE() < row.ZYKCJZE()))
        row.SetSJJZE(row.ZYKCJZE());
    row.SetRowParam(QStringLiteral("COL_USERCHANGE"), property);
}

bool ConfirmSave(IIncomeItemManager &manager, IIncomeRow &row)
{
    auto *const wages = As<IKRV_YKYJ_TaxItemManagerGZXJ>(&manager);
    return !wages || wages->AskBeforeSave({}, &row, nullptr) != 1
        || GlobalUIService()->Confirm(manager.GetErrorInfo()->GetMessage());
}

bool SaveRow(IIncomeItemManager &manager, IIncomeRow &row, const QString &saveType)
{
    row.SetRowParam(QStringLiteral("SAVETYPE"), saveType);
    return manager.SaveObject(&row, QStringLiteral("SAVETYPE=%1;").arg(saveType)) == 0;
}
