#pragma once

#include "interfaces/deductions/IKRV_ZXFJKC_ZrrXXManager.h"

// All deductions of one person; null adds somebody's. True when something was saved.
bool ShowZXFJKCEditView(IKRV_ZXFJKC_ZRRXXItem *item, const QString &year);
