#pragma once

#include "interfaces/income/IIncomeRows.h"

// Rows of non-residents' income.
struct IKRV_FJM_TaxItems : virtual IIncomeRows {
    static constexpr char Guid[] = "{03A853D0-2860-4653-9841-2CBBC4784275}";
};
