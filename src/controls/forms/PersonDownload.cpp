/*
 * Lets a company with an empty register fetch its persons from the tax authority.
 * OfferDownloadFromBureau checks the conditions, then Download gets the user's consent, has a code
 * sent by text message, takes it from the dialog and hands it to the manager of the persons. The
 * dialog looks only at the form of the code; whether it is right shows when DownloadNsrItems uses
 * it. A failure to send the code or to download, like a refusal by the user, ends the run.
 */
#include "PersonDownload.h"

#include "CustomedDlg.h"
#include "controls/fields/KRVEdit.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/LogManager.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/IErrorInfo.h"
#include "interfaces/IKjywrInfo.h"
#include "interfaces/IPlatformManager.h"
#include "interfaces/IUIService.h"

#include <QDesktopServices>
#include <QFormLayout>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QRegularExpression>
#include <QTimer>
#include <QUrl>

namespace {

constexpr int SecondsToWait = 60; // before another code can be sent
const QString Title = QStringLiteral("人员信息下载提示");

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

// Accepts as soon as six digits are confirmed and leaves the use of the code to the caller. The
// send button is locked while m_seconds counts down, which starts with the dialog, for the code
// the caller has sent, and again after each successful sending from here.
class TFrm_SBMMEdit final : public Tfrm_CustomedDlg {
public:
    TFrm_SBMMEdit(const QString &phone, const QString &business);

    QString Code() const { return m_code->text(); }

private:
    void Tick();
    void SendAgain();
    void Verify();

