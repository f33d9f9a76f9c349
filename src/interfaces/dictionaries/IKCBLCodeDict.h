#pragma once

#include "IBaseCodeDict.h"

// Ratios of deduction: 30% and 100%.
struct IKCBLCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{7C034471-BE6B-458C-8AC3-45EB93F3579C}";

    virtual QString GetRatio30Code() const = 0;
    virtual QString GetRatio100Code() const = 0;
};
