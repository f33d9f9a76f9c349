#include "ClerkStatusMod.h"

#include "controls/fields/KRVCheckBox.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QGridLayout>
#include <QLabel>

namespace {

class Tfrm_ClerkStatusMod final : public Tfrm_CustomedDlg {
public:
    explicit Tfrm_ClerkStatusMod(int present) : Tfrm_CustomedDlg(QStringLiteral("frmClerkStatusMod"))
    {
        setWindowTitle(QStringLiteral("状态更新"));
        auto *const layout = new QGridLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setVerticalSpacing(2 * Look::Gap);
        layout->addWidget(new QLabel(QStringLiteral("请选择本次需要更新的状态：")), 0, 0, 1, 2);
        const auto add = [&](const char *name, const QString &caption, TVerifiedState state) {
            auto *const box = new TKRVCheckBox;
            box->setObjectName(QLatin1String(name));
            box->setText(caption);
            box->SetTabOnEnter(false);
            box->setEnabled(present & state);
            box->setChecked(present == state); // there is nothing else to choose
            layout->addWidget(box, state, 0);
            if (!(present & state)) {
                auto *const note = new QLabel(QStringLiteral("(不存在需要更新该状态的人员)"));
                DragBy(note);
                layout->addWidget(note, state, 1);
            }
            return box;
        };
        m_identity = add("chkSFYZ", QStringLiteral("身份验证状态"), vsIdentity);
        m_bankCard = add("chkYHK", QStringLiteral("银行卡状态"), vsBankCard);
        connect(AddButton("btnConfirm", QStringLiteral("更新")), &QAbstractButton::clicked, this, [this] {
            if (Chosen() != 0)
                accept();
            else
                GlobalUIService()->ShowInfo(QStringLiteral("请选择待更新的状态。"));
        });
        connect(AddButton("btn1", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
                &QDialog::reject);
    }

    int Chosen() const { return m_identity->isChecked() * vsIdentity + m_bankCard->isChecked() * vsBankCard; }

private:
    TKRVCheckBox *m_identity;
    TKRVCheckBox *m_bankCard;
};

} // namespace

bool ShowClerkStatusDialog(int present, int &chosen)
{
    return Guarded("ShowClerkStatusDialog", nullptr, false, [&] {
        Tfrm_ClerkStatusMod dialog(present);
        const bool isConfirmed = dialog.ShowModal() == mrOk;
        chosen = dialog.Chosen();
        return isConfirmed;
    });
}
