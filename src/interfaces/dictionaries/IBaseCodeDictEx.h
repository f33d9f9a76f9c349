#pragma once

#include "IBaseCodeDict.h"

// A code list that also knows which of its entries may still be chosen.
struct IBaseCodeDictEx : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{29B4D49B-206A-4A49-8F25-D3FFF507609A}";

    virtual QString GetValidCodes() const = 0;
    virtual QString GetValidNames() const = 0;
    virtual int IndexOfValidCode(const QString &code) const = 0;
    virtual int IndexOfValidName(const QString &name) const = 0;
};
