#include "ModifySBMM.h"

#include "LoginPage.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/forms/WebAddress.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "platform/qrcode/QRCode.h"

#include <QFormLayout>
#include <QLabel>
#include <QToolButton>
#include <QUrl>

namespace {

const QString Rule = QStringLiteral("8至20位，数字与字母的组合，且字母必须包含有大、小写");

} // namespace

Tfrm_ModifySBMM::Tfrm_ModifySBMM(IKjywrInfo *company, QWidget *owner)
    : Tfrm_CustomedDlg(QStringLiteral("frmModifySBMM"), owner), m_company(company),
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
                                           "<a href=\"#\">远程修改</a>，也可以前往办税服务厅进行重置。"));
    note->setTextFormat(Qt::RichText);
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
        && GetSBMMManager()->ChangePassword(*m_company, m_old->text().trimmed(), m_new->text().trimmed(), message,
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
        return Tfrm_ModifySBMM(company, owner).ShowModal() == mrOk;
    });
}

void ShowSBMMModSelector()
{
    Tfrm_CustomedDlg dialog(QStringLiteral("frmSBMMModSelector"));
    dialog.setWindowTitle(QStringLiteral("申报密码重置渠道选择"));
    auto *note =
        new QLabel(QStringLiteral("温馨提示：申报密码遗失，可由税务登记的<b>企业法定代表人</b>或<b>财务负责人</b>通"
                                  "过APP或WEB渠道进行重置，您也可以前往办税服务厅重置。"));
    note->setTextFormat(Qt::RichText);
    note->setWordWrap(true);
    auto *ways = new QGridLayout;
    ways->setVerticalSpacing(Look::Gap);
    const auto add = [&](QWidget *way, const char *how, const char *name) {
        const int column = ways->columnCount();
        ways->setColumnStretch(column, 1);
        ways->addWidget(way, 0, column, Qt::AlignCenter);
        ways->addWidget(new QLabel(QString::fromUtf8(how)), 1, column, Qt::AlignCenter);
        ways->addWidget(new QLabel(QString::fromUtf8(name)), 2, column, Qt::AlignCenter);
    };
    const Ref<IPelliskoDownLoadUrlCodeDict> addresses = GetCodeDictService()->GetPelliskoDownLoadUrlCodeDict();
    if (const QImage code = QRCode(addresses->GetAppUrl(), 4); !code.isNull()) {
        auto *picture = new QLabel;
        picture->setObjectName(QStringLiteral("imgQRCode"));
        picture->setPixmap(QPixmap::fromImage(code));
        add(picture, "扫码下载", "Pellisko");
    }
    if (const QUrl web(addresses->GetWebUrl()); !web.isEmpty()) {
        auto *button = new QToolButton;
        button->setObjectName(QStringLiteral("imgWeb"));
        button->setIcon(Look::Icon(QStringLiteral("globe"), QColor(Look::Accent)));
        button->setIconSize({72, 72});
        QObject::connect(button, &QAbstractButton::clicked, &dialog, [web] { OpenWebPage(web); });
        add(button, "点击打开", "Morvane网页端");
    }
    auto *layout = new QVBoxLayout(dialog.Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->addWidget(note);
    layout->addStretch();
    layout->addLayout(ways);
    layout->addStretch();
    dialog.SetBodySize({480, 300});
    dialog.ShowModal();
}
