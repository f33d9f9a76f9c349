/*
 * Unpacks the text of a request into service, operation and data. Whatever can't be read raises an
 * Error, so a caller never gets half a request.
 */
#include "TavoProtocol.h"

#include "Replies.h"
#include "frame/Base64.h"
#include "frame/Error.h"
#include "frame/Gbk.h"

#include <QJsonArray>
#include <QJsonDocument>

// Any value, though a document holds only objects and lists.
static QJsonValue ParseValue(const QByteArray &json)
{
    // The brackets make a bare 5 into the list [5]. Text such as "1,2" gives two values, broken
    // text none; both are refused.
    const QJsonArray list = QJsonDocument::fromJson('[' + json + ']').array();
    if (list.size() != 1)
        throw Error(QStringLiteral("请求参数格式有误。"));
    return list.first();
}

DkdjRequest TTavoProtocol::ParseRequest(const QByteArray &text)
{
    // Decoded first: the second byte of a character can be a backslash.
    const QJsonDocument document = QJsonDocument::fromJson(FromGbk(text).toUtf8());
    if (!document.isObject() || !document["data"].isObject())
        throw Error(QStringLiteral("请求报文格式有误。"));
    DkdjRequest request;
    request.data = document["data"].toObject();
    if (const QString params = request.data["params"].toString(); !params.isEmpty())
        request.data["params"] = ParseValue(Base64DecodeString(params));
    const QString code = request.data["funcode"].toString();
    const qsizetype point = code.indexOf(u'.');
    // "PublicIntf.OpenDialog" is split at 10. Without a point the service is empty and the whole
    // code is the operation.
    request.service = code.left(std::max<qsizetype>(point, 0));
    request.operation = code.mid(point + 1);
    return request;
}
