#include "JsonNetManager.h"
#include "NetManagers.h"
#include "Server.h"
#include "SharedParameters.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/transport/IHttpClient.h"

namespace {

// The request service: every business module asks the tax authority through it.
class TNetManagerCloud final : public TJsonNetManager {
public:
    TNetManagerCloud() : TJsonNetManager("TNetManagerCloud", "Actions.ini", "/dkdj/synfk") { ClearOldExchangeLogs(); }

    ResultCode CheckConnection() override
    {
        return Attempt("CheckConnection", -1, [&] {
            ApplyServerSettings();
            IHttpClient *client = GetGlobalVars()->GetHttpClient();
            client->TestConnection();
            return client->Status();
        });
    }
    bool SendHotTrackData(const QString &) override { return true; }

protected:
    IHttpClient *Transport() override { return GetGlobalVars()->GetCloudHttpClient(); }
    void ApplyServerSettings() override;
    void ShareParameters(const IHttpHead &head) override;
    bool IsAllowed(const IHttpHead &head) override;

private:
    QString m_mac; // read once, since that takes as long as a request
};

void TNetManagerCloud::ApplyServerSettings()
{
    if (const auto entry = ReadServerEntry())
        ApplyServer(*Transport(), *entry);
    ApplyProxy(*Transport());
}

bool TNetManagerCloud::IsAllowed(const IHttpHead &head)
{
    // A company in an abnormal state may log in and look after its login, nothing else.
    const QString code = head.ACTION_CODE();
    const int number = code.startsWith(u"NL0") && code.size() == 5 ? code.mid(2).toInt() : 0;
    if (!GetGlobalVars()->GetKjywrInfo()->SFYC() || (number >= 1 && number <= 12))
        return true;
    Refuse(QStringLiteral("企业当前状态不支持通过客户端渠道办理该业务。如需办理，请前往办税服务厅处理。"));
    return false;
}

void TNetManagerCloud::ShareParameters(const IHttpHead &head)
{
    const IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
    IIdentityManager *identity = GetIdentityManager();
    const LoginToken login = CurrentLoginToken(head.ACTION_CODE(), QStringLiteral("NL011"));
    ShareParameter(QStringLiteral("DJXH"), company->DJXH());
    ShareParameter(QStringLiteral("NSRSBH"), company->SWDJZH());
    ShareParameter(QStringLiteral("VERSION"), head.VERSION());
    ShareParameter(QStringLiteral("REQSOURCE"), RequestSource());
    ShareParameter(QStringLiteral("bsydah"), identity ? identity->ArchiveNumber() : QString());
    ShareParameter(QStringLiteral("token"), login.token);
    ShareParameter(QStringLiteral("dlfs"), login.kind);
    if (login.kind.isEmpty())
        UnshareParameter(QStringLiteral("dlfs"));
    ShareParameter(QStringLiteral("swjgDm"), company->ZGSWJG());
    ShareParameter(QStringLiteral("xzqhDm"), RequestRegion());
    try {
        if (m_mac.isNull())
            m_mac = GlobalPlatformManager()->MacAddresses();
        ShareParameter(QStringLiteral("mac"), m_mac);
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("TNetManagerCloud.ConfigBaseParams 通过门户获取mac失败:")
                   + QString::fromUtf8(exception.what()));
    }
}

} // namespace

Ref<INetManager> NewNetManagerCloud()
{
    return Ref<INetManager>(new TNetManagerCloud);
}
