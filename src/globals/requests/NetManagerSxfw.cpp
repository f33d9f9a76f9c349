#include "NetManagers.h"
#include "PlainNetManager.h"
#include "Server.h"
#include "SharedParameters.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/transport/IHttpClient.h"

namespace {

class TNetManagerSxfw final : public TPlainNetManager {
public:
    TNetManagerSxfw()
        : TPlainNetManager("TNetManagerSxfw", {"type", "code", "content", "cause", "税险系统返回信息有误。"})
    { }

    ResultCode Init(const QString &) override;
    ResultCode CheckConnection() override;

protected:
    IHttpClient *Transport() override { return GetGlobalVars()->GetSxfwHttpClient(); }
    bool Send(INetInfo &exchange, const QString &address, const QByteArray &body, QByteArray &reply) override;
};

ResultCode TNetManagerSxfw::Init(const QString &)
{
    return Attempt("Init", -1, [&] {
        (void)CheckConnection();
        return InitTransport(*Transport());
    });
}

// Without a usable file the last settings stay.
ResultCode TNetManagerSxfw::CheckConnection()
{
    try {
        ApplyServer(*Transport(), ReadRiskServerEntry());
        ApplyProxy(*Transport());
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("[TNetManagerSXFW.SetNetParam]") + QString::fromUtf8(exception.what()));
    }
    return 0;
}

bool TNetManagerSxfw::Send(INetInfo &exchange, const QString &address, const QByteArray &body, QByteArray &reply)
{
    const IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
    const Ref<ICustomerReqHeader> parameters = AsHeader(*Transport(),
                                                        {{"sfpz", exchange.Head()->SFPZ()},
                                                         {"qydjxh", company->DJXH()},
                                                         {"nsrsbh", company->SWDJZH()},
                                                         {"nsrmc", company->KJYWRMC()},
                                                         {"zgswjg", company->ZGSWJG()}});
    return Transport()->PostRisk(address, parameters.Get(), body, reply);
}

} // namespace

Ref<INetManager> NewNetManagerSxfw()
{
    return Ref<INetManager>(new TNetManagerSxfw);
}
