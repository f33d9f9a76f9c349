#include "Paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QLockFile>
#include <QStandardPaths>
#include <QTemporaryDir>

namespace Paths {

namespace {

const QString LockName = QStringLiteral("/process.lock");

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

QString Backups()
{
    const QString folder = FromEnvironment("TELQUIN_HOME");
    return folder.isEmpty()
        ? QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + QStringLiteral("/Morvane/dataBackup")
        : folder + QStringLiteral("/dataBackup");
}

// A killed run leaves its folder, and in it the lock of a process that is no more.
static void RemoveLeftFolders()
{
    const QFileInfoList folders =
        QDir(QDir::tempPath()).entryInfoList({QStringLiteral("telquin-run-*")}, QDir::Dirs | QDir::NoSymLinks);
    for (const QFileInfo &folder : folders) {
        const QString lockFile = folder.filePath() + LockName;
        QLockFile lock(lockFile);
        lock.setStaleLockTime(0);
        if (QFile::exists(lockFile) && lock.tryLock(0)) {
            lock.unlock();
            QDir(folder.filePath()).removeRecursively();
        }
    }
}

QString Temporary()
{
    static const struct Folder {
        Folder()
        {
            lock.setStaleLockTime(0);
            lock.lock();
            RemoveLeftFolders();
        }
        QTemporaryDir folder{QDir::tempPath() + QStringLiteral("/telquin-run-XXXXXX")};
        QLockFile lock{folder.path() + LockName};
    } own;
    return own.folder.path();
}

} // namespace Paths
