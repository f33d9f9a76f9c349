#pragma once

#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

#include <QHash>

class TSheetHead;

// What the user has confirmed for files like this one, by property: the place of the sheet's column, -1 for one that
// stays empty. Nothing when there was no such file. Each kind of import (ruleKey) remembers each layout; a month in a
// heading, as in 11月工资, makes no other layout of it.
QHash<QString, int> LoadImportRules(const QString &ruleKey, const TSheetHead &head);
void SaveImportRules(const QString &ruleKey, const TSheetHead &head, const TExcelColumnInfoRecs &rules);
// A payroll may have a column for each month of the year. Then this leads to the one of the month that is worked on, if
// there is one, and the user has to confirm it: false for a column without such sisters.
bool FindColumnOfMonth(const TSheetHead &head, int &column);
// The sheet of the month that is worked on when another month's was chosen; else nothing.
QString SheetOfMonth(const TSheetHead &head);
