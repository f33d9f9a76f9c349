/*
 * Asks for a text message code and lets the caller try it while the dialog is still open. Verify
 * checks the form of the code and passes it to use; only when that returns true does the dialog
 * close with success. After a refusal the user can correct the code, or have a new one sent once
 * the countdown in Tick has run out. The first code must be sent by the caller, because the dialog
 * sends one only on a click.
 */
#include "SmsVerifyDialog.h"

#include "CustomedDlg.h"
#include "WebAddress.h"
#include "controls/fields/KRVEdit.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QFormLayout>
#include <QLabel>
#include <QRegularExpression>
#include <QTimer>
#include <QUrl>

namespace {

constexpr int SecondsToWait = 60; // before another code can be sent

class TFrm_SBMMEdit final : public Tfrm_CustomedDlg {
public:
    TFrm_SBMMEdit(const QString &phone, const QString &business, const std::function<bool(const QString &)> &use);

private:
    void Tick();
    void SendAgain();
    void Verify();

    const QString m_business;
    // Called once for each confirmed code of six digits. It must not be empty, and what it refers
    // to has to live until ShowModal returns.
    const std::function<bool(const QString &code)> m_use;
    TKRVEdit *m_code;
    TKRVSpeedButton *m_send;
    QTimer m_timer;
    int m_seconds = SecondsToWait;
};

TFrm_SBMMEdit::TFrm_SBMMEdit(const QString &phone, const QString &business,
                             const std::function<bool(const QString &)> &use)
    : m_business(business), m_use(use), m_code(new TKRVEdit), m_send(new TKRVSpeedButton)
{
    setWindowTitle(QStringLiteral("安全验证"));
    auto *note =
        new QLabel(QStringLiteral("本次操作需要从税务局获取数据，请先进行安全验证，已为您发送安全验证短信到下方"
                                  "手机号，请在下方输入框中填写您收到的验证码进行验证。"));
    note->setWordWrap(true);
    m_code->setObjectName(QStringLiteral("edtCode"));
    m_code->setMaxLength(6);
    m_code->SetTabOnEnter(false); // the default button instead
    m_send->setObjectName(QStringLiteral("btnSend"));
    m_send->SetButtonKind(TKRVSpeedButton::mbkCancel);
    m_send->setMinimumWidth(130);
    auto *code = new QHBoxLayout;
    code->setSpacing(Look::Gap);
    code->addWidget(m_code, 1);
    code->addWidget(m_send);
    auto *other = new QLabel(QStringLiteral("若您的手机号已更换，无法收到验证码，请点击<a href='#'>更换手机号码</a>"));
    other->setTextFormat(Qt::RichText);
    // The setter replaces the earlier flags, so the mouse has to be named along with the keyboard.
    other->setTextInteractionFlags(Qt::LinksAccessibleByMouse | Qt::LinksAccessibleByKeyboard);

    auto *layout = new QFormLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->setVerticalSpacing(2 * Look::Gap);
    layout->addRow(note);
    auto *number = new QLabel(phone);
    // Keeps the label from reading any part of the text as markup.
    number->setTextFormat(Qt::PlainText);
    layout->addRow(QStringLiteral("手机号："), number);
    layout->addRow(QStringLiteral("短信验证码："), code);
    layout->addRow(other);
    SetBodySize({460, 220});
    connect(AddButton("btnSave", QStringLiteral("验证")), &QAbstractButton::clicked, this, &TFrm_SBMMEdit::Verify);
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    connect(m_send, &QAbstractButton::clicked, this, &TFrm_SBMMEdit::SendAgain);
    connect(other, &QLabel::linkActivated, this, [] {
        const QString address = GetPelliskoDownLoadUrlCodeDict()->GetWebUrl();
        if (address.isEmpty())
            GlobalUIService()->ShowInfo(QStringLiteral("没有设置网址，请到办税服务厅办理。"));
        else
            OpenWebPage(QUrl(address));
    });
    connect(&m_timer, &QTimer::timeout, this, &TFrm_SBMMEdit::Tick);
    m_timer.start(1000);
    Tick();
    m_code->setFocus();
}

void TFrm_SBMMEdit::Tick()
{
    // The old value decides: a call that finds 1 shows 0 s with the button still locked, and the
    // next one, a second later, releases it.
    const bool mayAsk = m_seconds <= 0;
    --m_seconds;
    m_send->setEnabled(mayAsk);
    m_send->setText(mayAsk ? QStringLiteral("再次获取") : QStringLiteral("再次获取（%1 s）").arg(m_seconds));
    if (mayAsk)
        m_timer.stop();
}

void TFrm_SBMMEdit::SendAgain()
{
    IIdentityManager *identity = GetIdentityManager();
    QString phone;
    if (identity->SendVerificationCode(m_business, phone, GlobalUIService()->GetProgressView()) != 0)
        return GlobalUIService()->ShowInfo(identity->ErrorInfo()->GetMessage());
    // Must be set before Tick runs. With the -1 left from the last countdown, Tick would release
    // the button and stop the timer again.
    m_seconds = SecondsToWait;
    m_timer.start();
    Tick();
}

void TFrm_SBMMEdit::Verify()
{
    static const QRegularExpression digits(QStringLiteral("^[0-9]{6}$"));
    const bool isCode = digits.match(m_code->text()).hasMatch();
    // A malformed code never reaches m_use. For a refused one no message is shown here, so m_use
    // itself has to tell the user why.
    if (isCode && m_use(m_code->text()))
        return accept();
    if (!isCode)
        GlobalUIService()->ShowInfo(QStringLiteral("手机验证码需为6位数字"));
    // Selects the code so that the next digit typed replaces it.
    m_code->setFocus();
    m_code->selectAll();
}

} // namespace

bool ShowSmsVerifyDialog(const QString &phone, const QString &business,
                         const std::function<bool(const QString &code)> &use)
{
    // The temporary dialog lives until the end of the statement, thus for the whole modal run.
    return TFrm_SBMMEdit(phone, business, use).ShowModal() == mrOk;
}
