#pragma once

#include "IBaseCodeDict.h"

// States of a risk under online verification (线上询证风险消除类型代码).
struct IXSXZFXXCLXCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{42D186FC-A358-42C6-84D9-A4E9568E4A8B}";

    virtual QString GetNotEliminatedCode() const = 0;
    virtual QString GetEliminatedCode() const = 0;
    virtual QString GetRevokedCode() const = 0;
};
