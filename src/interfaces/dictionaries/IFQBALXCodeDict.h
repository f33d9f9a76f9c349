#pragma once

#include "IBaseCodeDict.h"

// Kinds of instalment filing (分期备案类型).
struct IFQBALXCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{BBC96BEA-949E-4A2C-AE21-9C8BDD189AAD}";
};
