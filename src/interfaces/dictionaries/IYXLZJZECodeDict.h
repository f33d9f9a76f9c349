#pragma once

#include "IBaseCodeDict.h"

// How donations are deducted (捐赠方式).
struct IYXLZJZECodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{DF0A5DF1-5382-464E-9605-2A810DFE5525}";

    virtual int IndexOfLimitedDeduction() const = 0;
    virtual int IndexOfFullDeduction() const = 0;
    virtual int IndexOfMixedDeduction() const = 0;
    virtual QString GetDeductionRatio(const QString &code) const = 0; // "0.30"; null for an unknown code
};
