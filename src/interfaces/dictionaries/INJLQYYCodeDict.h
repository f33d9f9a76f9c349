#pragma once

#include "IBaseCodeDict.h"

// Why an annuity is received (年金领取原因类型代码).
struct INJLQYYCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{6CFDE7E1-E51C-4705-AA03-5521ECAD1EA2}";

    virtual QString GetEmigrationOrDeathCode() const = 0;
    virtual QString GetOtherReasonCode() const = 0;
};
