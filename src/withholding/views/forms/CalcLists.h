#pragma once

#include "withholding/items/TaxItemGroup.h"

struct IYKYJCalcItem;

// The page of the calculation shows the rows of one group at a time.
QString CalcListName(const TaxItemGroup &group);

// Shows the whole reckoning of one person's row.
void ShowYKYJCalcItemMX(const TaxItemGroup &list, IYKYJCalcItem &item);
void ShowJSSMNTBC(); // and how that of an internal retirement comes about

// Whether an amendment computes the accumulated basic deduction anew. False when cancelled.
bool ShowReCalcJcfy(bool &renews);
