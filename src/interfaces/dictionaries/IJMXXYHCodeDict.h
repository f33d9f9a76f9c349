#pragma once

#include "IBaseCodeDict.h"

// Relief items and their natures by income item (减免事项). kind: 0 tax reduction, 1 tax-exempt income.
// Lists hold one entry a line, each ended by CR LF.
struct IJMXXYHCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{2FA779A9-8366-48D3-854F-96A2F79F6D28}";

    virtual QString GetItemCodeList(int kind, const QString &incomeItem) const = 0;
    virtual QString GetItemNameList(int kind, const QString &incomeItem) const = 0;
    virtual QString GetValidNatureCodes(int kind, const QString &incomeItem, const QString &itemCode) const = 0;
    virtual QString GetValidNatureNames(int kind, const QString &incomeItem, const QString &itemCode) const = 0;
    virtual QString GetNatureCodes(int kind, const QString &incomeItem, const QString &itemCode) const = 0;
    virtual QString GetNatureNames(int kind, const QString &incomeItem, const QString &itemCode) const = 0;
    virtual QString GetItemNameByCode(const QString &itemCode) const = 0;
    virtual QString GetItemCodeByName(const QString &itemName) const = 0;
    virtual QString GetNatureNameByCode(int kind, const QString &incomeItem, const QString &itemCode,
                                        const QString &natureCode) const = 0;
    virtual QString GetNatureCodeByName(int kind, const QString &incomeItem, const QString &itemCode,
                                        const QString &natureName) const = 0;
    // 0 when the item exists, else -1.
    virtual int VerifyJMSXDM(int kind, const QString &incomeItem, const QString &itemCode) const = 0;

    // Valid at some time between start and end, "yyyy-MM-dd".
    virtual QString GetPeriodItemCodeList(int kind, const QString &incomeItem, const QString &start,
                                          const QString &end) const = 0;
    virtual QString GetPeriodItemNameList(int kind, const QString &incomeItem, const QString &start,
                                          const QString &end) const = 0;
    virtual QString GetPeriodNatureCodes(int kind, const QString &incomeItem, const QString &itemCode,
                                         const QString &start, const QString &end) const = 0;
    virtual QString GetPeriodNatureNames(int kind, const QString &incomeItem, const QString &itemCode,
                                         const QString &start, const QString &end) const = 0;

    virtual int VerifyJMXZDM(int kind, const QString &incomeItem, const QString &itemCode,
                             const QString &natureCode) const = 0; // 0 valid, else -1
};
