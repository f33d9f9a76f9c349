#pragma once

#include "interfaces/income/IKRV_JZXXManager.h"

// The donation schedule of classified income.
struct IKRV_FLSD_JZXXManager : virtual IKRV_JZXXManager {
    static constexpr char Guid[] = "{A39B9D7F-A25D-4B9A-A07E-7489FD372BFB}";
};
