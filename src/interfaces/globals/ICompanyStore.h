#pragma once

#include "interfaces/frame/Interface.h"

struct IErrorInfo;
struct IKjywrInfo;
struct IKjywrInfos;

// The companies in the database, the one that the program works for, and the rule texts that the tax
// authority gives each of them.
struct ICompanyStore : virtual IInterface {
    static constexpr char Guid[] = "{D1A67647-2C6B-41C0-82CE-EF2DCB402A8A}";

    virtual IErrorInfo *ErrorInfo() = 0;
    virtual Ref<IKjywrInfos> Load() = 0; // the valid companies in the order of the list; null on failure
    virtual bool Save(IKjywrInfo *company) = 0; // a new company (KJYWRID 0) gets its key
    // Makes the company current: the hub's record, the dictionaries and the managers of rows follow, and the
    // next start begins with it.
    virtual bool Enter(IKjywrInfo *company) = 0;
    virtual bool EnterLast() = 0; // the one of the last run, else the first; false while there is none
    // A rule text (JSON) of a code dictionary, in place of the company's older one of that type.
    virtual bool SaveRule(int kjywrid, const QString &type, const QByteArray &json) = 0;
};
