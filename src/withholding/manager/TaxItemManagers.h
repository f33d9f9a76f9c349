#pragma once

#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"

// All fourteen, in the order of the category manager.
QList<Ref<IKRV_YKYJ_TaxItemManager>> NewTaxItemManagers();
