#pragma once

#include "income/Export.h"

#include <QString>

struct TDeclaredMonth;

// Whose month a declaration is: the KJYWRID of one of the company's departments here, 0 when it has none. That is the
// one under whose number it was sent. What was declared without a number belongs to the whole company: it counts for
// the year of each department, yet it is the month of but one, of that which has its record here, or else of the first.
INCOME_API int DeclaringCompany(const QString &reportKind, const TDeclaredMonth &declared);

// The current one declares apart: what the company has declared without a number elsewhere was never its own.
INCOME_API void SetDeclaresApart();

// The number of the department under which the tax authority has a month. What was declared before the company began to
// declare by department has none, and is amended and voided as it was declared.
QString DeclaringDepartment(const QString &reportKind, const QString &month);
