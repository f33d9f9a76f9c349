#pragma once

#include "IncomeMonth.h"

#include <QHash>

// Departments of a company declare apart, and each taxes by what it has paid itself: who moves to another one in the
// middle of a year pays too little. Months that were declared without a number count for everybody. Gives whom of the
// register others have paid since January: "一部：1月、2月" by NSRID.
INCOME_API QHash<QString, QString> PaidByOtherDepartments(const IncomeMonth &month);
