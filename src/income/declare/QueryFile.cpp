#include "QueryFile.h"

#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/income/IKRV_DeclareInfo.h"

#include <QDir>

QString GetQueryFileName(const IKRV_DeclareInfo &record)
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    const QString name =
        QStringList{record.GetBBLB(), company->DJXH(), company->BMBH(), record.SDYF(), QString::number(record.SBCS())}
            .join(QLatin1Char('_'));
    return GlobalDKDJSubAppInfo()->QueryDataPath() + name + QStringLiteral(".dat");
}

int EncryptToQueryFile(const IKRV_DeclareInfo *record, const QString &source, QString &message, bool deleteSource)
{
    return Guarded("EncryptToQueryFile", nullptr, -1, [&] {
        const auto refuse = [&](const QString &reason) {
            message = reason;
            return -1;
        };
        if (!record)
            return refuse(QStringLiteral("申报对象错误！"));
        if (!QFileInfo::exists(source))
            return refuse(QStringLiteral("源文件不存在！"));
        const QString target = GetQueryFileName(*record);
        QDir().mkpath(QFileInfo(target).path());
        if (!GetBaseFuncs()->AESEncryptFile(source, target, GetGlobalVars()->GetCryptKey(), deleteSource))
            return refuse(QStringLiteral("系统异常，加密报文失败。"));
        return 0;
    });
}
