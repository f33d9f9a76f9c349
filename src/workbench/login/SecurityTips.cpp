/*
 * Shows a safety notice until the user has acknowledged it, and remembers that in the user
 * configuration. The dialog ties its button to a check box, and ShowSecurityTips opens it just
 * when the stored value isn't "1".
 */
#include "SecurityTips.h"

#include "controls/fields/KRVCheckBox.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IUserConfig.h"

#include <QBoxLayout>
#include <QLabel>
#include <QToolButton>

namespace {

class Tfrm_SecurityTips final : public Tfrm_CustomedDlg {
public:
    Tfrm_SecurityTips() : Tfrm_CustomedDlg(QStringLiteral("frmSecurityTips"))
    {
        setWindowTitle(QStringLiteral("安全提示"));
        // Takes away the title's way out, so that the visible way on leads through the check box
        // and the button.
        CloseButton()->hide();
        auto *text =
            new QLabel(QStringLiteral("尊敬的扣缴义务人：\n\n"
                                      "为保障Morvane(Telquin)的安全稳定运行，保障您计算机中的用户数据安全，"
                                      "建议您做好本地计算机运行环境的安全防护措施，提高使用人员的网络安全意识，"
                                      "并承担本地运行环境安全责任。"));
        text->setWordWrap(true);
        auto *known = new TKRVCheckBox;
        known->setText(QStringLiteral("我已知晓"));
        known->SetTabOnEnter(false); // presses the button
        auto *layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->addWidget(text, 1, Qt::AlignTop);
        layout->addWidget(known);
        SetBodySize({480, 190});
        QPushButton *ok = AddButton("btnOK", QStringLiteral("确定"));
        // Matches the box, which starts unticked. From here on the button follows it, and taking
        // the tick away disables it again.
        ok->setEnabled(false);
        connect(known, &QAbstractButton::toggled, ok, &QWidget::setEnabled);
        connect(ok, &QAbstractButton::clicked, this, &QDialog::accept);
        known->setFocus();
    }
};

} // namespace

// The order of the conditions matters: the dialog is created only if the notice is still due, and
// the value is written only if it was closed with OK. Without a stored value the default "0"
// applies. Closed in another way, the notice comes again at the next call.
void ShowSecurityTips()
{
    const QString section = QStringLiteral("Tips");
    const QString key = QStringLiteral("SecurityTips");
    if (GlobalUserConfig()->ReadValue(section, key, QStringLiteral("0")) != u"1"
        && Tfrm_SecurityTips().ShowModal() == mrOk)
        GlobalUserConfig()->WriteValue(section, key, QStringLiteral("1"));
}
