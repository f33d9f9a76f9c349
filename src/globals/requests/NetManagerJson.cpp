#include "JsonNetManager.h"
#include "NetManagers.h"
#include "Server.h"
#include "SharedParameters.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/transport/IHttpClient.h"

#include <QHash>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

// Its services have codes of their own; a business code without one is used as it is.
const QHash<QString, QString> &ServiceCodes()
{
    static const QHash<QString, QString> codes = {
        {"NL001", "J034"}, {"NL002", "J069"}, {"NL003", "J071"}, {"NL004", "J072"}, {"NL005", "J157"},
        {"NL006", "J156"}, {"NL007", "J158"}, {"NL008", "J159"}, {"NL009", "J174"}, {"NL010", "J116"},
        {"NL011", "J177"}, {"NP001", "J139"}, {"NP002", "J130"}, {"NP003", "J154"}, {"NP004", "J146"},
        {"NP005", "J162"}, {"ND001", "J134"}, {"ND002", "J135"}, {"ND003", "J136"}, {"ND004", "J138"},
        {"ND005", "J137"}, {"NM001", "J142"}, {"NM002", "J147"}, {"NM003", "J143"}, {"NM004", "J144"},
        {"NM005", "J173"}, {"NM006", "J140"}, {"NM007", "J141"}, {"NM008", "J160"}, {"NM010", "J176"},
        {"NQ001", "J093"}, {"NQ002", "J092"}, {"NO001", "J155"}, {"NO002", "J114"}, {"NO003", "J113"},
        {"NO004", "J115"}, {"NO005", "J059"}, {"NO007", "J150"}, {"NO008", "J151"}, {"NR001", "J096"},
        {"NR002", "J095"}, {"NR003", "J110"}, {"NR004", "J152"}, {"NR005", "J098"}, {"NR006", "J090"},
        {"NR007", "J091"}, {"NR008", "J153"}, {"NR009", "J097"}, {"NR010", "J128"}, {"NM009", "J148"},
        {"NR011", "J178"}, {"NA001", "J167"}, {"NA002", "J168"}, {"NA003", "J169"}, {"NA004", "J170"},
        {"NA005", "J171"}, {"NA006", "J172"}, {"NA007", "J175"},
    };
    return codes;
}

// Carries the news of the message centre and usage events, beside the request service.
class TNetManagerJson final : public TJsonNetManager {
public:
    TNetManagerJson() : TJsonNetManager("TNetManagerJson", "/dkdj/service/synfk")
    {
        ClearOldExchangeLogs();
    }

    ResultCode CheckConnection() override { return GetGlobalVars()->GetNetManager()->CheckConnection(); }
    Ref<INetInfo> NewNetInfo(const QString &code) override
    {
        const Ref<INetInfo> exchange = TJsonNetManager::NewNetInfo(ServiceCodes().value(code.toUpper(), code));
        exchange->Head()->SetIS_CRYPT(QStringLiteral("1"));
        return exchange;
    }
    bool SendHotTrackData(const QString &data) override;

protected:
    IHttpClient *Transport() override { return GetGlobalVars()->GetJsonHttpClient(); }
    void ApplyServerSettings() override;
    Parameters ParametersOf(const IHttpHead &head) override;
};

void TNetManagerJson::ApplyServerSettings()
{
    if (const auto entry = PlatformServerEntry())
        ApplyServer(*Transport(), *entry);
    ApplyProxy(*Transport());
}

Parameters TNetManagerJson::ParametersOf(const IHttpHead &head)
{
    const IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
    return {
        {"DJXH", company->DJXH()},
        {"NSRSBH", company->SWDJZH()},
        {"VERSION", head.VERSION()},
        {"REQSOURCE", RequestSource()},
        {"token", CurrentLoginToken(head.ACTION_CODE(), QStringLiteral("J177")).token},
    };
}

bool TNetManagerJson::SendHotTrackData(const QString &data)
{
    return Attempt("SendHotTrackData", false, [&] {
        const Ref<INetInfo> exchange = NewNetInfo(QStringLiteral("J161"));
        exchange->SetRequestText(data);
        exchange->Head()->SetRZXXDYNR(data);
        if (HttpPost(exchange.Get()) == 0)
            return true;
        LogMessage(QStringLiteral("[TNetManagerJson.SendHotTrackData]") + GetErrorInfo()->GetMessage());
        return false;
    });
}

} // namespace

Ref<INetManager> NewNetManagerJson()
{
    return Ref<INetManager>(new TNetManagerJson);
}
