#include "AccountPage.h"

#include "controls/forms/WebAddress.h"
#include "controls/style/Look.h"
#include "frame/ParamText.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IUserConfig.h"

#include <QBoxLayout>
#include <QUrl>

namespace {

const QString LoginSection = QStringLiteral("Login"), LastAccount = QStringLiteral("LastAccount");

// The tax authority's web pages for accounts; an installation may have none.
void OpenWebPage(const QString &page, const QString &missing)
{
    const QString address = GetCodeDictService()->GetPelliskoDownLoadUrlCodeDict()->GetWebUrl();
    if (address.isEmpty())
        GlobalUIService()->ShowInfo(missing);
    else
        ::OpenWebPage(QUrl(address + page));
}

} // namespace

TAccountPage::TAccountPage()
    : m_account(AddEdit("edtAccount", QStringLiteral("身份证件号码/手机号码"), 60)),
      m_password(AddPassword("edtPassword", QStringLiteral("密码"), 15)), m_captcha(new TCaptchaRow("edtAccountYZM"))
{
    Add(m_captcha);
    m_captcha->Follow(m_password);
    AddLogin("btnStatic", QStringLiteral("登 录"), [this] { StaticLogin(); });

    auto *links = new QHBoxLayout;
    QPushButton *forgotten = NewLink("lblResetIdentityPassword", QStringLiteral("忘记密码"));
    connect(forgotten, &QAbstractButton::clicked, this,
            [] { OpenWebPage(QStringLiteral("/wjmm.html"), QStringLiteral("没有设置网址，请到办税服务厅办理。")); });
    QPushButton *account = NewLink("lblRegiste", QStringLiteral("立即注册"));
    connect(account, &QAbstractButton::clicked, this,
            [] { OpenWebPage(QStringLiteral("/yhzc.html"), QStringLiteral("没有设置网址，请到办税服务厅办理。")); });
    QPushButton *code = NewLink("imgQRCodeTip", QStringLiteral("扫码登录"));
    connect(code, &QAbstractButton::clicked, this, &TAccountPage::CodeWanted);
    links->addWidget(forgotten);
    links->addStretch();
    links->addWidget(code);
    links->addStretch();
    links->addWidget(account);
    Column()->addLayout(links);
    Column()->addStretch();
}

void TAccountPage::Enter(IKjywrInfo *)
{
    GetDKDJCompanyManager()->SetLoginKind(lkAccount);
    m_account->setText(GlobalUserConfig()->ReadValue(LoginSection, LastAccount, {}));
    m_password->clear();
    m_password->SetOpen(false);
    m_captcha->Restore(QStringLiteral("SysConfig"), QStringLiteral("ShowStaticDynamic"));
    m_account->text().isEmpty() ? m_account->setFocus() : m_password->setFocus();
}

void TAccountPage::StaticLogin()
{
    IIdentityManager *identity = GetIdentityManager();
    if (!m_param)
        m_param = identity->NewAccountParam();
    if (!m_param)
        return GlobalUIService()->ShowInfo(identity->ErrorInfo()->GetMessage());
    const QString account = m_account->text().trimmed();
    const QString password = m_password->text().trimmed();
    if (account.isEmpty())
        return Refuse(m_account, QStringLiteral("请输入登录账号。"));
    if (password.isEmpty())
        return Refuse(m_password, QStringLiteral("请输入密码。"));
    if (!CaptchaGiven(*m_captcha))
        return;

    QString extra = QStringLiteral("capText=;captchaId=");
    if (m_captcha->IsRequired()) {
        extra = SetParamText({}, QStringLiteral("capText"), m_captcha->Edit()->text().trimmed());
        extra = SetParamText(extra, QStringLiteral("captchaId"), identity->CaptchaId());
    }
    m_param->SetAccount(account);
    m_param->SetPassword(password);
    m_param->SetExtraText(extra);
    const bool loggedIn = identity->Login(m_param.Get(), GlobalUIService()->GetProgressView()) == 0;
    const QString message = identity->ErrorInfo()->GetMessage();
    m_captcha->Require(!loggedIn);
    if (loggedIn) {
        GlobalUserConfig()->WriteValue(LoginSection, LastAccount, account);
        GetDKDJCompanyManager()->SetLoginKind(lkAccount);
        emit LoggedIn();
        return;
    }
    GlobalUIService()->ShowInfo(message);
    m_password->setFocus();
    m_password->selectAll();
}
