/*
 * Search condition for classified income; adds only its own Guid.
 */
#pragma once

#include "interfaces/income/IIncomeQueryCondition.h"

struct IKRV_FLSD_TaxQueryCondition : virtual IIncomeQueryCondition {
    static constexpr char Guid[] = "{C6FEA388-3347-49DA-8AD6-A6E11421D237}";
};
