/*
 * Reads server addresses from two XML files below the installation's path. ReadServerEntry goes
 * through the entries of COMMUNICATIONS until ReadEntry returns the wanted name, while
 * ReadRiskServerEntry takes the children of the root as the fields of the server. Both fill the
 * address through ReadServer. Each helper must read its element up to the end tag, or the loops of
 * its callers would go on at the wrong level.
 */
#include "ServerEntry.h"

#include "Error.h"
#include "Log.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "services/GlobalVars.h"

#include <QFile>
#include <QXmlStreamReader>

static int Seconds(const QString &text, int fallback)
{
    bool isNumber = false;
    const int seconds = text.toInt(&isNumber);
    return isNumber ? seconds : fallback;
}

static void ReadServer(QXmlStreamReader &xml, ServerEntry &entry)
{
    while (xml.readNextStartElement()) {
        // A copy, because the view that name() returns needn't survive reading on.
        const QString name = xml.name().toString();
        const QString text = xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed();
        if (name == u"SERVERIP")
            entry.server = text;
        else if (name == u"SERVERACTION")
            entry.action = text;
        else if (name == u"PORT")
            entry.port = text.toInt();
        else if (name == u"TIMEOUT")
            entry.timeout = Seconds(text, entry.timeout);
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
            entry.timeout = Seconds(xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed(), 120);
        } else if (xml.name() == u"SERVERS" && !hasServer) {
            while (xml.readNextStartElement()) {
                // The first SERVER sets hasServer, so its siblings and any later SERVERS are
                // skipped.
                if (xml.name() == u"SERVER" && !std::exchange(hasServer, true)) {
                    // A TIMEOUT inside SERVER is read but undone: with 60 beside the servers and
                    // 30 inside, 60 stays; with none beside them, the default of 120 does.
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
            // Made anew for each element, so that nothing carries over from an entry of another
            // name.
            ServerEntry entry;
            if (ReadEntry(xml, entry).compare(u"GRSDSFSJSCOMMUNICATION", Qt::CaseInsensitive) == 0)
                return entry;
        }
        // Only the first COMMUNICATIONS is searched.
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
    // The root may have any name. A file without one leaves an error in the reader, which the
    // check below turns into a raise.
    xml.readNextStartElement();
    ReadServer(xml, entry);
    // A port of 0 stands for a missing one and for one that isn't a number.
    if (xml.hasError() || entry.server.isEmpty() || entry.port == 0)
        throw Error(QStringLiteral("文件【%1】内容有误。").arg(file.fileName()));
    return entry;
}
