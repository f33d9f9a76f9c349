#pragma once

#include "IBaseCodeDict.h"

// Kinds of tax payment (税款种类代码).
struct ISKZLCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{6A3BB817-8098-4052-BDB6-29C358892F5C}";

    virtual QString GetPrincipalTaxCode() const = 0;
    virtual QString GetLateFeeCode() const = 0;
};
