#pragma once

#include "ImportExcelRole.h"

class TSheetHead;

// The sheet of the month is meant, whichever was open last; a list of persons beside a payroll without document numbers
// isn't.
void ChooseMeantSheet(TSheetHead &head, const QString &ruleKey, IColumnInfos &columns);
// A payroll may have a sheet for each department. The workshop's may have other columns than that of the office.
TImportedFile::Sheets FindOtherSheets(TSheetHead &head, const TExcelColumnInfoRecs &rules, const QString &ruleKey,
                                      IColumnInfos &columns);
// As the user knows the list: what stands above the headings, or else its sheet, or the file, with what it pays.
QString TitleOfList(const TSheetHead &head, const QString &fileName, bool isTemplate);
