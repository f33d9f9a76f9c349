/*
 * Shows a list of identities in a modal dialog and returns the one the user confirms with the
 * button or a double click. The grid reads its rows straight from the caller's list and gets each
 * cell's text from the register's manager.
 */
#include "SelectNsrInfo.h"

#include "controls/forms/CustomedDlg.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/TaxNsrManager.h"

#include <QBoxLayout>
#include <QTreeView>

namespace {

class TfrmSelectNsrInfo final : public Tfrm_CustomedDlg {
public:
    explicit TfrmSelectNsrInfo(const INsrItems *identities) : Tfrm_CustomedDlg(QStringLiteral("frmSelectNsrInfo"))
    {
        setWindowTitle(QStringLiteral("确认信息"));
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        m_grid = new TVSTGridViewer(Body());
        m_grid->setObjectName(QStringLiteral("VSTMain"));
        TVstUtils::InitVst(m_grid, false, false);
        m_grid->SetColumns({
            {.Caption = QStringLiteral("姓名"), .PropName = QStringLiteral("XM"), .Width = 130},
            {.Caption = QStringLiteral("证件类型"), .PropName = QStringLiteral("ZZLX"), .Width = 190},
            {.Caption = QStringLiteral("证件号码"), .PropName = QStringLiteral("ZZHM"), .Width = 190},
            {.Caption = QStringLiteral("国籍（地区）"), .PropName = QStringLiteral("GJ"), .Width = 120},
        });
        m_grid->SetAutoSizeColumnByProp(QStringLiteral("ZZHM"));
        // The grid knows a cell by row and column number; the column's PropName turns that into a
        // property, whose display text the manager supplies.
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            return GetTaxNsrManager()->GetPropDisplayText(As<INsrItem>(cell.Row),
                                                          m_grid->Columns.GetItem(cell.Column)->PropName);
        };
        m_grid->OnDblClick = [this](const TVSTCell &) { accept(); };
        // The list is borrowed: it mustn't be null and has to live as long as the dialog.
        m_grid->SetRows(identities);
        SetBodySize({700, 300});
        auto *const choose = AddButton("btnOK", QStringLiteral("更新"));
        // An empty list can be looked at and closed, but not confirmed with the button.
        choose->setEnabled(identities->GetCount() > 0);
        connect(choose, &QAbstractButton::clicked, this, &QDialog::accept);
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        // Puts the focus on the first row, since Chosen returns the focused one; the user can
        // confirm at once.
        m_grid->First();
        m_grid->Main()->setFocus();
    }

    INsrItem *Chosen() const { return As<INsrItem>(m_grid->GetFocusedData()); }

private:
    TVSTGridViewer *m_grid;
};

} // namespace

Ref<INsrItem> SelectNsrInfo(const INsrItems *identities)
{
    return Guarded("SelectNsrInfo", nullptr, Ref<INsrItem>(), [&] {
        TfrmSelectNsrInfo dialog(identities);
        // The choice is read while the dialog and its grid still exist. Anything but OK gives a
        // null Ref.
        return dialog.ShowModal() == mrOk ? Ref<INsrItem>(dialog.Chosen()) : Ref<INsrItem>();
    });
}
