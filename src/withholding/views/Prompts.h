#pragma once

#include "income/views/ImportChoice.h"

struct IKRV_YKYJ_TaxItemManager;
struct TDeductionHints;

// Questions and reminders around the month's rows.

// How the rows of the month come in: wages can also be copied from the month before.
TImportChoice ShowPromtImp(IKRV_YKYJ_TaxItemManager *manager);

// Reminds of downloading deductions first, until the user has enough of it this month.
void ShowZxfjkcHintInZCGZXJ(bool ofWages);

TDeductionHints DeductionHints(); // raises when they can't be told
// Persons whose special additional deductions look wrong; false when the user wants to go back to the rows. Whose wage
// lacks what was collected is left out when he has just heard of it.
bool ShowYkyjZxfjkcTS(bool knowsMissing);

// What to fill in, for everybody or for the persons selected in the list.
struct TPrefill {
    bool selectedOnly = false;
    bool deductions = false;
    bool pension = false;
};
bool ShowYKYJSelect(TPrefill &prefill, bool pensionOnly);
// Persons with deductions that were collected twice; false cancels the prefill.
bool ShowYKYJCheckRes(const QString &lines);
