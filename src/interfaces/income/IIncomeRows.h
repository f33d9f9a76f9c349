#pragma once

#include "IIncomeRow.h"
#include "interfaces/frame/IItems.h"

// Income rows in order, found by their unique id or person through hashes that ignore letter case; of equal
// ones the last counts. Positions are -1 when absent.
struct IIncomeRows : virtual IItems {
    virtual IIncomeRow *GetTaxItem(int index) const = 0; // null outside the list
    virtual Money TotalSRE() = 0; // income, taxes included
    virtual Money TotalYBTSE() = 0;
    virtual QString ListText() const = 0;
    virtual void PutTaxItem(int index, IIncomeRow *row) = 0;
    virtual void SetIsUnique(bool value) = 0; // only a unique list has look-ups and totals; change it while empty
    virtual void SetListText(const QString &value) = 0;
    virtual int IndexOf(const IIncomeRow *row) const = 0;
    virtual int IndexOfWYID(const QString &id) = 0;
    virtual int IndexOfNSRID(const QString &nsrid) = 0;
    // The (skip + 1)-th row that matches.
    virtual int FindSDXM(const QString &sdxm, int skip) const = 0;
    virtual int FindNsrSDXM(const QString &nsrid, const QString &sdxm, int skip) const = 0;
    virtual int AddTaxItem(IIncomeRow *row) = 0;
    virtual void InsertTaxItem(int index, IIncomeRow *row) = 0; // a row that is in a unique list stays where it is
    virtual int Remove(const IIncomeRow *row) = 0;
    virtual ResultCode SortBy(const QString &propName, bool ascending) = 0; // 0, or -1 when the rows lack the property
};
