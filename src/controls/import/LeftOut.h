#pragma once

#include "ExcelImport.h"

struct IIncomeItemManager;
struct IIncomeRow;

// Whose income of the month isn't in the file that was imported, among the items that the file has. It comes from last
// month or an earlier draft, and is declared unless somebody deletes it. lines are all that the import has stored,
// faulty those that are still to be corrected, sheets the others of the file. changed is called once rows were deleted.
TImportRemainder FindLeftOut(IIncomeItemManager &manager, const std::vector<Ref<IIncomeRow>> &lines,
                             const std::vector<Ref<IIncomeRow>> &faulty, const TImportedFile::Sheets &sheets,
                             const std::function<void()> &changed);

// Tells which sheets of the file have somebody without income in the month; nothing when all were imported.
QString DescribeSheetsLeft(IIncomeItemManager &manager, const TImportedFile::Sheets &sheets);
