#pragma once

#include "interfaces/frame/Interface.h"

struct IKjywrInfo;

// Helpers that several modules share. Table names, assignments and conditions are SQL of the calling code; a
// condition has no leading AND and may be empty.
struct IBusinFuncs : virtual IInterface {
    static constexpr char Guid[] = "{6C103552-7B0B-4634-A83D-9F1003905F2B}";

    virtual QString GetTempFileName(const QString &name, const QString &extension) = 0;
    virtual bool UpdateDKDJCSB(const QString &kind, const QString &name, const QString &value, const QString &note) = 0;
    // In segments of row ids, so that the window stays alive. What was done before a failure stays done, unless
    // the caller holds a transaction.
    virtual bool BlockDeleteTable(const QString &table, QString &error, const QString &condition) = 0;
    virtual bool BlockUpdateTable(const QString &table, const QString &assignment, QString &error,
                                  const QString &condition) = 0;
    virtual QString GetKeyField(const QString &table) = 0; // empty when the table has none
    virtual QString JoinCompanyCode(const QString &name) = 0;
    virtual QString GetRegionCode(IKjywrInfo *company) = 0; // of the current company when null
};
