/*
 * Carries an offline login from the first choice of a password to the signal that lets the user
 * in. The settings page either stores a new password and emits PasswordSet, or records that none
 * is wanted and emits LoggedIn. The login page checks a typed password, counts down a lock on its
 * button and emits LoggedIn. Both pages keep no password state of their own beyond the fields: the
 * operator manager from GetCZYManager holds the password, the choices and the lock, and changes to
 * the choices reach storage through its Save. Enter must run each time a page is shown, since it
 * resets the fields.
 */
#include "OfflinePages.h"

#include "ResetPassword.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/style/Look.h"
#include "frame/services/CZYManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/PlatformManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QBoxLayout>
#include <QLabel>
#include <QTimer>

// Tells the user that an offline login works on local data and cannot report or download. False
// means that the user backed out, and the caller must then not go on.
bool ConfirmOffline()
{
    return GlobalUIService()->Confirm(
        QStringLiteral("离线登录只能查看和维护本地数据，不能进行报送和下载等业务操作。点击【确定】后可直接进入系统。"));
}

// The decision

TOfflineSettingsPage::TOfflineSettingsPage()
    : m_use(new TKRVRadioButton), m_abandon(new TKRVRadioButton), m_password(nullptr), m_again(nullptr)
{
    auto *note = new QLabel(QStringLiteral("您还未设置离线登录密码，为了保证系统的安全，建议您启用登录密码。"
                                           "登录成功之后您可以在【系统设置】的【登录密码】中修改。"));
    note->setWordWrap(true);
    Add(note);
    m_use->setText(QStringLiteral("启用登录密码"));
    m_abandon->setText(QStringLiteral("暂不启用"));
    auto *choice = new QHBoxLayout;
    choice->addWidget(m_use);
    choice->addSpacing(Look::Margin);
    choice->addWidget(m_abandon);
    choice->addStretch();
    m_use->setObjectName(QStringLiteral("rbUse"));
    m_abandon->setObjectName(QStringLiteral("rbAbandon"));
    Column()->addLayout(choice);
    m_password = AddPassword("edtpwPri", QStringLiteral("请设置登录密码"), 20);
    m_password->SetTabOnEnter(true);
    m_again = AddPassword("edtpwAgn", QStringLiteral("请再次确认登录密码"), 20);
    auto *rule = new QLabel(QStringLiteral("密码8-20位，由字母、数字和符号中的至少两种组成"));
    rule->setForegroundRole(QPalette::PlaceholderText);
    rule->setFont(Look::Font(12));
    Add(rule);
    AddLogin("btnOffineNext", QStringLiteral("确定"), [this] { Confirm(); });
    Column()->addStretch();

    // The two fields are tied in both directions, so toggling one passes the same state to the
    // other and the entries can be compared by eye.
    connect(m_password, &TPasswordEdit::Toggled, m_again, &TPasswordEdit::SetOpen);
    connect(m_again, &TPasswordEdit::Toggled, m_password, &TPasswordEdit::SetOpen);
    connect(m_use, &QAbstractButton::toggled, this, &TOfflineSettingsPage::EnablePassword);
}

void TOfflineSettingsPage::Enter(IKjywrInfo *)
{
    // A radio button emits toggled just when its state changes. If "use" is still checked from an
    // earlier visit, this line triggers nothing, so the next one has to clear and enable the
    // fields itself.
    m_use->setChecked(true);
    EnablePassword(true);
    m_password->setFocus();
}

// Clears both fields whether they are switched on or off, so text typed before a change of mind
// cannot come back or be stored later.
void TOfflineSettingsPage::EnablePassword(bool enabled)
{
    for (TPasswordEdit *edit : {m_password, m_again}) {
        edit->clear();
        edit->SetOpen(false);
        edit->setEnabled(enabled);
    }
}

// Checks from the cheapest test to the one with an effect and reports just the first failure, at
// the field it concerns. Emptiness and the stored value go by the trimmed text, but the two
// entries are compared as typed: "abc12345" and "abc12345 " count as different. SetPassword of the
// manager runs only after CheckPasswordRule has returned 0, and either one's error text is shown.
bool TOfflineSettingsPage::SetPassword()
{
    ICZYManager *operators = GetCZYManager();
    const QString password = m_password->text().trimmed();
    if (password.isEmpty())
        Refuse(m_password, QStringLiteral("请设置登录密码"));
    else if (m_again->text().trimmed().isEmpty())
        Refuse(m_again, QStringLiteral("请再次确认登录密码"));
    else if (m_password->text() != m_again->text())
        Refuse(m_again, QStringLiteral("密码不一致"));
    else if (operators->CheckPasswordRule(password) != 0 || operators->SetPassword(password) != 0)
        Refuse(m_password, operators->ErrorInfo()->GetMessage());
    else
        return true;
    return false;
}

