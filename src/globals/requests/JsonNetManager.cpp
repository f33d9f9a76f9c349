#include "JsonNetManager.h"

#include "Server.h"
#include "SharedParameters.h"
#include "Waiting.h"
#include "frame/Ask.h"
#include "frame/Painting.h"
#include "frame/Secrets.h"
#include "frame/Waiting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/transport/IHttpClient.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QJsonDocument>
#include <QJsonObject>
#include <QScopedValueRollback>
#include <QThread>

// The lamp in the main window follows the user's own requests.
static void ShowConnection(bool works)
{
    static bool shown = true;
    if (!qApp || QThread::currentThread() != qApp->thread() || std::exchange(shown, works) == works)
        return;
    if (IPlatformManager *const platform = GlobalPlatformManager())
        platform->SetNavigationIcon(QStringLiteral("Connection"), works ? QString() : QStringLiteral("lost"));
}

static const QString ReplyText = QStringLiteral("税务局返回信息有误。");

namespace {

void SetParam(INetInfo &exchange, const char *name, const QString &value)
{
    QString params = exchange.Params();
    GetBaseFuncs()->SetValue(params, QString::fromLatin1(name), value);
    exchange.SetParams(params);
}

// Works on the text, since a JSON reader would round long numbers.
QString WithSerialNumber(const QString &request, const QJsonDocument &document, const QString &number)
{
    static const QString member = QStringLiteral("yblsh");
    if (!document.isObject())
        return request;
    QJsonObject object = document.object();
    if (object.value(member) == number) // it goes out once more
        return request;
    if (object.contains(member)) {
        object.insert(member, number);
        return QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
    }
    QString text = request;
    text.insert(text.indexOf(QLatin1Char('{')) + 1,
                QStringLiteral("\"yblsh\":\"%1\"%2").arg(number, object.isEmpty() ? QString() : QStringLiteral(",")));
    return text;
}

} // namespace

ResultCode TJsonNetManager::Init(const QString &)
{
    return Attempt("Init", -1, [&] {
        ApplyServerSettings();
        return InitTransport(*Transport());
    });
}

ResultCode TJsonNetManager::HttpPost(INetInfo *exchange)
{
    return Attempt("HttpPost", -1, [&] {
        const int result = PostOnce(*exchange);
        if (!HasLoggedInAgain(*exchange))
            return result == 0 ? CheckAnswer(*exchange) : result;
        // What was refused for an old login has not been looked at, so it may be sent again.
        exchange->SetErrorCode({});
        GetErrorInfo()->Clear();
        const bool isTaken = GetBaseFuncs()->GetValue(exchange->Params(), QStringLiteral("NETERROR")) == u"POLL";
        const int repeated = isTaken ? Poll(*exchange) : PostOnce(*exchange);
        return repeated == 0 ? CheckAnswer(*exchange) : repeated;
    });
}

// A success that lacks what it was asked for would be taken for nothing, or for zero. What the tax authority says in
// place of an answer is left to who has asked.
int TJsonNetManager::CheckAnswer(const INetInfo &exchange)
{
    const QJsonObject reply = exchange.ResponseJson().object();
    const QJsonValue data = reply[u"data"];
    const auto says = [&](const char *name) {
        return !GetBaseFuncs()->GetJsonStr(reply, QString::fromLatin1(name)).isEmpty();
    };
    if (says("errorCode") || ((data.isNull() || data.isUndefined()) && says("errorMessage")))
        return 0;
    const QString missing = Promise(exchange.Head()->ACTION_CODE()).Missing(data);
    if (missing.isEmpty())
        return 0;
    LogMessage(QStringLiteral("[%1]反馈报文缺少：%2").arg(exchange.Head()->ACTION_CODE(), missing));
    return Refuse(UnreadableAnswer);
}

int TJsonNetManager::PostOnce(INetInfo &exchange)
{
    if (IsOfflineLogin())
        return RefuseOffline();
    if (!IsAllowed(*exchange.Head()))
        return -1;
    return exchange.Head()->YBFK() == u"1" ? PostAndPoll(exchange) : Post(exchange, Kind::Plain);
}

int TJsonNetManager::PostAndPoll(INetInfo &exchange)
{
    const int result = Post(exchange, Kind::Submission);
    return result != 0 ? result : Poll(exchange);
}

int TJsonNetManager::Poll(INetInfo &exchange)
{
    const IHttpHead &head = *exchange.Head();
    const QDeadlineTimer end(WaitLimit ? WaitLimit->seconds * 1000 : -1);
    int result = 0;
    for (int polls = head.YBQQCS() - 1; polls > 0; --polls) {
        WaitWithProgress(head.YBFKSJ() * 1000, head.ACTION_CODE() != u"J062");
        if (end.hasExpired())
            WaitLimit->isOver = true;
        if (Post(exchange, Kind::Poll) != 0)
            return -1;
        const PollState state = ReadPollReply(exchange, "HttpPost");
        if (state == PollState::Done)
            return 0;
        if (state == PollState::Failed)
            return -1;
        result = -1;
    }
    return result;
}

