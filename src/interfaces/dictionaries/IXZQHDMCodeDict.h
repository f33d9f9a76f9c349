#pragma once

#include "IBaseCodeDict.h"

// Administrative divisions by four digits (行政区划代码).
struct IXZQHDMCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{C040963A-9DA1-44B0-8F09-3926B939C956}";

    virtual QString GetFullName(const QString &code) const = 0; // province and city
};
