#include "CellEditor.h"

#include "RowChange.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "income/rows/ColumnTypes.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IColumnInfos.h"

namespace {

constexpr int TextLength = 256;
constexpr int CountDigits = 9;

} // namespace

QWidget *TPropertyEditLink_TaxBase::PrepareEdit(QWidget *parent)
{
    IColumnInfos *const columns = m_manager->GetColumnInfos();
    const int index = columns->IndexOfPropName(Column().PropName);
    if (index < 0)
        return nullptr;
    TKRVEdit *const edit = NewEdit(parent);
    const int type = columns->Items(index)->ColumnType();
    if (type == ctMoney || type == ctFloat || type == ctInteger) {
        const QString value = CellText();
        type == ctInteger ? SetCountInput(*edit, CountDigits) : SetAmountInput(*edit, true);
        edit->SetNumberText(value);
    } else {
        edit->setMaxLength(TextLength);
    }
    return edit;
}

bool TPropertyEditLink_TaxBase::EndEdit()
{
    const QString text = GetEditorText();
    auto *const row = As<IIncomeRow>(Cell().Row);
    if (!row || text.compare(CellText(), Qt::CaseInsensitive) == 0)
        return true;
    m_saved = Guarded("TPropertyEditLink_TaxBase.EndEdit", nullptr, false, [&] { return Save(*row, text); });
    return m_saved;
}

bool TPropertyEditLink_TaxBase::Save(IIncomeRow &row, const QString &text)
{
    const auto refuse = [this] {
        ShowErrorInfoResult(QStringLiteral("报表编辑"), m_manager->GetErrorInfo(), QStringLiteral("关闭"));
        return false;
    };
    const QString property = Column().PropName;
    Ref<IIncomeRow> changed;
    if (m_manager->NewTaxItem(changed) != 0)
        return refuse();
    changed->AssignFrom(&row);
    m_manager->SetItemValueByPropName(changed.Get(), property, text);
    FollowUserChange(*changed, property);
    if (changed->CalcTax(changed->Tag()) != 0) {
        GlobalUIService()->ShowInfo(changed->GetErrorInfo()->GetMessage());
        return false;
    }
    QString caption;
    if (m_manager->VerifyObject(changed.Get(), caption, QStringLiteral("SAVETYPE=UPDATE;")) == -1
        && ShowJSONResultMessage(Column().Caption, changed->ErrorMsg()) == -1)
        return false;
    if (!ConfirmHints(*changed, row.ErrorMsg()) || !ConfirmSave(*m_manager, *changed))
        return false;
    if (!SaveRow(*m_manager, *changed, QStringLiteral("UPDATE")))
        return refuse();
    row.AssignFrom(changed.Get());
    return true;
}

void TPropertyEditLink_TaxBase::AfterEdit()
{
    if (m_saved)
        m_afterSave();
}
