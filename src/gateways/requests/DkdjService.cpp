/*
 * Routes a request to an operation and sees to it that a reply comes out. Dispatch makes a new
 * object of the named service, DoRoute runs the operation through the class's own table, and
 * RunLogged wraps those marked Logged.
 */
#include "DkdjService.h"

#include "Replies.h"
#include "frame/Guarded.h"

int TDkdjBusinessBase::DoRoute(const QString &operation, const QJsonObject &data, QJsonObject &reply)
{
    const LogScope scope(QStringLiteral("TDkdjBusinessBase.DoRoute"));
    const QString route = ClassName() + u'.' + operation;
    DebugLog(QStringLiteral("%1:%2").arg(route).arg(data.size())); // names and documents are nobody's business
    int result = -1;
    // Emptied first, because an empty reply after Run means that the operation has said nothing.
    reply = {};
    try {
        if (!Run(operation, data, reply, result)) {
            reply = BuildErrorReply(route + QStringLiteral("功能未实现。"));
        } else if (reply.isEmpty()) {
            reply = BuildErrorReply(route + QStringLiteral("执行出现错误，无返回信息。"));
            result = 0;
        }
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("DoRoute执行异常：") + QString::fromUtf8(exception.what()));
        reply = BuildErrorReply(QStringLiteral("请求指令[%1]执行失败，请稍后重试。").arg(route));
        result = -1;
    }
    return result;
}

int TDkdjBusinessBase::RunLogged(const char *operation, const std::function<int()> &run, QJsonObject &reply) const
{
    // Tells an operation that returned -1 itself from one cut off by an exception. Only the latter
    // loses its half-written reply, which DoRoute then replaces by an error with result 0.
    bool isDone = false;
    const int result = Guarded((ClassName().toUtf8() + '.' + operation).constData(), nullptr, -1, [&] {
        const int answer = run();
        isDone = true;
        return answer;
    });
    if (!isDone)
        reply = {};
    return result;
}

int TDkdjService::Dispatch(const QString &service, const QString &operation, const QJsonObject &data,
                           QJsonObject &reply) const
{
    const Maker maker = FindClass(service);
    if (!maker) {
        reply = BuildErrorReply(service + QStringLiteral("对应类未定义。"));
        return -1;
    }
    return maker()->DoRoute(operation, data, reply);
}

TDkdjService &GetDkdjService()
{
    // Registrations run while other sources initialise their globals; a local static exists by the
    // first of them, whatever their order.
    static TDkdjService services;
    return services;
}
