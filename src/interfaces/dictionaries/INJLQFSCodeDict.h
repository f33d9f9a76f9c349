#pragma once

#include "IBaseCodeDict.h"

// How an annuity is received (年金领取方式类型代码).
struct INJLQFSCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{1B05848C-0845-4B2D-ACBE-886B51A5FECC}";

    virtual QString GetMonthlyCode() const = 0;
    virtual QString GetQuarterlyCode() const = 0;
    virtual QString GetYearlyCode() const = 0;
};
