#include "FileExchange.h"
#include "NetManagerBase.h"
#include "NetManagers.h"
#include "Server.h"
#include "SharedParameters.h"
#include "Waiting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/transport/IHttpClient.h"

namespace {

// Exchanges of header fields and files over the default transport, which it sets up for the whole process.
class TNetManager final : public TNetManagerBase {
public:
    TNetManager() : TNetManagerBase("TNetManager", "/dkdj/service/synfk") { }

    ResultCode Init(const QString &) override;
    ResultCode CheckConnection() override;
    ResultCode HttpPost(INetInfo *exchange) override;

protected:
    void InitNetInfo(INetInfo &exchange, const QString &code) override
    {
        TNetManagerBase::InitNetInfo(exchange, code);
        exchange.Head()->SetIS_CRYPT(QStringLiteral("1"));
    }

private:
    static IHttpClient &Transport() { return *GetGlobalVars()->GetHttpClient(); }
    static void ApplyServerSettings();
    int SendOnce(INetInfo &exchange, FileExchange::Kind kind);
    int SubmitAndPoll(INetInfo &exchange);
};

void TNetManager::ApplyServerSettings()
{
    if (const auto entry = PlatformServerEntry())
        ApplyServer(Transport(), *entry, entry->action.trimmed());
    ApplyProxy(Transport());
}

ResultCode TNetManager::Init(const QString &)
{
    return Attempt("Init", -1, [&] {
        ApplyServerSettings();
        return InitTransport(Transport());
    });
}

ResultCode TNetManager::CheckConnection()
{
    return Attempt("CheckConnection", -1, [&] {
        ApplyServerSettings();
        Transport().TestConnection();
        return Transport().Status();
    });
}

// What a failure means for the request, as in the other managers.
static void SetOutcome(INetInfo &exchange, const char *outcome)
{
    QString params = exchange.Params();
    GetBaseFuncs()->SetValue(params, QStringLiteral("NETERROR"), QLatin1String(outcome));
    exchange.SetParams(params);
}

ResultCode TNetManager::HttpPost(INetInfo *exchange)
{
    return Attempt("HttpPost", -1, [&] {
        SetOutcome(*exchange, "BUSINESS"); // nothing has left yet
        if (IsOfflineLogin())
            return RefuseOffline();
        LogMessage(QStringLiteral("开始连税局网站..."));
        if (CheckConnection() != 0)
            return Refuse(QStringLiteral("连接税务局受理服务器失败！"));
        LogMessage(QStringLiteral("连税局网站成功..."));
        const QString polling = exchange->Head()->YBFK();
        if (polling == u"1")
            return SubmitAndPoll(*exchange);
        if (polling == u"2")
            return SendOnce(*exchange, FileExchange::Kind::Submission);
        return SendOnce(*exchange, polling == u"3" ? FileExchange::Kind::Feedback : FileExchange::Kind::Plain);
    });
}

int TNetManager::SubmitAndPoll(INetInfo &exchange)
{
    int result = SendOnce(exchange, FileExchange::Kind::Submission);
    if (result == -1)
        return -1;
    // With these codes the server has not taken the submission.
    if (result == 8001 || result == 9001 || result == 9002 || result == 9999) {
        LogMessage(QStringLiteral("[TNetManager.HttpPost]第一次请求反馈错误：%1").arg(result));
        return result;
    }
    for (int polls = exchange.Head()->YBQQCS() - 1; polls > 0; --polls) {
        WaitWithProgress(exchange.Head()->YBFKSJ() * 1000, true);
        result = SendOnce(exchange, FileExchange::Kind::Feedback);
        if (result == 0)
            break;
    }
    return result;
}

int TNetManager::SendOnce(INetInfo &exchange, FileExchange::Kind kind)
{
    FileExchange files(exchange, *GetErrorInfo());
    if (files.BuildRequest(kind) != 0)
        return -1;
    const IHttpHead &head = *exchange.Head();
    LogMessage(QStringLiteral("请求/响应码（ACTION_CODE）：%1").arg(head.ACTION_CODE()));
    LogMessage(QStringLiteral("扣缴义务人编码（SENDER ACTION_CODE）：%1").arg(head.SENDER()));
    IHttpClient &transport = Transport();
    transport.ReplyHeaders()->Clear();
    ApplyLogFolder(transport, head.SENDER(), head.ACTION_CODE());
    SetOutcome(exchange, kind == FileExchange::Kind::Feedback ? "POLL" : "");
    if (!transport.PostFields(transport.CustomHeaders(), transport.ReplyHeaders()))
        return transport.Status() == 0 ? -1 : transport.Status();
    LogMessage(QStringLiteral("POST数据成功"));
    return files.ReadReply() == 0 ? files.ReadOutcome() : -1;
}

} // namespace

Ref<INetManager> NewNetManager()
{
    return Ref<INetManager>(new TNetManager);
}
