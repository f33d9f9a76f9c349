#include "QueryReport.h"

#include "controls/forms/SmsVerifyDialog.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/LogManager.h"
#include "frame/services/QueryManager.h"
#include "income/declare/QueryFile.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QJsonArray>
#include <QJsonDocument>

// Before the details of a declaration can be seen: whether this computer has them, and otherwise whether the user may
// download them.

namespace {

void startHotTrack(const TDeclareReportInfo &record)
{
    Handle("TFrm_QueryReport.startHotTrack", [&] {
        const QJsonObject event = {{"eventid", "TELQUINP111010000001"},
                                   {"time", QString::number(QDateTime::currentMSecsSinceEpoch())},
                                   {"nsrdah", GlobalKjywrInfo()->DJXH()},
                                   {"kzzd", "1"},
                                   {"kzzd1", record.Month},
                                   {"kzzd2", record.SBQD}};
        if (ILogManager *const log = GetLogManager())
            log->SendEvents(QString::fromUtf8(QJsonDocument(QJsonArray{event}).toJson(QJsonDocument::Compact)));
    });
}

// Whether the tax authority lets this user download; otherwise he has been told why not.
bool MayDownload(const TDeclareReportInfo &record)
{
    IDKDJCompanyManager *const companies = GetDKDJCompanyManager();
    const IKjywrInfo &company = *GlobalKjywrInfo();
    QString refusal;
    if (company.FBMSBSFQY()) {
        refusal = QStringLiteral(
            "申报明细信息本地不存在，您开通了分部门功能，无法从税务局获取申报明细信息，您可前往办税服务厅查询。");
    } else if (!IsAccountLogin(companies->LoginKind())) {
        constexpr int logInAgain = 2;
        if (GlobalUIService()->ShowButtons(
                QStringLiteral("提示信息"),
                QStringLiteral(
                    "本地未查询到明细信息，如果您已开通【Telquin数据下载】功能，可以切换实名方式登录后，从税务局"
                    "获取明细。"),
                QStringLiteral(";重新登录;取消"))
            == logInAgain)
            GlobalPlatformManager()->Restart();
        return false;
    } else if (GetIdentityManager()->Companies()->IndexOf(company.DJXH()) < 0) {
        refusal =
            QStringLiteral("本地未查询到明细信息，如需从税务局获取明细，请授予办税权限并前往办税服务厅开通【Telqui"
                           "n数据下载】功能。");
    } else if (QString state; companies->QueryDownloadPermission(state, ProgressWindow()) != 0) {
        refusal = companies->ErrorInfo()->GetMessage();
    } else if (state == u"01") {
        refusal = QStringLiteral("本地未查询到明细信息，如需从税务局获取明细，请前往办税服务厅开通【Telquin数据下载】功"
                                 "能，并在使用期限内及时获取。");
    } else if (state == u"03") {
        refusal = QStringLiteral("您之前开通的【Telquin数据下载】功能已过期，如需从税务局获取明细，请前往办税服务厅重新"
                                 "开通，并在使用期限内及时获取。");
    } else if (record.BBLB.isEmpty()) {
        refusal = QStringLiteral("该业务类型报表不支持下载！");
    }
    if (!refusal.isEmpty())
        ShowInfo(refusal);
    return refusal.isEmpty();
}

// Gives the code to the tax authority; a wrong one can be typed again.
bool Download(const TDeclareReportInfo &record, const QString &code)
{
    IKRV_QueryManager *const queries = GetQueryManager();
    QJsonObject declaration = {{"SBLX", record.SBLX == QStringLiteral("更正申报") ? 1 : 0},
                               {"SBLSH", record.SBLSH},
                               {"WYSBH", ""},
                               {"SDYF", record.Month},
                               {"BBLB", record.BBLB}};
    const bool isLoaded = queries->downloadSbbmxxx(declaration, code, record.ReportCode, ProgressWindow()) == 0;
    if (!isLoaded)
        ShowInfo(QStringLiteral("下载失败，【%1】").arg(queries->GetErrorInfo()->GetMessage()));
    return isLoaded;
}

} // namespace

void TFrm_QueryReport::ShowDetail(const TDeclareReportInfo &record)
{
    if (record.SFYZ != u"1")
        return ShowInfo(
            QStringLiteral("不支持查看该笔申报记录（一般支持查看正常申报时申报日期为2019年9月及之后的申报明细）。"));
    const bool isHere = GetQueryManager()->CheckSBLSHExist(record.BBLB, record.SBLSH) == 0
        || HasDownloadedQueryFile(record.BBLB, record.Month, record.SBLSH);
    if (!isHere) {
        if (!MayDownload(record))
            return;
        IIdentityManager *const identity = GetIdentityManager();
        const QString business = QStringLiteral("1");
        QString phone;
        if (identity->SendVerificationCode(business, phone, ProgressWindow()) != 0)
            return ShowInfo(identity->ErrorInfo()->GetMessage());
        bool isTracked = false;
        if (!ShowSmsVerifyDialog(phone, business, [&](const QString &code) {
                if (!std::exchange(isTracked, true))
                    startHotTrack(record);
                return Download(record, code);
            }))
            return;
    }
    OpenShowQueryView(record);
}

void TFrm_QueryReport::ShowOperationLog(const TDeclareReportInfo &record)
{
    if (!record.BMBH.isEmpty())
        return ShowInfo(
            QStringLiteral("该笔申报是以分部门（部门编号：%1）方式申报的，不支持查询操作流水。").arg(record.BMBH));
    if (GlobalKjywrInfo()->FBMSBSFQY())
        return ShowInfo(QStringLiteral("您已开通【分部门申报】功能，不支持查询操作流水。"));
    OpenShowQueryReportCZLSView(record);
}