int TJsonNetManager::Post(INetInfo &exchange, Kind kind)
{
    SetParam(exchange, "NETERROR", QStringLiteral("BUSINESS"));
    QByteArray body;
    if (BuildRequest(exchange, kind, body) != 0)
        return -1;
    const QString address = PrepareTransport(*exchange.Head(), kind);
    SetParam(exchange, "NETERROR", kind == Kind::Poll ? QStringLiteral("POLL") : QString());
    QByteArray reply;
    const Ref<ICustomerReqHeader> parameters = NewParameters(*exchange.Head());
    bool hasLeft = false;
    const bool isAnswered = Transport()->Post(address, parameters.Get(), exchange.Head()->GethttpHeader(), body, reply,
                                              &hasLeft, WaitLimit.get());
    if (MayWait() && !(WaitLimit && WaitLimit->isOver)) // what was given up tells nothing
        ShowConnection(isAnswered);
    if (!isAnswered) {
        if (WaitLimit)
            WaitLimit->isOver = true;
        if (!hasLeft && kind != Kind::Poll)
            SetParam(exchange, "NETERROR", QStringLiteral("BUSINESS"));
        LogMessage(QStringLiteral("POST请求失败:") + address);
        return Refuse(WhyUnanswered());
    }
    return ReadReply(exchange, reply);
}

int TJsonNetManager::BuildRequest(INetInfo &exchange, Kind kind, QByteArray &body)
{
    const IHttpHead &head = *exchange.Head();
    if (head.JSONUrl().trimmed().isEmpty())
        return Refuse(QStringLiteral("JSON请求配置地址为空！"));
    const QJsonDocument request = exchange.RequestJson();
    if (request.isNull())
        return Refuse(QStringLiteral("JSON请求字符串不合法！"));
    if (kind == Kind::Submission)
        exchange.SetRequestText(WithSerialNumber(exchange.RequestText(), request, head.YBLSH()));
    else if (kind == Kind::Poll)
        exchange.SetRequestText(QStringLiteral("{\"yblsh\":\"%1\"}").arg(head.YBLSH()));
    body = exchange.RequestText().toUtf8();
    LogMessage(QStringLiteral("请求ID：%1\nJSon请求URL：%2\n加密方式：%3\n扣缴义务人编码：%4")
                   .arg(head.ACTION_CODE(), kind == Kind::Poll ? head.JSONUrlFK() : head.JSONUrl(), head.SJJMFS(),
                        GetGlobalVars()->GetKjywrInfo()->KJYWRBM()));
    return 0;
}

Ref<ICustomerReqHeader> TJsonNetManager::NewParameters(const IHttpHead &head)
{
    const Parameters parameters = ParametersOf(head);
    if (IsMainThread())
        ShowParameters(parameters);
    return AsHeader(*Transport(), parameters);
}

QString TJsonNetManager::PrepareTransport(const IHttpHead &head, Kind kind)
{
    IHttpClient *transport = Transport();
    ApplyLogFolder(*transport, GetGlobalVars()->GetKjywrInfo()->KJYWRBM(), head.ACTION_CODE());
    return transport->BaseAddress() + (kind == Kind::Poll ? head.JSONUrlFK() : head.JSONUrl());
}

int TJsonNetManager::ReadReply(INetInfo &exchange, const QByteArray &reply)
{
    QJsonObject object;
    const auto read = [&] {
        exchange.SetResponseText(QString::fromUtf8(reply));
        const QJsonDocument document = exchange.ResponseJson();
        if (!document.isObject())
            exchange.SetResponseText({});
        object = document.object();
    };
    constexpr qsizetype large = 1 << 22; // takes long enough to hold up the windows
    if (reply.size() > large && IsMainThread())
        PaintDuring(read);
    else
        read();
    const auto member = [&](const char *name) { return GetBaseFuncs()->GetJsonStr(object, QString::fromLatin1(name)); };
    if (object.value(u"type") == QLatin1String("SUCCESS"))
        return 0;
    exchange.SetErrorCode(member("errorCode"));
    exchange.SetErrorMessage(member("errorMessage"));
    exchange.SetErrorReason(member("reason"));
    if (!exchange.ErrorMessage().isEmpty())
        return Refuse(exchange.ErrorMessage());
    LogMessage(QStringLiteral("局端返回信息有误:") + QString::fromUtf8(WithoutSecrets(reply)));
    return Refuse(ReplyText);
}

TJsonNetManager::PollState TJsonNetManager::ReadPollReply(INetInfo &exchange, const char *operation)
{
    const QJsonObject reply = exchange.ResponseJson().object();
    exchange.SetErrorCode(GetBaseFuncs()->GetJsonStr(reply, QStringLiteral("errorCode")));
    exchange.SetErrorMessage(GetBaseFuncs()->GetJsonStr(reply, QStringLiteral("errorMessage")));
    exchange.SetErrorReason(GetBaseFuncs()->GetJsonStr(reply, QStringLiteral("reason")));
    if (exchange.ErrorCode().isEmpty()) {
        GetErrorInfo()->Clear();
        return PollState::Done;
    }
    Refuse(exchange.ErrorMessage());
    const bool processing = exchange.ErrorCode() == u"10042";
    const QString text =
        processing ? QStringLiteral("[%1]异步请求反馈正在处理中：%2") : QStringLiteral("[%1]异步请求反馈错误：%2");
    LogMessage(text.arg(Name(operation), exchange.ErrorMessage()));
    return processing ? PollState::Processing : PollState::Failed;
}

