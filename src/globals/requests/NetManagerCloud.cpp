#include "JsonNetManager.h"
#include "NetManagers.h"
#include "Server.h"
#include "SharedParameters.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/transport/IHttpClient.h"

#include <QMutex>

namespace {

// The request service: every business module asks the tax authority through it.
class TNetManagerCloud final : public TJsonNetManager {
public:
    TNetManagerCloud() : TJsonNetManager("TNetManagerCloud", "/dkdj/synfk") { ClearOldExchangeLogs(); }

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
    Parameters ParametersOf(const IHttpHead &head) override;
    bool IsAllowed(const IHttpHead &head) override;

private:
    QString MacAddresses();

    QMutex m_mutex;
    QString m_mac;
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

Parameters TNetManagerCloud::ParametersOf(const IHttpHead &head)
{
    const IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
    const LoginToken login = CurrentLoginToken(head.ACTION_CODE(), QStringLiteral("NL011"));
    Parameters parameters = {
        {"DJXH", company->DJXH()},
        {"NSRSBH", company->SWDJZH()},
        {"VERSION", head.VERSION()},
        {"REQSOURCE", RequestSource()},
        {"bsydah", Login::Now().archiveNumber},
        {"token", login.token},
        {"swjgDm", company->ZGSWJG()},
        {"xzqhDm", RequestRegion()},
        {"mac", MacAddresses()},
    };
    if (!login.kind.isEmpty())
        parameters.push_back({"dlfs", login.kind});
    return parameters;
}

// Read once, since that takes as long as a request.
QString TNetManagerCloud::MacAddresses()
{
    const QMutexLocker lock(&m_mutex);
    try {
        if (m_mac.isNull())
            m_mac = GlobalPlatformManager()->MacAddresses();
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("TNetManagerCloud.ConfigBaseParams 通过门户获取mac失败:")
                   + QString::fromUtf8(exception.what()));
    }
    return m_mac;
}

} // namespace

Ref<INetManager> NewNetManagerCloud()
{
    return Ref<INetManager>(new TNetManagerCloud);
}
