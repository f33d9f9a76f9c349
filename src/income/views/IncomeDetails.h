#pragma once

struct IIncomeItemManager;
struct IIncomeRow;

// Splits the income of foreign staff into days worked and amounts paid at home and abroad, from which the row works out
// the taxed income. True when the row took the values over.
bool ShowSREDetailsEdit(IIncomeItemManager &manager, IIncomeRow &row);
