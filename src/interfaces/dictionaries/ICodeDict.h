#pragma once

#include "interfaces/frame/Interface.h"

struct IErrorInfo;

// What every code dictionary has: a title, the key of its rule text, its last error and the way to load it.
// A dictionary that could not be loaded is empty; its lookups then answer as if nothing were found.
struct ICodeDict : virtual IInterface {
    static constexpr char Guid[] = "{831443AD-5D64-4EE9-95F5-D752907BA565}";

    virtual QString GetTitle() const = 0;
    virtual QString GetTypeID() const = 0;
    virtual IErrorInfo *GetErrorInfo() const = 0;
    virtual ResultCode UpdateDict(int flag) = 0; // 0, or -1 with the reason in the error info
    virtual void ClearDict() = 0;
};
