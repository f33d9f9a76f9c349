#pragma once

#include "PayBalance.h"
#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

// The columns of insurances, funds and donations that the employee pays and an import of wages doesn't take, which
// costs him tax. Sums of what is taken are left out rightly.
std::vector<int> DeductionsLeftOut(const SheetTable &table, const PayBalance &balance,
                                   const TExcelColumnInfoRecs &rules);
