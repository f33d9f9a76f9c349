#pragma once

#include <QString>

// The number of the department under which the tax authority has a month. What was declared before the company began to
// declare by department has none, and is amended and voided as it was declared.
QString DeclaringDepartment(const QString &reportKind, const QString &month);
