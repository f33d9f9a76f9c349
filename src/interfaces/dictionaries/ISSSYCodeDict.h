#pragma once

#include "IBaseCodeDict.h"

// Reasons of tax matters (涉税事由).
struct ISSSYCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{27151928-5F68-42D8-A709-51A5CD335A2F}";

    // Both joined by commas; what is not listed is left out.
    virtual QString CodeListByNameList(const QString &names) const = 0;
    virtual QString NameListByCodeList(const QString &codes) const = 0;
};
