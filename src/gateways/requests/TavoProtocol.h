#pragma once

#include <QJsonObject>

// A request of a page: {"data": {"funcode": "Service.Operation", "params": "<JSON in Base64>"}}
struct DkdjRequest {
    QString service;
    QString operation;
    QJsonObject data; // with the decoded "params"
};

namespace TTavoProtocol {

// From a text in GBK. Raises when it is no request.
DkdjRequest ParseRequest(const QByteArray &text);

} // namespace TTavoProtocol
