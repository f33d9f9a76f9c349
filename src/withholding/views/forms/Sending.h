#pragma once

#include "income/views/SendingChecks.h"

// What the page that sends shows and checks of comprehensive income.

std::vector<Ref<TReportItem>> SummarizeIncome(const IKRV_DeclareInfo &record);
std::span<const TSendingCheck> IncomeChecks();
bool IsTaxUpToDate(); // everybody's is calculated, and from earlier months as they are now
void ReportSending(const IKRV_DeclareInfo &record); // to those who count which functions are used
