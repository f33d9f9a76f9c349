#pragma once

#include "interfaces/host/DkdjExports.h"
#include "platform/root/ModuleLoader.h"

#include <gtest/gtest.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

// What a page gets for a request.
struct Reply {
    QByteArray text;
    std::string message; // the callback's own
    int calls = 0;

    QJsonObject All() const { return QJsonDocument::fromJson(text).object(); }
    bool IsGood() const { return All()["success"].toBool(); }
    QJsonObject Data() const { return All()["data"].toObject(); }
    QJsonObject Status() const { return Data()["statusInfo"].toObject(); }
    std::string Failure() const { return All()["message"].toString().toStdString(); }
};

inline Reply Send(const QByteArray &request)
{
    Reply reply;
    const auto service =
        reinterpret_cast<decltype(&DoDkdjService)>(ModuleLoader::FindExport("WebRequestMgr", "DoDkdjService"));
    EXPECT_TRUE(service);
    service(
        reinterpret_cast<qintptr>(&reply), request.constData(),
        [](qintptr context, int status, const char *message, const char *result) {
            Reply &given = *reinterpret_cast<Reply *>(context);
            EXPECT_EQ(status, 0);
            given = {result, message, given.calls + 1};
        },
        0);
    EXPECT_EQ(reply.calls, 1);
    return reply;
}

inline Reply Call(const QString &function, const QJsonValue &params = QJsonValue::Undefined,
                  const QJsonObject &more = {})
{
    QJsonObject data = more;
    data["funcode"] = function;
    if (!params.isUndefined()) {
        QByteArray json = QJsonDocument(QJsonArray{params}).toJson(QJsonDocument::Compact);
        data["params"] = QString::fromLatin1(json.mid(1).chopped(1).toBase64());
    }
    return Send(QJsonDocument(QJsonObject{{"data", data}}).toJson());
}
