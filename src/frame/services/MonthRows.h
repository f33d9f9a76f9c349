#pragma once

#include "frame/Module.h"
#include "interfaces/income/IMonthRows.h"

// After a change below them, the managers of rows forget theirs. One that nobody has asked for yet holds none.
inline void ForgetMonthRows()
{
    for (const char *guid : IMonthRows::Managers) {
        const Ref<IInterface> manager = GetServiceFactory()->FindInstance(QString::fromLatin1(guid));
        if (auto *rows = As<IMonthRows>(manager))
            (void)rows->ReSet();
    }
}
