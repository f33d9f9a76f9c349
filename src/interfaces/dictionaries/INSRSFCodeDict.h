#pragma once

#include "IBaseCodeDict.h"

// Whether the taxpayer is an only child (纳税人身份).
struct INSRSFCodeDict : virtual IBaseCodeDict {
    virtual QString GetOnlyChildCode() const = 0;
    virtual QString GetOnlyChildName() const = 0;
    virtual QString GetNotOnlyChildCode() const = 0;
    virtual QString GetNotOnlyChildName() const = 0;
};
