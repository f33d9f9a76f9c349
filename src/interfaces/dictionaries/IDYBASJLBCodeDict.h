#pragma once

#include "IBaseCodeDict.h"

// Kinds of deferred-tax data (递延纳税数据类型).
struct IDYBASJLBCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{194945B8-2FCB-4FA4-BBBB-B5807A85242E}";

    virtual QString GetFSSGS_GPQQ() const = 0;
    virtual QString GetFSSGS_GQJL() const = 0;
    virtual QString GetFSSGS_XZXGP() const = 0;
    virtual QString GetSSGS_GPQQ() const = 0;
    virtual QString GetSSGS_GQJL() const = 0;
    virtual QString GetSSGS_XZXGP() const = 0;
    virtual QString GetJSRG_BASE() const = 0;
    virtual QString GetNDBGB() const = 0;
};
