#pragma once

#include "income/Export.h"
#include "interfaces/income/IIncomeRow.h"

// Interest and prizes that are exempt from tax as a whole.
INCOME_API bool IsWhollyExempt(const QString &sdxm);

// The most that is exempt of what is paid for the end of a contract.
INCOME_API Money ExemptCompensation(const QString &month);

// Gives a new income its exempt part, for the items where the law says how much that is.
INCOME_API void ExemptIncome(IIncomeRow &row);
