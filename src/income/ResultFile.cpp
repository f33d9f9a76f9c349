#include "ResultFile.h"

#include "frame/Error.h"
#include "frame/Gbk.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/frame/IErrorInfo.h"

void GiveResultFile(const QString &report, IErrorInfo *error)
{
    const QString path = GetBaseFuncs()->NewTempFileName(QStringLiteral(".~tmp"));
    SaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(ToGbk(report)) < 0 || !file.commit())
        throw Error(file.errorString());
    error->SetError(ecResultFile, path);
}
