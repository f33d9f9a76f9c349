#include "ResultFile.h"

#include "frame/Gbk.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/frame/IErrorInfo.h"

void GiveResultFile(const QString &report, IErrorInfo *error)
{
    const QString path = GetBaseFuncs()->NewTempFileName(QStringLiteral(".~tmp"));
    SaveFile file(path);
    if (file.open(QIODevice::WriteOnly) && file.write(ToGbk(report)) >= 0 && file.commit())
        return error->SetError(ecResultFile, path);
    constexpr qsizetype most = 2000; // the beginning is better than nothing, as when the disk is full
    error->SetError(ecMessage, report.size() > most ? report.first(most) + QStringLiteral("……") : report);
}
