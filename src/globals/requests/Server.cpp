#include "Server.h"

#include "Integer.h"
#include "frame/Error.h"
#include "frame/Log.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/transport/IHttpClient.h"

#include <QDir>
#include <QFile>
#include <QXmlStreamReader>

static void ReadServer(QXmlStreamReader &xml, ServerEntry &entry)
{
    while (xml.readNextStartElement()) {
        const QString name = xml.name().toString();
        const QString text = xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed();
        if (name == u"SERVERIP")
            entry.server = text;
        else if (name == u"SERVERACTION")
            entry.action = text;
        else if (name == u"PORT")
            entry.port = ToInteger(text, 0);
        else if (name == u"TIMEOUT")
            entry.timeout = ToInteger(text, entry.timeout);
    }
}

// One communication entry; its name tells whether it is ours.
static QString ReadEntry(QXmlStreamReader &xml, ServerEntry &entry)
{
    QString entryName;
    bool hasServer = false;
    while (xml.readNextStartElement()) {
        if (xml.name() == u"NAME") {
            entryName = xml.readElementText(QXmlStreamReader::SkipChildElements);
        } else if (xml.name() == u"TIMEOUT") {
            entry.timeout = ToInteger(xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed(), 120);
        } else if (xml.name() == u"SERVERS" && !hasServer) {
            while (xml.readNextStartElement()) {
                if (xml.name() == u"SERVER" && !std::exchange(hasServer, true)) {
                    const int timeout = entry.timeout; // stands beside the servers
                    ReadServer(xml, entry);
                    entry.timeout = timeout;
                } else {
                    xml.skipCurrentElement();
                }
            }
        } else {
            xml.skipCurrentElement();
        }
    }
    return entryName;
}

std::optional<ServerEntry> ReadServerEntry()
{
    QFile file(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("AppComs/Net/NetCommunication.ncc"));
    if (!file.open(QIODevice::ReadOnly)) {
        LogMessage(QStringLiteral("TNetManagerCloud.GetHttpServerInfo 文件【%1】不存在。").arg(file.fileName()));
        return {};
    }
    QXmlStreamReader xml(&file);
    if (!xml.readNextStartElement() || xml.name() != u"ROOT") {
        LogMessage(QStringLiteral("TNetManagerCloud.GetHttpServerInfo 网络配置文件缺少【ROOT】节点。"));
        return {};
    }
    while (xml.readNextStartElement()) {
        if (xml.name() != u"COMMUNICATIONS") {
            xml.skipCurrentElement();
            continue;
        }
        while (xml.readNextStartElement()) {
            ServerEntry entry;
            if (ReadEntry(xml, entry).compare(u"GRSDSFSJSCOMMUNICATION", Qt::CaseInsensitive) == 0)
                return entry;
        }
        return {};
    }
    return {};
}

ServerEntry ReadRiskServerEntry()
{
    QFile file(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("AppComs/Net/SxfwCommunication.ncc"));
    if (!file.open(QIODevice::ReadOnly))
        throw Error(QStringLiteral("文件【%1】不存在。").arg(file.fileName()));
    QXmlStreamReader xml(&file);
    ServerEntry entry;
    xml.readNextStartElement();
    ReadServer(xml, entry);
    if (xml.hasError() || entry.server.isEmpty() || entry.port == 0)
        throw Error(QStringLiteral("文件【%1】内容有误。").arg(file.fileName()));
    return entry;
}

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
    if (!client.Initialise())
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
