#pragma once

#include "IBaseCodeDict.h"

// Kinds of deferred-tax declaration (递延纳税申报类型).
struct IDYBASBLBCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{DF68D7DB-D207-4DAF-B9B2-071AC3B433C5}";

    virtual QString GetBALB_FSSGS() const = 0;
    virtual QString GetBALB_SSGS() const = 0;
    virtual QString GetBALB_JSRG() const = 0;
    virtual QString GetBALB_NDBGB() const = 0;
};
