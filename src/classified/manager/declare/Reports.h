#pragma once

#include "income/declare/DeclareManager.h"

// The month's rows. Raises Refusal when any of them can't be declared, with all reasons at once.
DeclareReport WriteIncomeReport(const IKRV_DeclareInfo &record, const QString &folder);

// The attached schedules of a month; a file without entries has no name, except that of the reductions.
QString WriteReductions(const QString &month, const QString &folder);
QString WriteShareTransfers(const QString &month, const QString &folder);
