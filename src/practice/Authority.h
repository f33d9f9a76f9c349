#pragma once

#include "Failure.h"
#include "HttpServer.h"
#include "Services.h"
#include "frame/IniText.h"

#include <QHash>

class Authority {
public:
    Authority(Store &store, const QString &dataFolder);

    HttpReply Serve(const HttpRequest &request);
    void Fail(const QString &code, const Failure &failure) { m_failures.insert(code, failure); }

private:
    QJsonObject Answered(const QString &code, const HttpRequest &request);
    QJsonObject Poll(const QJsonValue &body);
    Answer Ask(const Service &service, const QJsonValue &body, const HttpRequest &request);
    std::optional<Failure> NextFailure(const QString &code);

    Store &m_store;
    const QString m_dataFolder;
    IniText m_actions;
    QHash<QString, Failure> m_failures;
};
