#include "ImportChoice.h"

#include "Declaration.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/Amendment.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/income/IIncomeItemManager.h"

#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr int FormWidth = 520;

class TFrm_ImportConfig final : public Tfrm_CustomedDlg {
public:
    TFrm_ImportConfig(const QString &title, const std::vector<TImportWay> &ways)
        : Tfrm_CustomedDlg(QStringLiteral("frmZCGZXJSDDR"))
    {
        setWindowTitle(title);
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setSpacing(12);
        TKRVSpeedButton *const ok = AddButton("btnOk", {});
        connect(ok, &QAbstractButton::clicked, this, &QDialog::accept);
        connect(AddButton("btnBtnClose", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        for (const TImportWay &way : ways) {
            auto *const button = new TKRVRadioButton;
            button->setObjectName(QString::fromLatin1(way.Name));
            button->setText(way.Text);
            button->SetTabOnEnter(false); // goes on with the chosen one
            button->setEnabled(way.Missing.isEmpty());
            layout->addWidget(button);
            connect(button, &QAbstractButton::toggled, this, [this, ok, way](bool chosen) {
                if (!chosen)
                    return;
                m_choice = way.Choice;
                ok->setText(way.Action);
            });
            if (!way.Missing.isEmpty()) {
                auto *const reason = new QLabel(way.Missing);
                reason->setObjectName(QStringLiteral("lblWXTS"));
                layout->addWidget(reason);
            }
            if (way.Choice == icFile) {
                button->setChecked(true);
                button->setFocus();
            }
        }
        layout->addStretch();
        SetBodySize(layout->sizeHint().expandedTo({FormWidth, 0}));
    }

    TImportChoice Choice() const { return m_choice; }

private:
    TImportChoice m_choice = icNone;
};

} // namespace

TImportWay WayToCopy(IIncomeItemManager &manager, const char *name, const QString &text)
{
    const QString month = GetBaseFuncs()->PrevPeriod(Declarations()->GetSDYF());
    int persons = 0;
    const bool isUnknown = manager.GetTotalRS(month, persons) != 0;
    if (isUnknown)
        GlobalUIService()->ShowInfo(QStringLiteral("执行数据库操作失败，请联系主管税务机关。"));
    const Ref<IKRV_DeclareInfo> record = Declarations()->LoadData(month);
    const bool isElsewhere =
        record && record->RowsHere() == rhElsewhere && CanFetchDeclaredRows(*Declarations(), record.Get());
    return {icLastMonth, name, text, QStringLiteral("立即复制数据"),
            isUnknown || persons > 0 || isElsewhere ? QString() : QStringLiteral("暂无上月数据，无法复制")};
}

TImportChoice AskImport(const QString &title, const std::vector<TImportWay> &ways)
{
    TFrm_ImportConfig dialog(title, ways);
    return dialog.ShowModal() == QDialog::Accepted ? dialog.Choice() : icNone;
}
