#pragma once

#include "frame/Accessor.h"
#include "frame/InterfacedObject.h"

// Offered by First, and in another version by Second; "Missing" belongs to the procedures after a failed one.
struct IGreeting : virtual IInterface {
    static constexpr char Guid[] = "{00000000-0000-0000-0000-000000000001}";
    virtual QString Text() = 0;
};

struct ICounter : virtual IInterface {
    static constexpr char Guid[] = "{00000000-0000-0000-0000-000000000002}";
    virtual int Next() = 0;
};

struct ILateGreeting : virtual IInterface {
    static constexpr char Guid[] = "{00000000-0000-0000-0000-000000000003}";
    virtual QString Text() = 0;
};

inline ICounter *Counter()
{
    static Accessor<ICounter> accessor("Counter", "创建计数接口失败！");
    return accessor.Find();
}
