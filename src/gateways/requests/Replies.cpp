/*
 * Builds the JSON answers for pages and reads members out of their requests. The success builders
 * all end in BuildSuccessReply, the failures in BuildFailReply.
 */
#include "Replies.h"

#include <QJsonDocument>
#include <QStringList>

QJsonObject BuildFailReply(const QString &code, const QString &message)
{
    return {{"success", false}, {"zipTag", false}, {"messageCode", code}, {"message", message}};
}

QJsonObject BuildErrorReply(const QString &message)
{
    return BuildFailReply(QStringLiteral("99999999"), message);
}

QJsonObject BuildSuccessReply(const QJsonValue &data, const QString &key)
{
    QJsonObject reply{{"success", true}, {"zipTag", false}};
    // Undefined leaves "data" out, whereas a JSON null is put in. With the key "filename" the text
    // a.txt becomes {"data":{"filename":"a.txt"}}.
    if (!data.isUndefined())
        reply.insert("data", key.isEmpty() ? data : QJsonObject{{key, data}});
    return reply;
}

QJsonObject BuildTextReply(const QString &key, const QString &text)
{
    return BuildSuccessReply(text, key);
}

QJsonObject BuildFlagReply(const QString &key, bool flag)
{
    return BuildSuccessReply(flag, key);
}

QByteArray ReplyText(const QJsonObject &reply)
{
    const QString json = QString::fromUtf8(QJsonDocument(reply).toJson(QJsonDocument::Compact));
    QByteArray text;
    text.reserve(json.size());
    for (const QChar character : json) {
        if (character.unicode() < 0x80)
            text += character.toLatin1();
        else
            text += "\\u" + QByteArray::number(character.unicode(), 16).rightJustified(4, '0');
    }
    return text;
}

QJsonValue MemberOf(const QJsonObject &data, const QString &path)
{
    QJsonValue value = data;
    // A step into something that is no object gives Undefined, not an error.
    for (const QString &name : path.split(u'.'))
        value = value.toObject()[name];
    return value;
}

QString TextOf(const QJsonObject &data, const QString &path)
{
    return TextOf(MemberOf(data, path));
}

QString TextOf(const QJsonValue &value)
{
    // A variant would turn a flag into "true" or "false". Missing members, lists and objects give
    // an empty text.
    return value.isBool() ? QString::number(int(value.toBool())) : value.toVariant().toString();
}
