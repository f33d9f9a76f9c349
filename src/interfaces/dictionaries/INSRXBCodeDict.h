#pragma once

#include "IBaseCodeDict.h"

// Sexes (性别): 1 男, 2 女; -1 asks for a choice.
struct INSRXBCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{1A1882EB-956A-4B26-A33F-337F8CEF956D}";
};