    const QString m_business;
    TKRVEdit *m_code;
    TKRVSpeedButton *m_send;
    QTimer m_timer;
    // Falls to -1 when the button is released; SendAgain sets it back.
    int m_seconds = SecondsToWait;
};

TFrm_SBMMEdit::TFrm_SBMMEdit(const QString &phone, const QString &business)
    : m_business(business), m_code(new TKRVEdit), m_send(new TKRVSpeedButton)
{
    setWindowTitle(QStringLiteral("安全验证"));
    auto *note =
        new QLabel(QStringLiteral("本次操作需要从税务局端获取数据，请先进行安全验证，已为您发送安全验证短信到下方"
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
    // The link's target is only a placeholder. The click arrives as linkActivated, where the real
    // address is looked up.
    auto *other = new QLabel(QStringLiteral("若您的手机号已更换，无法收到验证码，请点击<a href='#'>更换手机号码</a>"));

    auto *layout = new QFormLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->setVerticalSpacing(2 * Look::Gap);
    layout->addRow(note);
    layout->addRow(QStringLiteral("手机号："), new QLabel(phone));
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
            ShowInfo(QStringLiteral("当前修改密码URL为空，无法打开对应网站。"));
        else
            QDesktopServices::openUrl(QUrl(address));
    });
    connect(&m_timer, &QTimer::timeout, this, &TFrm_SBMMEdit::Tick);
    m_timer.start(1000);
    // Called at once so that the button starts out locked; the timer's first signal comes a second
    // later.
    Tick();
    m_code->setFocus();
}

void TFrm_SBMMEdit::Tick()
{
    // Tested before the count goes down: the first call turns 60 into 59 and shows 59. The call
    // that finds 0, 60 seconds after the first, unlocks the button and stops the timer.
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
    // A failure leaves the count run out and the button enabled, so the user can try again at
    // once.
    if (identity->SendVerificationCode(m_business, phone, GlobalUIService()->GetProgressView()) != 0)
        return ShowInfo(identity->ErrorInfo()->GetMessage());
    m_seconds = SecondsToWait;
    m_timer.start();
    Tick();
}

void TFrm_SBMMEdit::Verify()
{
    static const QRegularExpression digits(QStringLiteral("^[0-9]{6}$"));
    if (digits.match(Code()).hasMatch())
        accept();
    else
        ShowInfo(QStringLiteral("手机验证码需为6位数字"));
}

// Whether the company may download; otherwise the user has been told why not.
bool IsDownloadOpen()
{
    // The login kind and the company list are looked at first; the permission is queried only when
    // both fit.
    IDKDJCompanyManager *companies = GetDKDJCompanyManager();
    if (!IsAccountLogin(companies->LoginKind())) {
        constexpr int logInAgain = 2;
        // Answers count from 1 over the captions. The empty first caption takes number 1, so 重新登录
        // is 2.
        const int answer = GlobalUIService()->ShowButtons(
            Title,
            QStringLiteral(
                "当前还未采集人员信息，如果您已开通【Telquin数据下载】功能，可以切换实名方式登录后，从税务局端下载"
                "之前报送的人员信息。"),
            QStringLiteral(";重新登录;取消"));
        if (answer == logInAgain)
            GlobalPlatformManager()->Restart();
        // False after Restart too, so that the caller doesn't go on with the download under the
        // old login.
        return false;
    }
    if (GetIdentityManager()->Companies()->IndexOf(GlobalKjywrInfo()->DJXH()) < 0) {
        ShowInfo(
            QStringLiteral("当前还未采集人员信息，如需从税务局端下载之前报送的人员信息，请授予办税权限并前往办税服务厅"
                           "开通【Telquin数据下载】功能。"));
        return false;
    }
    // A failed query counts as closed. Of the states, only 01 and 03 close the download; with any
    // other the function returns true.
    QString state;
    if (companies->QueryDownloadPermission(state, GlobalUIService()->GetProgressView()) != 0)
        ShowInfo(companies->ErrorInfo()->GetMessage());
    else if (state == u"01")
        ShowInfo(
            QStringLiteral("当前未采集人员信息，如需从税务局端下载之前报送的人员信息，请前往办税服务厅开通【Telquin数据"
                           "下载】功能，并在使用期限内及时下载。"));
    else if (state == u"03")
        ShowInfo(
            QStringLiteral("您之前开通的【Telquin数据下载】功能已过期，如需从税务局端下载之前报送的人员信息，请前往办税"
                           "服务厅重新开通，并在使用期限内及时下载。"));
    else
        return true;
    return false;
}

void ReportUse()
{
    ILogManager *log = GetLogManager();
    // The report is optional: without a log manager the download goes on.
    if (!log)
        return;
    // A list with a single event, whose time is in milliseconds since 1970, written as text.
    const QJsonArray events{QJsonObject{{"eventid", "TELQUINP132010000002"},
                                        {"time", QString::number(QDateTime::currentMSecsSinceEpoch())},
                                        {"nsrdah", GlobalKjywrInfo()->DJXH()},
                                        {"kzzd", "0"}}};
    log->SendEvents(QString::fromUtf8(QJsonDocument(events).toJson(QJsonDocument::Compact)));
}

void Download(const std::function<void()> &showPersons)
{
    constexpr int yes = 2;
    // Goes to the first sending and, through the dialog, to each later one, so that all of them
    // are for the same business.
    const QString business = QStringLiteral("0");
    IUIService *ui = GlobalUIService();
    const int answer = ui->ShowButtons(
        Title,
        QStringLiteral(
            "当前还未采集人员信息,是否从税务局端下载之前报送过【当前未离职且任职受雇类型不是其他】的人员信息？\n\n下"
            "载将视人员多少及网络环境决定时间长短，下载过程请耐心等待......"),
        QStringLiteral(";下载;取消"));
    if (answer != yes)
        return;
    IIdentityManager *identity = GetIdentityManager();
    QString phone;
    QString code;
    // Sending comes before the dialog because it also fills in the phone number shown there.
    if (identity->SendVerificationCode(business, phone, ui->GetProgressView()) != 0)
        return ShowInfo(identity->ErrorInfo()->GetMessage());
    if (!ShowSmsVerifyDialog(phone, business, code))
        return;
    ReportUse();
    ITaxNsrManager *persons = GetTaxNsrManager();
    // On failure the function returns before showPersons, so the list isn't loaded again.
    if (persons->DownloadNsrItems(code, ui->GetProgressView()) != 0)
        return ShowInfo(QStringLiteral("下载失败，【%1】").arg(persons->GetErrorInfo()->GetMessage()));
    showPersons();
    // A download can succeed and still bring nobody, so the persons are counted once more.
    if (persons->GetAllNsrItems()->GetCount() == 0)
        ShowInfo(QStringLiteral("未下载到符合条件的人员信息，请确认。"));
    else
        ShowInfo(
            QStringLiteral("下载成功。如果下载的人员已离职，请填写离职日期后重新报送；如在职人员未下载到，请重新采集后"
                           "报送。 "));
}

} // namespace

// The code is handed back after a cancel too, so callers must go by the result. It has to be read
// here, before the dialog and its edit box are destroyed.
bool ShowSmsVerifyDialog(const QString &phone, const QString &business, QString &code)
{
    TFrm_SBMMEdit dialog(phone, business);
    const bool verified = dialog.ShowModal() == mrOk;
    code = dialog.Code();
    return verified;
}

void OfferDownloadFromBureau(const std::function<void()> &showPersons)
{
    ITaxNsrManager *persons = GetTaxNsrManager();
    // The order matters: IsDownloadOpen may show messages and query the service, so it comes last,
    // only for a company that has no persons and for which FBMSBSFQY is false.
    if (persons->GetAllNsrItems()->GetCount() == 0 && !GlobalKjywrInfo()->FBMSBSFQY() && IsDownloadOpen())
        Download(showPersons);
}
