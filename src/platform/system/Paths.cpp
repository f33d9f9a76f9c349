#include "Paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>

namespace Paths {

namespace {

QString FromEnvironment(const char *variable)
{
    const QString folder = qEnvironmentVariable(variable);
    return folder.isEmpty() ? QString() : QDir(folder).absolutePath();
}

} // namespace

QString Installation()
{
    const QString folder = FromEnvironment("TELQUIN_INSTALL");
    return folder.isEmpty() ? QCoreApplication::applicationDirPath() : folder;
}

QString Modules()
{
    return Installation() + QStringLiteral("/modules");
}

QString Data()
{
    return Installation() + QStringLiteral("/data");
}

QString User()
{
    QString folder = FromEnvironment("TELQUIN_HOME");
    if (folder.isEmpty())
        folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + QStringLiteral("/telquin");
    QDir().mkpath(folder);
    return folder;
}

QString Temporary()
{
    static const QTemporaryDir folder(QDir::tempPath() + QStringLiteral("/telquin-XXXXXX"));
    return folder.path();
}

} // namespace Paths
