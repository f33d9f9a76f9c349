#pragma once

#include "interfaces/income/IKRV_CategoryManager.h"

// The way into classified income.
struct IKRV_FLSD_CategoryManager : virtual IKRV_CategoryManager {
    static constexpr char Guid[] = "{C08742A4-FBF6-4C21-909F-2BF5A2AAF5A4}";
};
