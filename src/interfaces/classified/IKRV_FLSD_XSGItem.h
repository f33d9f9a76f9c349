#pragma once

#include "interfaces/income/IIncomeQueryCondition.h"
#include "interfaces/income/IIncomeRows.h"

// A transfer of restricted shares by one person. Its own columns (securities account, stock, price, number of shares,
// cost) are properties.
struct IKRV_FLSD_XSGItem : virtual IIncomeRow { };

struct IKRV_FLSD_XSGItems : virtual IIncomeRows { };

struct IKRV_FLSD_XSGQueryCondition : virtual IIncomeQueryCondition {
    virtual QString ZQZH() const = 0;
    virtual void SetZQZH(const QString &value) = 0; // a part of the securities account
};

// A line of a sheet that could not be taken.
struct IKRV_FLSD_XSGFailure : virtual IInterface {
    virtual int RowNumber() const = 0; // as the sheet counts it
    virtual QString Message() const = 0;
};

struct IKRV_FLSD_XSGFailures : virtual IItems {
    IKRV_FLSD_XSGFailure *GetItem(int index) const { return At<IKRV_FLSD_XSGFailure>(index); }
};
