#pragma once

#include "Export.h"
#include "frame/Guarded.h"

// Ends an operation with a code and a message for its caller.
class INCOME_API Refusal : public Error {
public:
    Refusal(int code, const QString &message) : Error(message), code(code) { }
    explicit Refusal(const IErrorInfo *reason) : Refusal(reason->GetCode(), reason->GetMessage()) { }

    const int code;
};

// Guarded, for an operation that may refuse: a Refusal reaches the caller as it is and isn't logged.
template <class Result, class Body>
Result GuardedOrRefused(const QByteArray &operation, IErrorInfo *error, Result failure, Body &&body)
{
    return Guarded(operation.constData(), error, failure, [&]() -> Result {
        try {
            return body();
        } catch (const Refusal &refusal) {
            error->SetError(refusal.code, refusal.Message());
            return failure;
        }
    });
}
