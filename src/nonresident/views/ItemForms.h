#pragma once

#include "income/views/IncomeEdit.h"

// The form of the income items whose first one has this code.
std::unique_ptr<TIncomeEdit> NewItemForm(const QString &code);
