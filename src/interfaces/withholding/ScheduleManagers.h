#pragma once

#include "interfaces/income/IInsuranceManager.h"
#include "interfaces/income/IKRV_JMXXManager.h"

// The attached schedules of comprehensive income. Donations are those of IKRV_ScheduleManager.

struct IKRV_YKYJ_JMXXManager : virtual IAuthorsJMXXManager {
    static constexpr char Guid[] = "{6C0B3F52-41D7-4E8A-9A63-2F1D5B7C8E04}";
};

struct IKRV_YKYJ_SYJKBXManager : virtual IInsuranceManager { // health
    static constexpr char Guid[] = "{A3D1E0C7-5B92-4F46-8E1A-7C60B94D2F15}";
};

struct IKRV_YKYJ_SYYLBXManager : virtual IInsuranceManager { // pension, deferred tax
    static constexpr char Guid[] = "{D85F2B16-9C34-47A0-B7E9-13A6C0E85D72}";
};
