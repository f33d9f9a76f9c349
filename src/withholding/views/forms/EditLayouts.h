#pragma once

#include "income/views/EditLayout.h"

const TEditLayout &EditLayoutOf(const QString &code);
