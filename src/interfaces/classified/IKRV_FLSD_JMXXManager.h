#pragma once

#include "interfaces/income/IKRV_JMXXManager.h"

// The reduction schedule of classified income.
struct IKRV_FLSD_JMXXManager : virtual IKRV_JMXXManager {
    static constexpr char Guid[] = "{E1F9E4F6-23B5-4A40-871D-B4857A05F5AC}";
};
