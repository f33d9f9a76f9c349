#include "NetManagers.h"
#include "PlainNetManager.h"
#include "Server.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/transport/IHttpClient.h"

#include <QFile>

namespace {

class TNetManagerLog final : public TPlainNetManager {
public:
    TNetManagerLog()
        : TPlainNetManager("TNetManagerLog", {"code", "code", "message", "message", "行为中心返回信息有误。"})
    { }

    ResultCode Init(const QString &) override;
    ResultCode CheckConnection() override;
    bool SendHotTrackData(const QString &data) override;

protected:
    IHttpClient *Transport() override { return GetGlobalVars()->GetLogHttpClient(); }
    bool Send(INetInfo &exchange, const QString &address, const QByteArray &body, QByteArray &reply) override;

private:
    bool m_serverApplied = false;
};

ResultCode TNetManagerLog::Init(const QString &)
{
    return Attempt("Init", -1, [&] {
        (void)CheckConnection();
        return InitTransport(*Transport());
    });
}

ResultCode TNetManagerLog::CheckConnection()
{
    if (std::exchange(m_serverApplied, true))
        return 0;
    if (const auto entry = ReadServerEntry())
        ApplyServer(*Transport(), *entry);
    ApplyProxy(*Transport());
    return 0;
}

bool TNetManagerLog::Send(INetInfo &exchange, const QString &address, const QByteArray &body, QByteArray &reply)
{
    const QString application = GetBaseFuncs()->GetValue(exchange.Params(), QStringLiteral("APPID"));
    if (application.isEmpty())
        return Transport()->PostLog(address, body, reply);
    QString params = exchange.Params();
    GetBaseFuncs()->SetValue(params, QStringLiteral("APPID"), {});
    exchange.SetParams(params);
    QString fileName;
    if (!Transport()->Fetch(address + QStringLiteral("?appid=") + application, fileName))
        return false;
    QFile file(fileName);
    const bool opened = file.open(QIODevice::ReadOnly);
    reply = file.readAll();
    file.remove();
    return opened;
}

// Nobody reads the answer; only what doesn't arrive has failed.
bool TNetManagerLog::SendHotTrackData(const QString &data)
{
    return Attempt("SendHotTrackData", false, [&] {
        const Ref<INetInfo> exchange = NewNetInfo(QStringLiteral("NL017"));
        exchange->SetRequestText(data);
        QByteArray reply;
        return Exchange(*exchange, reply) == 0;
    });
}

} // namespace

Ref<INetManager> NewNetManagerLog()
{
    return Ref<INetManager>(new TNetManagerLog);
}
