#pragma once

#include "IBaseCodeDict.h"

// Positions (职务): 1 高层, 3 普通; 2 中层 can no longer be chosen.
struct IZIWUCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{648C5159-A1D8-4E2A-9473-AE1555970722}";

    virtual QString GetCode1() const = 0;
    virtual QString GetName1() const = 0;
    virtual QString GetCode2() const = 0;
    virtual QString GetName2() const = 0;
    virtual QString GetCode3() const = 0;
    virtual QString GetName3() const = 0;
};
