#pragma once

#include "Interface.h"

// Codes of 1000000 and more are internal: GetErrorText does not show their message.
enum ErrorCode {
    ecNone = 0,
    ecMessage = 1, // a text for the user
    ecResultFile = 2, // the message is the path of a report that the view shows and deletes
    ecException = 1000001,
    ecDatabase = 1000002,
};

// The last error of an object.
struct IErrorInfo : virtual IInterface {
    static constexpr char Guid[] = "{47E59546-745A-4695-BB19-1B2166794D00}";

    virtual int GetCode() const = 0;
    virtual QString GetMessage() const = 0;
    virtual void SetCode(int code) = 0;
    virtual void SetMessage(const QString &message) = 0;
    virtual void Assign(const IErrorInfo *source) = 0;
    virtual void Clear() = 0;
    virtual void SetError(int code, const QString &message) = 0;
    virtual QString GetErrorText() const = 0;
};
