#include "RowChange.h"

#include "controls/fields/KRVEdit.h"
#include "frame/services/GlobalVars.h"
#include "income/rows/Exemption.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"

#include <QRegularExpressionValidator>

void SetAmountInput(TKRVEdit &edit)
{
    static const QRegularExpression amount(QStringLiteral("[0-9]{0,14}(\\.[0-9]{0,2})?"));
    edit.SetInputStyle(TKRVEdit::ISNumber);
    edit.SetDecimalLength(2);
    edit.setValidator(new QRegularExpressionValidator(amount, &edit));
}

void SetCountInput(TKRVEdit &edit, int digits)
{
    edit.SetInputStyle(TKRVEdit::ISNumber);
    edit.setValidator(
        new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[0-9]{0,%1}").arg(digits)), &edit));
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
