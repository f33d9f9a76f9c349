#pragma once

#include "income/views/SendingChecks.h"

// What the page that sends shows and checks of comprehensive income.

std::vector<Ref<TReportItem>> SummarizeIncome(const IKRV_DeclareInfo &record);
std::span<const TSendingCheck> IncomeChecks();
void ReportSending(const IKRV_DeclareInfo &record); // to those who count which functions are used
