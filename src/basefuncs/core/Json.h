#pragma once

#include <QJsonObject>
#include <QString>

namespace Base {

QString MakeJsonItem(const QString &name, const QString &value, int kind);
QString MakeJsonPair(const QString &name, const QString &value, int kind);
QString GetJsonStr(const QJsonObject &object, const QString &name);

QString URLEncode(const QString &text);
QString URLDecode(const QString &text);
QString ToNumericEntities(const QString &text);

} // namespace Base
