#pragma once

#include "interfaces/income/IIncomeItemManager.h"

// Lists rows whose persons don't fit the income item; the user may delete them or keep the list as a text. 1 after
// they were deleted, 2 when they stay, 0 without a window when there are none.
int ShowErrorTaxItemList(const QString &itemName, IIncomeItemManager *manager, IIncomeRows *rows);
