#include "PlainNetManager.h"

#include "Server.h"
#include "Waiting.h"
#include "frame/Secrets.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/transport/IHttpClient.h"

#include <QJsonDocument>
#include <QJsonObject>

ResultCode TPlainNetManager::HttpPost(INetInfo *exchange)
{
    return Attempt("HttpPost", -1, [&] {
        QByteArray reply;
        return Exchange(*exchange, reply) == 0 ? ReadReply(*exchange, reply) : -1;
    });
}

int TPlainNetManager::Exchange(INetInfo &exchange, QByteArray &reply)
{
    const IHttpHead &head = *exchange.Head();
    if (head.JSONUrl().trimmed().isEmpty())
        return Refuse(QStringLiteral("JSON请求配置地址为空！"));
    const QByteArray body = exchange.RequestText().toUtf8();
    if (QJsonDocument::fromJson(body).isNull())
        return Refuse(QStringLiteral("JSON请求字符串不合法！"));
    (void)CheckConnection();
    LogMessage(QStringLiteral("请求ID：%1\nJSon请求URL：%2\n扣缴义务人编码：%3")
                   .arg(head.ACTION_CODE(), head.JSONUrl(), GetGlobalVars()->GetKjywrInfo()->KJYWRBM()));
    ApplyLogFolder(*Transport(), {}, head.ACTION_CODE());
    const QString address = Transport()->BaseAddress() + head.JSONUrl();
    if (Send(exchange, address, body, reply))
        return 0;
    LogMessage(QStringLiteral("POST请求失败:") + address);
    return Refuse(WhyUnanswered());
}

int TPlainNetManager::ReadReply(INetInfo &exchange, const QByteArray &reply)
{
    const QJsonDocument document = QJsonDocument::fromJson(reply);
    if (!document.isObject()) {
        const QString unreadable = QString::fromUtf8(m_members.unreadable);
        LogMessage(unreadable.chopped(1) + QLatin1Char(':') + QString::fromUtf8(WithoutSecrets(reply)));
        return Refuse(unreadable);
    }
    const auto member = [&](const char *name) {
        return GetBaseFuncs()->GetJsonStr(document.object(), QString::fromLatin1(name));
    };
    exchange.SetResponseText(QString::fromUtf8(reply));
    if (member(m_members.outcome) == u"SUCCESS")
        return 0;
    exchange.SetErrorCode(member(m_members.code));
    exchange.SetErrorMessage(member(m_members.message));
    exchange.SetErrorReason(member(m_members.reason));
    return Refuse(exchange.ErrorMessage());
}
