/*
 * Adds only a Guid of its own to the general income condition.
 */
#pragma once

#include "interfaces/income/IIncomeQueryCondition.h"

struct IKRV_FJM_TaxQueryCondition : virtual IIncomeQueryCondition {
    static constexpr char Guid[] = "{DF20205C-3EF5-4E6A-BE42-7BCBE40678A0}";
};
