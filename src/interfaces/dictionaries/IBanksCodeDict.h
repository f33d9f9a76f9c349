#pragma once

#include "IBaseCodeDictEx.h"

// Banks (开户银行). A withdrawn bank still has a name, but is in no list.
struct IBanksCodeDict : virtual IBaseCodeDictEx {
    static constexpr char Guid[] = "{FD53748F-AA04-487B-BF99-D88038030EF9}";
};
