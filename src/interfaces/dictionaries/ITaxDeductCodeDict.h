#pragma once

#include "IBaseCodeDictEx.h"

// Kinds of special deduction (专项扣除).
struct ITaxDeductCodeDict : virtual IBaseCodeDictEx {
    static constexpr char Guid[] = "{B24AB744-248A-451E-B24A-968BF75C12F8}";

    virtual QString GetCode0100() const = 0;
    virtual QString GetName0100() const = 0;
    virtual QString GetCode0200() const = 0;
    virtual QString GetName0200() const = 0;
};
