#include "Registry.h"

#include "platform/system/Paths.h"

#include <QSettings>

namespace Base {

namespace {

QString Store()
{
    return Paths::User() + QStringLiteral("/registry.ini");
}

QString ValuePath(const QString &keyRoot, const QString &subKey, const QString &name)
{
    QString path = keyRoot + subKey + QLatin1Char('/') + name;
    path.replace(QLatin1Char('\\'), QLatin1Char('/'));
    return path;
}

} // namespace

QString RegReadString(const QString &keyRoot, const QString &subKey, const QString &name, const QString &fallback)
{
    return QSettings(Store(), QSettings::IniFormat).value(ValuePath(keyRoot, subKey, name), fallback).toString();
}

void RegWriteString(const QString &keyRoot, const QString &subKey, const QString &name, const QString &value)
{
    QSettings(Store(), QSettings::IniFormat).setValue(ValuePath(keyRoot, subKey, name), value);
}

} // namespace Base
