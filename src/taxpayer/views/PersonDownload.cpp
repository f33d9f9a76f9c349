/*
 * Offers a company that has no persons yet a download of those it reported earlier, and carries it
 * out. The entry point first checks that the list is empty, then works through login,
 * authorisation and the bureau's permission, and the first obstacle ends the run with a message.
 * After that the user agrees, a code is sent by SMS, and the download runs inside the dialog that
 * asks for this code. The persons arrive in the shared TaxNsrManager, from which their count is
 * read before and after.
 */
#include "PersonDownload.h"

#include "controls/forms/SmsVerifyDialog.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/LogManager.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QDateTime>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

const QString Title = QStringLiteral("人员信息下载提示");

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

// Whether the company may download; otherwise the user has been told why not.
bool IsDownloadOpen()
{
    // The three tests go from the login to the query at the bureau, so the query is made only for
    // an account login whose company is in the identity's list.
    IDKDJCompanyManager *companies = GetDKDJCompanyManager();
    if (!IsAccountLogin(companies->LoginKind())) {
        constexpr int logInAgain = 2;
        const int answer = GlobalUIService()->ShowButtons(
            Title,
            QStringLiteral(
                "当前还未采集人员信息，如果您已开通【Telquin数据下载】功能，可以切换实名方式登录后，从税务局下载"
                "之前报送的人员信息。"),
            QStringLiteral(";重新登录;取消"));
        // The button text starts with an empty entry, so the first visible button is the second
        // entry and answers 2. Even after Restart the result is false, and nothing is downloaded
        // in this run.
        if (answer == logInAgain)
            GlobalPlatformManager()->Restart();
        return false;
    }
    if (GetIdentityManager()->Companies()->IndexOf(GlobalKjywrInfo()->DJXH()) < 0) {
        ShowInfo(
            QStringLiteral("当前还未采集人员信息，如需从税务局下载之前报送的人员信息，请授予办税权限并前往办税服务厅"
                           "开通【Telquin数据下载】功能。"));
        return false;
    }
    // Only "01" and "03" refuse. With any other state, an empty one included, the download goes
    // ahead as long as the query itself returned 0.
    QString state;
    if (companies->QueryDownloadPermission(state, GlobalUIService()->GetProgressView()) != 0)
        ShowInfo(companies->ErrorInfo()->GetMessage());
    else if (state == u"01")
        ShowInfo(
            QStringLiteral("当前未采集人员信息，如需从税务局下载之前报送的人员信息，请前往办税服务厅开通【Telquin数据"
                           "下载】功能，并在使用期限内及时下载。"));
    else if (state == u"03")
        ShowInfo(
            QStringLiteral("您之前开通的【Telquin数据下载】功能已过期，如需从税务局下载之前报送的人员信息，请前往办税"
                           "服务厅重新开通，并在使用期限内及时下载。"));
    else
        return true;
    return false;
}

void ReportUse()
{
    // Called for each code entered and before the download starts, so failed tries are reported
    // too. Without a log manager the download goes on unreported.
    ILogManager *log = GetLogManager();
    if (!log)
        return;
    const QJsonArray events{QJsonObject{{"eventid", "TELQUINP132010000002"},
                                        {"time", QString::number(QDateTime::currentMSecsSinceEpoch())},
                                        {"nsrdah", GlobalKjywrInfo()->DJXH()},
                                        {"kzzd", "0"}}};
    log->SendEvents(QString::fromUtf8(QJsonDocument(events).toJson(QJsonDocument::Compact)));
}

void Download(const std::function<void()> &showPersons)
{
    constexpr int yes = 2;
    const QString business = QStringLiteral("0");
    IUIService *ui = GlobalUIService();
    const int answer = ui->ShowButtons(
        Title,
        QStringLiteral(
            "当前还未采集人员信息，是否从税务局下载之前报送过【当前未离职且任职受雇类型不是其他】的人员信息？\n\n下"
            "载将视人员多少及网络环境决定时间长短，下载过程请耐心等待。"),
        QStringLiteral(";下载;取消"));
    if (answer != yes)
        return;
    IIdentityManager *identity = GetIdentityManager();
    QString phone;
    if (identity->SendVerificationCode(business, phone, ui->GetProgressView()) != 0)
        return ShowInfo(identity->ErrorInfo()->GetMessage());
    ITaxNsrManager *persons = GetTaxNsrManager();
    // The same business value must go with the sending and the checking of the code. The result is
    // true only when DownloadNsrItems returned 0; a failure is shown from within the callback.
    const bool downloaded = ShowSmsVerifyDialog(phone, business, [&](const QString &code) {
        ReportUse();
        if (persons->DownloadNsrItems(code, ui->GetProgressView()) == 0)
            return true;
        ShowInfo(QStringLiteral("下载失败，【%1】").arg(persons->GetErrorInfo()->GetMessage()));
        return false;
    });
    if (!downloaded)
        return;
    // The list loads first, so it is up to date behind the message. A download can succeed and
    // still bring nobody, hence the second count.
    showPersons();
    if (persons->GetAllNsrItems()->GetCount() == 0)
        ShowInfo(QStringLiteral("未下载到符合条件的人员信息，请确认。"));
    else
        ShowInfo(
            QStringLiteral("下载成功。如果下载的人员已离职，请填写离职日期后重新报送；如在职人员未下载到，请重新采集后"
                           "报送。已离职但仍有收入未申报的，请点击【添加】，输入其姓名和证件号码取回。"));
}

} // namespace

void OfferDownloadFromBureau(const std::function<void()> &showPersons)
{
    // IsDownloadOpen comes last because it may show messages and query the bureau; with persons
    // present, or FBMSBSFQY set, the user notices nothing.
    ITaxNsrManager *persons = GetTaxNsrManager();
    if (persons->GetAllNsrItems()->GetCount() == 0 && !GlobalKjywrInfo()->FBMSBSFQY() && IsDownloadOpen())
        Download(showPersons);
}
