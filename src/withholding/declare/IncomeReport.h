#pragma once

#include "income/declare/DeclareManager.h"

// The month's rows. Raises Refusal when any of them can't be declared, with all reasons at once.
DeclareReport WriteYKYJReport(const IKRV_DeclareInfo &record, const QString &folder);

// What the report says under an element, as SQL of the row "r": exports say the same.
QString ReportedValue(const char *element, bool isSummary);
