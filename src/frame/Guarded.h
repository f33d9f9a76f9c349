#pragma once

#include "Error.h"
#include "Log.h"
#include "interfaces/frame/IErrorInfo.h"

#include <type_traits>

// Logs a failure as "[operation]message" and keeps it in the error info, when there is one.
void ReportFailure(const QString &operation, const QString &message, IErrorInfo *error, int code = ecException);

// Runs an operation of an interface so that no exception leaves it:
//
//   return Guarded("TReliefs.Save", m_error.Get(), -1, [&] { ...; return 0; });
//
// gives the failure value when the body raises, with the reason in the log and in the error info.
template <class Result, class Body>
Result Guarded(const char *operation, IErrorInfo *error, Result failure, Body &&body, int code = ecException)
{
    const QString name = QString::fromUtf8(operation);
    const LogScope scope(name);
    try {
        return body();
    } catch (const std::exception &exception) {
        ReportFailure(name, QString::fromUtf8(exception.what()), error, code);
    } catch (...) {
        ReportFailure(name, QStringLiteral("unknown exception"), error, code);
    }
    return failure;
}
