/*
 * Sends requests through Ask and turns its errors into Refusals, then helps to read the JSON that
 * comes back. AskDetails builds on AskOffice, and ReadMembers puts each member through TextOf
 * before it reaches a property.
 */
#include "Replies.h"

#include "frame/Ask.h"
#include "income/Refusal.h"

#include <QJsonDocument>

QJsonValue AskOffice(const char *code, const QJsonObject &request, const QString &failure)
{
    try {
        return Ask(code, request);
    } catch (const AskError &error) {
        // A request that may have arrived, with no code in reply, has an unknown outcome; only
        // then is the failure text put in front.
        throw Refusal(ecException,
                      error.mayHaveArrived && error.code.isEmpty()
                          ? failure + QStringLiteral("网络异常，未收到税务局反馈信息，请稍后重试。")
                          : error.Message());
    }
}

QJsonObject AskDetails(const char *code, const QJsonObject &request)
{
    const QJsonObject data = AskOffice(code, request).toObject();
    if (data.isEmpty())
        throw Refusal(ecException, UnreadableAnswer);
    return data;
}

QString TextOf(const QJsonValue &value)
{
    if (value.isArray())
        return QString::fromUtf8(QJsonDocument(value.toArray()).toJson(QJsonDocument::Compact));
    if (value.isObject())
        return QString::fromUtf8(QJsonDocument(value.toObject()).toJson(QJsonDocument::Compact));
    const QString text = value.toVariant().toString();
    return text == u"null" ? QString() : text;
}

void ReadMembers(TBusinessObject &record, const QJsonObject &data)
{
    const PropertyTable &properties = record.Properties();
    for (int index = 0; index < properties.Count(); ++index) {
        const PropertyInfo &property = properties.At(index);
        // Names must match in case. An absent member leaves the property alone, but a null one
        // sets it to empty text.
        if (const auto member = data.find(property.name); member != data.end())
            record.SetPropValueByInfo(property, TextOf(*member));
    }
}

QJsonArray ElementsOf(const QJsonValue &value)
{
    return value.isString() ? QJsonDocument::fromJson(value.toString().toUtf8()).array() : value.toArray();
}
