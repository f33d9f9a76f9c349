#include "Requests.h"

#include "frame/Ask.h"
#include "frame/LostConnection.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/INetManager.h"

#include <QJsonDocument>

QString JsonText(JsonMembers members)
{
    constexpr int inside = 2; // "a":"b",
    QString text(QLatin1Char('{'));
    for (const auto &[name, value] : members)
        text += GetBaseFuncs()->MakeJsonPair(QLatin1String(name), value, inside);
    text.chop(1);
    return text + QLatin1Char('}');
}

QJsonObject Post(const char *code, JsonMembers request)
{
    INetManager *const manager = GlobalNetManagerCloud();
    const Ref<INetInfo> exchange = manager->NewNetInfo(QLatin1String(code));
    exchange->SetRequestText(JsonText(request));
    if (manager->HttpPost(exchange.Get()) == 0)
        return exchange->ResponseJson().object();
    const QString message = manager->GetErrorInfo()->GetMessage();
    throw RequestFailure(manager->GetErrorInfo()->GetCode(), message.isEmpty() ? LostConnection : message,
                         MayHaveArrived(*exchange), IsLoginExpired(exchange->ErrorCode()));
}