int TJsonNetManager::RefuseToken(const INetInfo &exchange)
{
    return Refuse(exchange.ErrorMessage().isEmpty()
                      ? QStringLiteral("错误代码【%1】，令牌失效。").arg(exchange.ErrorCode())
                      : exchange.ErrorMessage());
}

// The work stays open behind the login.
bool TJsonNetManager::HasLoggedInAgain(const INetInfo &exchange)
{
    if (!IsLoginExpired(exchange.ErrorCode()))
        return false;
    RefuseToken(exchange);
    if (!IsMainThread() || GetBaseFuncs()->GetValue(exchange.Params(), QStringLiteral("IgnoreToken")) == u"true")
        return false;
    const QScopedValueRollback patient(WaitLimit, {}); // to log in takes its time
    const int answer = GlobalUIService()->ShowButtons(
        QStringLiteral("提示"), QStringLiteral("您的登录已超时，请重新登录。"), QStringLiteral(";确定;"));
    QString parameters;
    return answer == 2 && GlobalPlatformManager()->RunFunction(QStringLiteral("01010-01-02"), parameters)
        && GetBaseFuncs()->GetValue(parameters, QStringLiteral("ExecuteRet")) == u"True";
}

int TJsonNetManager::GetTransportStatus()
{
    return Attempt("GetTransportStatus", 0, [&] { return Transport()->NewBatch(); });
}

ResultCode TJsonNetManager::AsynHttpPost(int id, INetInfo *exchange)
{
    return Attempt("AsynHttpPost", -1, [&] {
        if (IsOfflineLogin())
            return RefuseOffline();
        const bool polled = exchange->Head()->YBFK() == u"1";
        const Kind kind = polled ? Kind::Submission : Kind::Plain;
        int handle = 0;
        if (StartPost(id, *exchange, kind, handle) != 0)
            return -1;
        m_asyn.push_back({id, handle, kind, exchange, polled ? exchange->Head()->YBQQCS() - 1 : 0});
        return 0;
    });
}

int TJsonNetManager::StartPost(int id, INetInfo &exchange, Kind kind, int &handle)
{
    QByteArray body;
    if (BuildRequest(exchange, kind, body) != 0)
        return -1;
    const QString address = PrepareTransport(*exchange.Head(), kind);
    handle = Transport()->StartPost(id, address, NewParameters(*exchange.Head()).Get(), body);
    if (handle != 0)
        return 0;
    LogMessage(QStringLiteral("POST请求失败:") + address);
    return Refuse(WhyUnanswered());
}

ResultCode TJsonNetManager::FetchData(int id, Ref<INetInfo> &exchange, int &pending)
{
    return Attempt("FetchData", -1, [&] { return FetchNext(id, exchange, pending); });
}

int TJsonNetManager::FetchNext(int id, Ref<INetInfo> &exchange, int &pending)
{
    for (;;) {
        exchange = nullptr;
        QByteArray reply;
        int handle = 0;
        if (!Transport()->WaitReply(id, reply, handle, pending)) {
            LogMessage(QStringLiteral("异步请求等待反馈数据时超时!"));
            return Refuse(WhyUnanswered());
        }
        const auto item = std::find_if(m_asyn.begin(), m_asyn.end(),
                                       [&](const Asyn &asyn) { return asyn.id == id && asyn.handle == handle; });
        if (item == m_asyn.end()) {
            LogMessage(QStringLiteral("异步请求时，原始请求丢失!"));
            return Refuse(WhyUnanswered());
        }
        exchange = item->exchange;
        if (ReadReply(*exchange, reply) != 0)
            return -1;
        if (item->kind == Kind::Plain)
            return 0;
        if (item->kind == Kind::Poll) {
            const PollState state = ReadPollReply(*exchange, "FetchData");
            if (state == PollState::Done)
                return 0;
            if (IsLoginExpired(exchange->ErrorCode())) {
                ForgetExpiredLogin();
                return RefuseToken(*exchange);
            }
            if (state == PollState::Failed || --item->remainingPolls <= 0)
                return -1;
        }
        if (StartPost(id, *exchange, Kind::Poll, item->handle) != 0)
            return -1;
        item->kind = Kind::Poll;
    }
}

void TJsonNetManager::CancelAsyn(int id)
{
    Attempt("CancelAsyn", 0, [&] {
        Transport()->Cancel(id);
        std::erase_if(m_asyn, [id](const Asyn &asyn) { return id == 0 || asyn.id == id; });
        return 0;
    });
}
