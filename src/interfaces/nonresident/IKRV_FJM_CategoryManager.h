#pragma once

#include "interfaces/income/IKRV_CategoryManager.h"

// The way into non-residents' income.
struct IKRV_FJM_CategoryManager : virtual IKRV_CategoryManager {
    static constexpr char Guid[] = "{9C4607D7-F45C-45F6-932D-9F5899968B93}";
};
