#include "ModuleLog.h"

#include "frame/Gbk.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QDateTime>
#include <QDir>

void WriteModuleLog(const QString &message)
{
    if (message.isEmpty())
        return;
    const QDateTime now = QDateTime::currentDateTime();
    const QDir folder(GlobalDKDJSubAppInfo()->DKDJPath() + QStringLiteral("Logs"));
    folder.mkpath(QStringLiteral("."));
    QFile file(folder.filePath(QStringLiteral("日志_%1.LOG").arg(now.toString(QStringLiteral("yyyy-MM")))));
    if (file.open(QIODevice::Append))
        file.write(ToGbk(
            QStringLiteral("[%1][信息]  %2\r\n").arg(now.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")), message)));
}
