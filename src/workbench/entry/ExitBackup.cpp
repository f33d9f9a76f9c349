#include "ExitBackup.h"

#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "frame/services/PlatformManager.h"
#include "interfaces/basefuncs/IBaseFuncs.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QDateTime>
#include <QDir>
#include <QStandardPaths>

bool BackupAllDatabases()
{
    GetPlatformManager()->PrepareBackup();
    HostKit()->SplashStatus(QStringLiteral("正在备份数据，请稍候..."));

    ISubAppInfo *subApp = GlobalDKDJSubAppInfo();
    const QString host = GetPlatformManager()->PlatformPath();
    const struct {
        QString database;
        QString archive;
    } parts[] = {
        {subApp->DataPath() + QStringLiteral("LOMVEXData.db"), QStringLiteral("LOMVEXData_M9_%1.dat")},
        {host + QStringLiteral("Data/AppData.db"), QStringLiteral("AppData_01_%1.dat")},
        {host + QStringLiteral("Data/TavoAccount.db"), QStringLiteral("TavoAccount_01_%1.dat")},
    };
    const QString stamp = QDateTime::currentDateTime().toString(QStringLiteral("yyyyMMddHHmmss"));
    const QString name = QStringLiteral("Backup_ALL_ALLDBFILE_%1.dat").arg(stamp);
    const QString archive = subApp->TempPath() + name;
    const QString target = QDir(QStandardPaths::writableLocation(QStandardPaths::DesktopLocation)).filePath(name);

    QStringList archives;
    bool complete = QFile::exists(parts[0].database);
    for (const auto &part : parts) {
        if (!complete || !QFile::exists(part.database)) // not every edition has all three
            continue;
        archives.append(subApp->TempPath() + part.archive.arg(stamp));
        complete = GlobalBaseFuncs()->ZipFileList(part.database, archives.last());
    }
    complete = complete && GlobalBaseFuncs()->ZipFileList(archives.join(QLatin1Char('\n')), archive)
        && QDir().mkpath(QFileInfo(target).path()) && QFile::copy(archive, target);
    for (const QString &file : archives + QStringList{archive})
        QFile::remove(file);

    HostKit()->CloseSplash();
    GlobalUIService()->ShowInfo(complete
                                    ? QStringLiteral("备份成功，文件保存在桌面的 %1，拷贝后请记得删除文件。").arg(name)
                                    : QStringLiteral("备份出错，打包文件失败。"));
    return complete;
}
