#pragma once

#include "income/views/EditLayout.h"

const TEditLayout &EditLayoutOf(const QString &code);

// Of the columns of a group of deductions that are entered for wages.
std::vector<TRowField> DeductionFields(const char *group);
