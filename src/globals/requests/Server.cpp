#include "Server.h"

#include "frame/Module.h"
#include "frame/Waiting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/transport/IHttpClient.h"

#include <QDir>

std::optional<ServerEntry> PlatformServerEntry()
{
    ServerEntry entry;
    if (!GlobalPlatformManager()->SubAppServer(GlobalDKDJSubAppInfo()->Code(), entry.server, entry.action, entry.port,
                                               entry.timeout))
        return {};
    return entry;
}

void ApplyServer(IHttpClient &client, const ServerEntry &entry, const QString &action)
{
    const QString server = entry.server.trimmed();
    if (server.startsWith(u"https", Qt::CaseInsensitive)) {
        client.SetSecure(true);
        client.SetSSLMethod(GlobalSysConfig()->SSLMethod());
    }
    QString address = QStringLiteral("%1:%2").arg(server).arg(entry.port);
    if (!action.isEmpty())
        address += QLatin1Char('/') + action;
    client.SetServer(address, entry.timeout);
}

void ApplyProxy(IHttpClient &client)
{
    const IProxySettings *proxy = GlobalPlatformManager()->ProxySettings();
    if (proxy && proxy->InUse())
        client.SetProxy(proxy->Kind(), proxy->Address(), proxy->Port(), 120, proxy->User(), proxy->Password());
    else
        client.SetProxy(0, {}, 0, 0, {}, {}); // the user may have switched it off
}

int InitTransport(IHttpClient &client)
{
    if (!client.Initialise(&MayWait))
        return -1;
    client.SetAgent(QStringLiteral("TaxId=06\r\nVersion="));
    client.SetLogWhole(GetServiceFactory()->SharedValues()->Value(QStringLiteral("DeleteNetFile")) == u"FALSE");
    return 0;
}

static QString ExchangeLogs()
{
    return GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Logs/NetworkInteraction/");
}

void ApplyLogFolder(IHttpClient &client, const QString &company, const QString &code)
{
    QString folder = ExchangeLogs() + GlobalSystemBusinessInfo()->SDYF() + QLatin1Char('/');
    if (!company.isEmpty())
        folder += company + QLatin1Char('/');
    client.SetLogFolder(folder + code + QLatin1Char('/'));
}

void ClearOldExchangeLogs()
{
    QString month = GlobalSystemBusinessInfo()->KJYF();
    for (int age = 1; age <= 17; ++age) {
        month = GetBaseFuncs()->PrevPeriod(month);
        const QString folder = ExchangeLogs() + month;
        if (age > 5 && QDir(folder).exists())
            (void)GetBaseFuncs()->DeleteDirFullEx(folder);
    }
}
