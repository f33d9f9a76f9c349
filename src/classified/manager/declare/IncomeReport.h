#pragma once

#include "income/declare/DeclareManager.h"

// The month's rows. Raises Refusal when any of them can't be declared, with all reasons at once.
DeclareReport WriteIncomeReport(const IKRV_DeclareInfo &record, const QString &folder);
