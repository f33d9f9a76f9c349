#pragma once

#include "interfaces/frame/Interface.h"

// Collects which functions are used. Its outcome never matters to a caller.
struct ILogManager : virtual IInterface {
    static constexpr char Guid[] = "{5ABBFDBD-0EDD-44E7-A8AD-5B304D80C9EB}";

    virtual QString SessionId() = 0;
    virtual void Start() = 0;
    virtual void SendEvents(const QString &events) = 0; // a JSON array of objects
};
