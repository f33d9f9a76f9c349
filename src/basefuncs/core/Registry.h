#pragma once

#include <QString>

// Small values of the user's own, by key and name.
namespace Base {

QString RegReadString(const QString &keyRoot, const QString &subKey, const QString &name, const QString &fallback);
void RegWriteString(const QString &keyRoot, const QString &subKey, const QString &name, const QString &value);

} // namespace Base
