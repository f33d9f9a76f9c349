#pragma once

#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

class TSheetHead;

// What only the user knows of a sheet whose columns are settled: whether its month and kind of income are meant, its
// hidden rows, its units and signs, and the remarks behind names. rules keep the answers. False when he gives up.
bool AskAboutSheet(const TSheetHead &head, const QString &ruleKey, IColumnInfos &columns, TExcelColumnInfoRecs &rules);
