#pragma once

#include "interfaces/income/IIncomeRows.h"

// Rows of comprehensive income, summary rows among them.
struct IKRV_YKYJ_TaxItems : virtual IIncomeRows {
    static constexpr char Guid[] = "{C56E32FE-E601-4984-B9B7-F02C94A72FFD}";
};
