/*
 * Starts an external program detached if it is installed, the hall tool is absent and the region
 * code fits; otherwise does nothing.
 */
#include "RegionLauncher.h"

#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/host/IPlatformManager.h"

#include <QFile>
#include <QProcess>

void ExecuteFuWuZhongXin()
{
    Guarded("ExecuteFuWuZhongXin", nullptr, false, [] {
        IPlatformManager *host = GlobalPlatformManager();
        const QString program = host->SubAppPath(QStringLiteral("M9")) + QStringLiteral("Startup/Sentavo/Drevalin.exe");
        const QString region = host->RegionCode();
        // Region 440100 passes, 440300 does not: the prefix 4403 is taken out of 44.
        if (GetGlobalVars()->HallToolExists() || !QFile::exists(program) || !region.startsWith(QLatin1String("44"))
            || region.startsWith(QLatin1String("4403")))
            return false;
        return QProcess::startDetached(program, {QStringLiteral("ChannelId=dkdj;AreaCode=440000;Mode=start")});
    });
}
