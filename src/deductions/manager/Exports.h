#pragma once

#include "Reports.h"

struct IExportInfo;

// Writes the persons in Data as IKRV_ZXFJKC_ZrrXXManager::ExportPersons describes. 0, or -1 with the reason.
int ExportDeductions(int kjywrid, const IExportInfo &info, Progress &progress, IErrorInfo *error);
