#pragma once

#include <QJsonObject>

// What pages get as an answer. Pages only have to look at "success".
QJsonObject BuildFailReply(const QString &code, const QString &message);
QJsonObject BuildErrorReply(const QString &message);
QJsonObject BuildSuccessReply(const QJsonValue &data = QJsonValue::Undefined, const QString &key = {});
QJsonObject BuildTextReply(const QString &key, const QString &text);
QJsonObject BuildFlagReply(const QString &key, bool flag);

// Without a character beyond ASCII, so that names survive every code page.
QByteArray ReplyText(const QJsonObject &reply);

// Members of a request: "params.fileName".
QJsonValue MemberOf(const QJsonObject &data, const QString &path);
QString TextOf(const QJsonObject &data, const QString &path);
QString TextOf(const QJsonValue &value); // numbers and flags as texts, too; 1 and 0 for true and false
