#pragma once

#include "interfaces/frame/Money.h"

struct IKRV_YKYJ_TaxItemManager;
struct IKRV_YKYJ_TaxItemManagerHZXM;

// Rows without persons, where income of the manager's items may be declared so.

IKRV_YKYJ_TaxItemManagerHZXM *SummariesOf(const IKRV_YKYJ_TaxItemManager &manager); // null where not
int SummaryCount(const IKRV_YKYJ_TaxItemManager &manager); // each stands for one person
Money SummaryIncome(const IKRV_YKYJ_TaxItemManager &manager);
