#include "ModifySBMM.h"

#include "LoginPage.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QDesktopServices>
#include <QFormLayout>
#include <QLabel>
#include <QUrl>

namespace {

// Passwords are changed for the current company: for a while it is another one.
class BorrowedCompany {
public:
    explicit BorrowedCompany(IKjywrInfo *company)
        : m_current(GetGlobalVars()->GetKjywrInfo()), m_before(GetGlobalVars()->NewKjywrInfo())
    {
        m_before->AssignFrom(m_current.Get());
        m_current->AssignFrom(company);
    }
    ~BorrowedCompany() { m_current->AssignFrom(m_before.Get()); }
    Q_DISABLE_COPY_MOVE(BorrowedCompany)

private:
    const Ref<IKjywrInfo> m_current;
    const Ref<IKjywrInfo> m_before;
};

const QString Rule = QStringLiteral("8至20位，数字与字母的组合，且字母必须包含有大、小写");

} // namespace

Tfrm_ModifySBMM::Tfrm_ModifySBMM(QWidget *owner)
    : Tfrm_CustomedDlg(QStringLiteral("frmModifySBMM"), owner),
      m_old(AddPassword("edtYSBMM", QStringLiteral("请输入原申报密码"))), m_new(AddPassword("edtXSBMM", Rule)),
      m_again(AddPassword("edtConfirm", Rule))
{
    setWindowTitle(QStringLiteral("申报密码修改"));
    auto *open = new TKRVCheckBox;
    open->setText(QStringLiteral("显示密码"));
    connect(open, &QAbstractButton::toggled, this, [this](bool shown) {
        for (QLineEdit *edit : {m_old, m_new, m_again})
            edit->setEchoMode(shown ? QLineEdit::Normal : QLineEdit::Password);
    });
    auto *note = new QLabel(QStringLiteral("温馨提示：如申报密码遗失，可由税务登记的单位法定代表人或财务负责人进行"
                                           "<a href=\"#\">远程修改</a>，也可以前往办税大厅进行重置。"));
    note->setWordWrap(true);
    connect(note, &QLabel::linkActivated, this, &ShowSBMMModSelector);

    auto *layout = new QFormLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->setVerticalSpacing(2 * Look::Gap);
    layout->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
    layout->addRow(QStringLiteral("原申报密码："), m_old);
    layout->addRow(QStringLiteral("新申报密码："), m_new);
    layout->addRow(QStringLiteral("确认新申报密码："), m_again);
    layout->addRow(QString(), open);
    layout->addRow(note);
    SetBodySize({560, 290});
    connect(AddButton("btnOK", QStringLiteral("确认")), &QAbstractButton::clicked, this, &Tfrm_ModifySBMM::Save);
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    m_old->setFocus();
}

QLineEdit *Tfrm_ModifySBMM::AddPassword(const char *name, const QString &placeholder)
{
    auto *edit = new TKRVEdit;
    edit->setObjectName(QString::fromLatin1(name));
    edit->setPlaceholderText(placeholder);
    edit->setMaxLength(20);
    edit->setEchoMode(QLineEdit::Password);
    return edit;
}

QString Tfrm_ModifySBMM::Fault(QLineEdit *&field) const
{
    const QString password = m_new->text().trimmed();
    const QString again = m_again->text().trimmed();
    field = m_old;
    if (m_old->text().trimmed().isEmpty())
        return QStringLiteral("请输入原申报密码");
    field = password.isEmpty() ? m_new : m_again;
    if (password.isEmpty() || again.isEmpty())
        return Rule;
    if (password != again)
        return QStringLiteral("两次输入的新申报密码不一致。");
    QString reason;
    field = GetSBMMManager()->CheckRule(password, reason) == 0 ? m_old : m_new;
    return reason;
}

void Tfrm_ModifySBMM::Save()
{
    QLineEdit *field = nullptr;
    QString message = Fault(field);
    if (message.isEmpty()
        && GetSBMMManager()->ChangePassword(m_old->text().trimmed(), m_new->text().trimmed(), message,
                                            GlobalUIService()->GetProgressView())
            == 0) {
        GlobalUIService()->ShowInfo(QStringLiteral("申报密码修改成功。"));
        return accept();
    }
    GlobalUIService()->ShowInfo(message);
    field->setFocus();
    field->selectAll();
}

bool ModifyDeclareCode(IKjywrInfo *company, QWidget *owner)
{
    return Guarded("ModifyDeclareCode", nullptr, false, [&] {
        if (!company || !GetSBMMManager())
            return false;
        const BorrowedCompany borrowed(company);
        return Tfrm_ModifySBMM(owner).ShowModal() == mrOk;
    });
}

void ShowSBMMModSelector()
{
    const QString message =
        QStringLiteral("温馨提示：申报密码遗失，可由税务登记的企业法定代表人或财务负责人通过APP或WEB渠道进行重置，"
                       "您也可以前往办税大厅重置。");
    const QString title = QStringLiteral("申报密码重置渠道选择");
    const QString address = GetCodeDictService()->GetPelliskoDownLoadUrlCodeDict()->GetWebUrl();
    if (address.isEmpty())
        GlobalUIService()->ShowButton(title, message, QStringLiteral("确定"));
    else if (GlobalUIService()->ShowButtons(title, message, QStringLiteral("打开MorvaneWEB;;关闭")) == 1)
        QDesktopServices::openUrl(QUrl(address));
}
