#pragma once

#include "IBaseCodeDict.h"

// Education levels (学历).
struct IXELICodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{8637B00A-0986-452B-A35E-2080CA79140D}";
};
