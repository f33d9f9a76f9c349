#pragma once

#include "IBaseCodeDict.h"

// States of an invitation (邀请确认状态).
struct IYQQRZTCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{D2E8BA38-8763-4D0E-A5F6-6A764C960D3D}";

    virtual QString GetNotSentCode() const = 0;
    virtual QString GetPendingCode() const = 0;
    virtual QString GetAgreedCode() const = 0;
    virtual QString GetDisagreedCode() const = 0;
};
