#pragma once

#include "income/IncomeMonth.h"

class ReportedRows;

// An earlier month may have been amended since this one was declared. Then the sums of the year that its declaration
// was made with take the place of the downloaded ones, so that its rows can be made again. False when they are the same.
bool UseDeclaredSums(const ReportedRows &declared, const IncomeMonth &month);
// Afterwards: the next calculation asks for the sums of now, and nothing is sent before.
void ForgetDeclaredSums(const IncomeMonth &month);
