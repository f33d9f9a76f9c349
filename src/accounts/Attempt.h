#pragma once

#include "frame/Log.h"
#include "interfaces/frame/IErrorInfo.h"

#include <exception>

// Runs an operation whose failures are texts for the user: they stand in the error info as raised, and in the
// log behind the operation's name.
template <class Result, class Body>
Result Attempt(const char *operation, IErrorInfo *error, Result failure, Body &&body)
{
    const QString name = QString::fromLatin1(operation);
    const LogScope scope(name);
    error->Clear();
    try {
        return body();
    } catch (const std::exception &exception) {
        const QString message = QString::fromUtf8(exception.what());
        LogMessage(QStringLiteral("[%1]%2").arg(name, message));
        error->SetError(ecMessage, message);
    }
    return failure;
}
