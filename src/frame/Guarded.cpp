#include "Guarded.h"

void ReportFailure(const QString &operation, const QString &message, IErrorInfo *error, int code)
{
    const QString line = QStringLiteral("[%1]%2").arg(operation, message);
    LogMessage(line);
    if (error)
        error->SetError(code, line);
}
