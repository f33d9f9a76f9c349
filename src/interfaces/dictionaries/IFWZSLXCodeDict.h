#pragma once

#include "IBaseCodeDict.h"

// House certificates (房屋证书类型).
struct IFWZSLXCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{F4E00987-B933-4254-973D-F00327161949}";
};
