/*
 * Takes a request as GBK text, has it parsed and dispatched, and hands the reply to the callback
 * before it returns. An exception on the way becomes an error reply, with the result still at -1.
 */
#include "DkdjService.h"
#include "Replies.h"
#include "TavoProtocol.h"
#include "frame/Gbk.h"
#include "frame/Log.h"
#include "interfaces/host/DkdjExports.h"

// Every request gets its answer, also one that can't be read: a page would wait for it for ever.
extern "C" TELQUIN_API void DoDkdjService(qintptr context, const char *request, DkdjCallback callback, qintptr)
{
    const LogScope scope(QStringLiteral("DoDkdjService"));
    int result = -1;
    QJsonObject reply;
    try {
        const DkdjRequest call = TTavoProtocol::ParseRequest(request);
        DebugLog(QStringLiteral("请求参数 sServerName[%1] sFunName[%2]").arg(call.service, call.operation));
        result = GetDkdjService().Dispatch(call.service, call.operation, call.data, reply);
    } catch (const std::exception &exception) {
        const QString message = QString::fromUtf8(exception.what());
        LogMessage(QStringLiteral("[DoDkdjService]") + message);
        reply = BuildErrorReply(message);
    }
    const QByteArray text = ReplyText(reply);
    const QString message = result != 0 ? reply["message"].toString() : QString();
    DebugLog(QStringLiteral("返回参数：%1字节 %2").arg(text.size()).arg(reply["messageCode"].toString()));
    if (!callback)
        return;
    DebugLog(QStringLiteral("执行回调 Ret[0]"));
    // The second argument is 0 even after a failure, which shows only in the message and the JSON.
    // Both texts are freed after the call, so the callback has to copy what it wants to keep.
    callback(context, 0, ToGbk(message).constData(), text.constData());
}
