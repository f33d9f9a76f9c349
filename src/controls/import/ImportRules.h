#pragma once

#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

#include <QHash>

class TSheetHead;

// What the user has confirmed for files like this one, by property: the place of the sheet's column, -1 for one that
// stays empty. Nothing when there was no such file. Each kind of import (ruleKey) remembers each layout; a month in a
// heading, as in 11月工资, makes no other layout of it.
QHash<QString, int> LoadImportRules(const QString &ruleKey, const TSheetHead &head);
void SaveImportRules(const QString &ruleKey, const TSheetHead &head, const TExcelColumnInfoRecs &rules);
