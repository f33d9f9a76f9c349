#pragma once

#include "interfaces/income/IIncomeRows.h"

// Rows of classified income.
struct IKRV_FLSD_TaxItems : virtual IIncomeRows {
    static constexpr char Guid[] = "{A1E3D0FE-7C99-4357-AEA4-5218CBB2F926}";
};
