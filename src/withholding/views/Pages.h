#pragma once

#include "income/views/Pages.h"

// The views of comprehensive income, each opened by the code of its function (see Entry.cpp).

int ShowIncomeItem(const QString &parameters); // SDXM, NbFuncCode, FYKYJMainForm
