#pragma once

#include "IBaseCodeDict.h"

// Taxpayer states (纳税人状态): 0 正常, 1 非正常.
struct INSRZTCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{2B14ECFC-2C41-4552-B78F-69FB8F3D5894}";
};
