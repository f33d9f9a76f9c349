/*
 * Shows the donations that have no use because no deductible amount was entered, and offers to
 * delete them. The rows are what DonationManager holds at that moment, so it has to be initialized
 * for the same month first, as the donation list does. ShowJZQKErrorInfo returns true only after a
 * successful deletion, which tells the caller that data has changed.
 */
#include "Declaration.h"
#include "DonationList.h"
#include "ScheduleParts.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"

#include <QVBoxLayout>

namespace {

class Tfrm_QtfbJZQKErrorInfo final : public Tfrm_CustomedDlg {
public:
    explicit Tfrm_QtfbJZQKErrorInfo(const QString &month)
        : Tfrm_CustomedDlg(QStringLiteral("frm_QtfbJZQKErrorInfo")), m_month(month)
    {
        setWindowTitle(QStringLiteral("捐赠情况表错误提示"));
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        auto *const panel = new QWidget;
        layout->addWidget(panel);
        m_grid = new TVSTGridViewer(panel);
        TVstUtils::InitVst(m_grid, false, true);
        m_grid->OnGetText = [this](const TVSTCell &cell) { return GetCellText(cell); };
        // Whatever column the total is asked for, it gets the sum of the donations, so only the
        // amount column should have one.
        m_grid->OnSummary = [this](const TVSTColumn &, PropertyValue &total) {
            total = TotalOfDonations();
            return true;
        };
        BuildScheduleColumns(m_grid, QStringLiteral("FLSD_QTFB_JZQKFB_ErrorInfo"), QStringLiteral("CWXX"));
        m_grid->SetRows(DonationManager()->GetUseLessSummerys());
        SetBodySize({1080, 420});

        // Both buttons have the same kind; what sets them apart is the handler, as only the
        // deletion can end in accept.
        connect(AddButton("btnOK", QStringLiteral("立即清除"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, [this] { Handle("Tfrm_QtfbJZQKErrorInfo.btnOKClick", [this] { DeleteDonations(); }); });
        connect(AddButton("btnCancel", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QWidget::close);
    }

private:
    QString GetCellText(const TVSTCell &cell) const
    {
        const auto *const summary = As<IKRV_JZXXSummery>(cell.Row);
        const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
        if (property == QLatin1String("CWXX"))
            return QStringLiteral("未填写准予扣除的捐赠额，无需填写准予扣除的捐赠附表");
        if (property == QLatin1String("JZJE")) // what would be deleted; nothing of it is deducted
            return FormatMoney(summary->GetTotalJZJEByJZXXItems());
        // The remaining columns are details of the person and are looked up by property name.
        return GetPersonText(summary->GetNsr(), property);
    }

    Money TotalOfDonations() const
    {
        // Summed over the rows in the grid: persons with donations of 300 and 200 give 500.
        Money total;
        for (int index = 0; index < m_grid->RowCount(); ++index)
            total += As<IKRV_JZXXSummery>(m_grid->Row(index))->GetTotalJZJEByJZXXItems();
        return total;
    }

    void DeleteDonations()
    {
        IKRV_JZXXManager *const manager = DonationManager();
        // Deletes by month, not by the rows shown. After an error the dialog stays open, and the
        // result isn't mrOk unless a later try succeeds.
        if (manager->DeleteUseLessData(m_month) != 0)
            return ShowErrorInfo(manager->GetErrorInfo());
        accept();
    }

    QString m_month;
    TVSTGridViewer *m_grid;
};

} // namespace

bool ShowJZQKErrorInfo(const QString &month)
{
    return Tfrm_QtfbJZQKErrorInfo(month).ShowModal() == mrOk;
}
