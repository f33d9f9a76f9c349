#include "Requests.h"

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
    const int result = manager->HttpPost(exchange.Get());
    const QJsonObject reply = QJsonDocument::fromJson(exchange->ResponseText().toUtf8()).object();
    if (result == 0)
        return reply;

    const auto is = [](const QString &text, const char *value) {
        return text.compare(QLatin1String(value), Qt::CaseInsensitive) == 0;
    };
    // An exchange without the mark was refused before it began, as while working offline.
    const QString mark = QStringLiteral("NETERROR");
    const bool isUnsent = !GetBaseFuncs()->HasValue(exchange->Params(), mark)
        || is(GetBaseFuncs()->GetValue(exchange->Params(), mark), "BUSINESS");
    const bool isRefused = is(reply[QStringLiteral("type")].toString(), "ERROR");
    const QString message = manager->GetErrorInfo()->GetMessage();
    throw RequestFailure(manager->GetErrorInfo()->GetCode(),
                         message.isEmpty() ? QStringLiteral("系统异常，请稍后再试！") : message,
                         !isUnsent && !isRefused);
}
