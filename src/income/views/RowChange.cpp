/*
 * Serves the places where an income row is changed: limits on what can be typed, questions before
 * saving or deleting, and the save itself. Nothing is remembered here; findings are read from the
 * row and questions from the manager's error info. SaveRow asks nothing, so callers have to ask
 * with ConfirmHints and ConfirmSave before it.
 */
#include "RowChange.h"

#include "controls/fields/KRVEdit.h"
#include "controls/forms/Handlers.h"
#include "frame/services/GlobalVars.h"
#include "income/Employment.h"
#include "income/rows/Exemption.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItemManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpressionValidator>

#include <algorithm>

void SetAmountInput(TKRVEdit &edit, bool withSign)
{
    // Up to 14 digits and 2 decimals; with a sign -12.50 passes too. The empty text also matches,
    // so the field can be cleared.
    static const QString amount = QStringLiteral("[0-9]{0,14}(\\.[0-9]{0,2})?");
    edit.SetInputStyle(withSign ? TKRVEdit::IsFloat : TKRVEdit::ISNumber);
    edit.SetDecimalLength(2);
    edit.setValidator(
        new QRegularExpressionValidator(QRegularExpression(withSign ? QStringLiteral("-?") + amount : amount), &edit));
}

void SetCountInput(TKRVEdit &edit, int digits)
{
    edit.SetInputStyle(TKRVEdit::ISNumber);
    edit.setValidator(
        new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[0-9]{0,%1}").arg(digits)), &edit));
}

void FollowUserChange(IIncomeRow &row, const QString &property)
{
    if (property == QLatin1String("SRE"))
        ExemptIncome(row);
    row.SetRowParam(QStringLiteral("COL_USERCHANGE"), property);
}

bool ConfirmHints(const IIncomeRow &row, const QString &before)
{
    const QJsonArray findings = QJsonDocument::fromJson(row.ErrorMsg().toUtf8()).array();
    // Stops at the first refusal. Findings whose HintConfirm isn't 1 are passed over, and an
    // ErrorMsg that is empty or no JSON array has no findings and so gives true.
    return std::ranges::all_of(findings, [&](const QJsonValue &finding) {
        const QString message = finding[QLatin1String("ErrorMsg")].toString();
        return finding[QLatin1String("HintConfirm")].toString() != QLatin1String("1") || before.contains(message)
            || GlobalUIService()->Confirm(message);
    });
}

bool ConfirmSave(IIncomeItemManager &manager, IIncomeRow &row)
{
    const INsrItem *const person = row.GetNsr();
    // For such a row the question about the end of employment replaces AskBeforeSave; without an
    // end nothing is asked.
    if (As<IKRV_FJM_TaxItemManagerWJRZCGZXJ>(&manager) && person && row.SRE() > 0) {
        const std::optional<Employment::End> end = Employment(IncomeMonth::Current()).EndOf(*person, row.SDXM());
        return !end || GlobalUIService()->Confirm(end->Question());
    }
    auto *const wages = As<IKRV_YKYJ_TaxItemManagerGZXJ>(&manager);
    // Only the result 1 stands for a question, and its text is in the manager's error info.
    return !wages || wages->AskBeforeSave({}, &row, nullptr) != 1
        || GlobalUIService()->Confirm(manager.GetErrorInfo()->GetMessage());
}

QString DescribeIncomes(const std::vector<const IIncomeRow *> &rows)
{
    constexpr qsizetype shown = 10;
    QStringList incomes;
    Money sum;
    // Of 12 rows ten are named and 等12条 follows, while the sum covers all 12. A single row gets no
    // sum.
    for (const IIncomeRow *row : rows) {
        if (incomes.size() < shown)
            incomes += QStringLiteral("%1 %2元").arg(row->XM(), FormatMoney(row->SRE())).trimmed();
        sum += row->SRE();
    }
    QString text = u'\n' + incomes.join(u'、');
    if (std::ssize(rows) > shown)
        text += QStringLiteral("等%1条").arg(rows.size());
    return rows.size() > 1 ? text + QStringLiteral("\n收入合计%1元。").arg(FormatMoney(sum)) : text;
}

QString DescribeMonth(IIncomeItemManager &manager)
{
    return QStringLiteral("\n共%1人，收入合计%2元。")
        .arg(manager.GetCurrentRS())
        .arg(FormatMoney(manager.GetCurrentSRE()));
}

bool SaveRow(IIncomeItemManager &manager, IIncomeRow &row, const QString &saveType)
{
    // The row and the options for the manager have to name the same save type.
    row.SetRowParam(QStringLiteral("SAVETYPE"), saveType);
    return manager.SaveObject(&row, QStringLiteral("SAVETYPE=%1;").arg(saveType)) == 0;
}
