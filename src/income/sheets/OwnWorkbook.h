#pragma once

#include "income/Export.h"
#include "interfaces/spreadsheet/IExcelService.h"

// The spreadsheet service for a workbook of one's own: another one may be open in the shared one.
INCOME_API Ref<IExcelService> NewExcelService();
// The same with the file that the user imports. Raises a Refusal when it can't be read.
INCOME_API Ref<IExcelService> OpenImportFile(const QString &fileName);