// Nothing of the choice is recorded until the password is accepted or its absence confirmed. Each
// early return leaves the page as it is, so the user can correct the entry or choose again.
void TOfflineSettingsPage::Confirm()
{
    ICZYManager *operators = GetCZYManager();
    const bool use = m_use->isChecked();
    if (use && !SetPassword())
        return;
    if (!use
        && !GlobalUIService()->Confirm(QStringLiteral(
            "是否确定不启用登录密码？若后期需要设置登录密码，登录成功之后您可以在【系统设置】的【登录密码】"
            "中修改。")))
        return;
    // The answer and the choice are set together and then saved in one go. When Save fails, its
    // error is shown and no signal goes out, so the user stays on this page.
    operators->SetQuestionAnswered(1);
    operators->SetUsePassword(use);
    if (operators->Save() != 0)
        return GlobalUIService()->ShowInfo(operators->ErrorInfo()->GetMessage());
    // A new password has to be proved by a login with it, hence PasswordSet instead of LoggedIn.
    // Without a password there is nothing to check and the login is complete.
    if (use) {
        GlobalUIService()->ShowInfo(QStringLiteral("登录密码设置成功，请使用该密码进行登录验证。"));
        emit PasswordSet();
    } else {
        emit LoggedIn();
    }
}

// The login

TOfflineLoginPage::TOfflineLoginPage()
    : m_password(AddPassword("edtConventionPassword", QStringLiteral("请输入登录密码"), 20)),
      m_remember(new TKRVCheckBox), m_timer(new QTimer(this))
{
    m_remember->setText(QStringLiteral("记住密码"));
    Add(m_remember, "chkJZMM");
    AddLogin("btnConvention", QStringLiteral("登 录"), [this] { Login(); });
    QPushButton *forgotten = NewLink("lblForgotten", QStringLiteral("忘记登录密码？"));
    // The dialog is modal, so Enter runs after it has closed, also when it was cancelled. It
    // reloads the remembered password and the lock state from the manager.
    connect(forgotten, &QAbstractButton::clicked, this, [this] {
        ShowResetPassword(window());
        Enter(nullptr); // the password of before counts no more
    });
    Column()->addWidget(forgotten, 0, Qt::AlignLeft);
    Column()->addStretch();
    m_timer->setInterval(1000);
    connect(m_timer, &QTimer::timeout, this, &TOfflineLoginPage::AllowLogin);
}

// The check box is set first because the next field depends on it: a remembered password is
// decoded and filled in just when the box is ticked, otherwise the field is emptied.
void TOfflineLoginPage::Enter(IKjywrInfo *)
{
    ICZYManager *operators = GetCZYManager();
    m_remember->setChecked(operators->RememberPassword());
    m_password->SetOpen(false);
    m_password->setText(m_remember->isChecked() ? GetPlatformManager()->DecodePassword(operators->RememberedPassword())
                                                : QString());
    // A lock from an earlier attempt may still hold, so the button must show it at once and not
    // after the first tick of the timer.
    AllowLogin();
    m_password->setFocus();
}

// Runs on entry and then once a second while a lock holds. With 125 seconds left the button reads
// 2 minutes (125 / 60) and 5 seconds (125 % 60) and is disabled; at 0 it gets its usual caption
// back and the timer stops. The timer is started just when it is idle, because starting a running
// QTimer would begin its interval anew.
void TOfflineLoginPage::AllowLogin()
{
    const int seconds = GetCZYManager()->LockSeconds();
    LoginButton()->setText(seconds > 0 ? QStringLiteral("%1分%2秒后重新登录").arg(seconds / 60).arg(seconds % 60)
                                       : QStringLiteral("登 录"));
    LoginButton()->setEnabled(seconds == 0);
    if (seconds == 0)
        m_timer->stop();
    else if (!m_timer->isActive())
        m_timer->start();
}

void TOfflineLoginPage::Login()
{
    ICZYManager *operators = GetCZYManager();
    operators->SetRememberPassword(m_remember->isChecked());
    if (operators->VerifyLogin(m_password->text().trimmed()) == -1) {
        // Asked after the failed check, so that the attempt just made is counted. With 3 left the
        // message names 3 more chances; with 0 it announces the lock.
        const int tries = operators->TriesLeft();
        Refuse(m_password,
               tries > 0 ? QStringLiteral("密码错误！您还有%1次机会。").arg(tries)
                         : QStringLiteral("抱歉，您的登录密码已输错5次，系统登录将锁定，请5分钟后重试"));
        // The wrong password stays selected, so the next key typed replaces it.
        m_password->selectAll();
        return;
    }
    if (operators->Save() != 0)
        LogMessage(QStringLiteral("[Tfrm_LoginViewer.btnConventionClick]") + operators->ErrorInfo()->GetMessage());
    else if (!ConfirmOffline())
        return;
    emit LoggedIn();
}
