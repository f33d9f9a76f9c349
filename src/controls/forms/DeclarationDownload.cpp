#include "DeclarationDownload.h"

#include "SmsVerifyDialog.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/QueryManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"

// Done when the tax authority lets this user download.
static TDownload AskPermission()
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
        return TDownload::GivenUp;
    } else if (GetIdentityManager()->Companies()->IndexOf(company.DJXH()) < 0) {
        refusal =
            QStringLiteral("本地未查询到明细信息，如需从税务局获取明细，请授予办税权限并前往办税服务厅开通【Telqui"
                           "n数据下载】功能。");
    } else if (QString state; companies->QueryDownloadPermission(state, GlobalUIService()->GetProgressView()) != 0) {
        GlobalUIService()->ShowInfo(companies->ErrorInfo()->GetMessage());
        return TDownload::GivenUp;
    } else if (state == u"01") {
        refusal = QStringLiteral("本地未查询到明细信息，如需从税务局获取明细，请前往办税服务厅开通【Telquin数据下载】功"
                                 "能，并在使用期限内及时获取。");
    } else if (state == u"03") {
        refusal = QStringLiteral("您之前开通的【Telquin数据下载】功能已过期，如需从税务局获取明细，请前往办税服务厅重新"
                                 "开通，并在使用期限内及时获取。");
    }
    if (!refusal.isEmpty())
        GlobalUIService()->ShowInfo(refusal);
    return refusal.isEmpty() ? TDownload::Done : TDownload::NotAllowed;
}

TDownload DownloadDeclaration(const QJsonObject &declaration, const QString &reportCode,
                              const std::function<void()> &onFirstCode)
{
    IUIService &ui = *GlobalUIService();
    if (const TDownload permission = AskPermission(); permission != TDownload::Done)
        return permission;
    IIdentityManager *const identity = GetIdentityManager();
    const QString business = QStringLiteral("1");
    QString phone;
    if (identity->SendVerificationCode(business, phone, ui.GetProgressView()) != 0) {
        ui.ShowInfo(identity->ErrorInfo()->GetMessage());
        return TDownload::GivenUp;
    }
    bool isFirst = true;
    const bool isDone =
        ShowSmsVerifyDialog(phone, business, [&](const QString &code) { // a wrong one can be typed again
            if (std::exchange(isFirst, false) && onFirstCode)
                onFirstCode();
            IKRV_QueryManager *const queries = GetQueryManager();
            QJsonObject asked = declaration;
            const bool isLoaded = queries->downloadSbbmxxx(asked, code, reportCode, ui.GetProgressView()) == 0;
            if (!isLoaded)
                ui.ShowInfo(QStringLiteral("下载失败，【%1】").arg(queries->GetErrorInfo()->GetMessage()));
            return isLoaded;
        });
    return isDone ? TDownload::Done : TDownload::GivenUp;
}
