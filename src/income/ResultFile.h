#pragma once

#include "Export.h"

#include <QString>

struct IErrorInfo;

// Writes the report of an operation into a file of its own, which the view shows and deletes.
INCOME_API void GiveResultFile(const QString &report, IErrorInfo *error);
