#pragma once

#include "Reports.h"

struct CarryOver {
    int persons = 0;
    DeductionOutcome outcome; // who was left out, and why
};

// What the employer collected last year and is still true goes into the year, to be reported anew.
CarryOver CarryDeductionsOver(int kjywrid, const QString &year, IProgressView *view);
bool HasSomethingToCarryOver(int kjywrid, const QString &year); // nothing of the year is there yet
