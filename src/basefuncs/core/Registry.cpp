#include "Registry.h"

#include "platform/system/Paths.h"

#include <QSettings>

namespace Base {

namespace {

// On Windows the registry of the current user, elsewhere a file in the user's folder.
#ifdef Q_OS_WIN
const QSettings::Format Format = QSettings::NativeFormat;
QString Store()
{
    return QStringLiteral("HKEY_CURRENT_USER");
}
#else
const QSettings::Format Format = QSettings::IniFormat;
QString Store()
{
    return Paths::User() + QStringLiteral("/registry.ini");
}
#endif

QString ValuePath(const QString &keyRoot, const QString &subKey, const QString &name)
{
    QString path = keyRoot + subKey + QLatin1Char('/') + name;
    path.replace(QLatin1Char('\\'), QLatin1Char('/'));
    return path;
}

} // namespace

QString RegReadString(const QString &keyRoot, const QString &subKey, const QString &name, const QString &fallback)
{
    return QSettings(Store(), Format).value(ValuePath(keyRoot, subKey, name), fallback).toString();
}

void RegWriteString(const QString &keyRoot, const QString &subKey, const QString &name, const QString &value)
{
    QSettings(Store(), Format).setValue(ValuePath(keyRoot, subKey, name), value);
}

} // namespace Base
