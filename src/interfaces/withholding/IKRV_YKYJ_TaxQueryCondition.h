#pragma once

#include "interfaces/income/IIncomeQueryCondition.h"

struct IKRV_YKYJ_TaxQueryCondition : virtual IIncomeQueryCondition { };
