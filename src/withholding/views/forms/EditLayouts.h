#pragma once

#include "income/views/EditLayout.h"

const TEditLayout &EditLayoutOf(const QString &code);

// Of the entered columns of a group of deductions.
std::vector<TRowField> DeductionFields(const char *group);
