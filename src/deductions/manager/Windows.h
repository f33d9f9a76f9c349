#pragma once

#include "Months.h"
#include "law/TaxLaw.h"

class TDeductionRow;

inline const int FirstDeductionMonth = MonthOf(TaxLaw::PresentLaw.Day()); // there were none before

// Computes the months of its year in which a row counts, and of a loan how long it runs. A window that begins after its
// end is empty; without the dates that it follows from there is none.
void SetWindowOf(TDeductionRow &row);

inline int MonthOfBirthday(const QDate &birth, int age)
{
    return MonthOf(birth) + 12 * age;
}
