#pragma once

#include "IBaseCodeDict.h"

// Technology achievements in deferred-tax filings (递延纳税备案技术成果类型).
struct IDYBAJSCGCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{A990D459-8C6A-48D6-A786-81699F066E5E}";

    virtual int GetJSCGType1() const = 0;
    virtual int GetJSCGType2() const = 0;
    virtual int GetJSCGType3() const = 0;
    virtual int GetJSCGType4() const = 0;
    virtual int GetJSCGType5() const = 0;
    virtual int GetJSCGType6() const = 0;
};
