#pragma once

#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <QStringList>

// How the members of findings and cells are written, see INsrItem and IIncomeRow.
enum class SheetJson { Persons, Incomes }; // "colId", "ColId"

// The lines of a user's workbook under the columns that were chosen for it (GetExcelRoleText). Rows count from 0;
// what is shown to the user counts from 1.
//
//   ImportSheet sheet(fileName, rules);                    raises when the file can't be read
//   const int number = sheet.RuleOf({"证件号码"});
//   for (const int row : sheet.DataRows({number})) {
//       person->SetCellText(sheet.Content(row, SheetJson::Persons));
//       person->SetZZHM(sheet.Text(number, row)); ...
class ImportSheet {
public:
    ImportSheet(const QString &fileName, const TExcelColumnInfoRecs &rules);
    ~ImportSheet();
    Q_DISABLE_COPY_MOVE(ImportSheet)

    const TExcelColumnInfoRecs &Rules() const { return m_rules; }
    int RowCount() const { return m_cells->RowCount(); }
    // The last rule with one of the captions, stars aside and in any letter case; -1 when absent.
    int RuleOf(std::initializer_list<const char *> captions) const;
    bool HasColumn(int rule) const { return rule >= 0 && m_rules[static_cast<size_t>(rule)].ExcelIndex >= 0; }
    QString Cell(int rule, int row) const; // as it stands there; empty without a column
    QString Text(int rule, int row) const { return Cell(rule, row).trimmed(); }
    bool IsBlank(int row) const;
    // The lines below the headings of these rules; headings that are repeated further down are left out.
    std::vector<int> DataRows(std::initializer_list<int> keys) const;
    // All cells of a line by the place of their rule, as the page of results shows them.
    QString Content(int row, SheetJson kind) const;

private:
    bool IsHeading(int row, std::initializer_list<int> keys) const;
    int CountHeadings(const IExcelCells &cells) const;

    TExcelColumnInfoRecs m_rules;
    IExcelCells *m_cells = nullptr;
    Ref<IExcelSheet> m_sheet; // stays when another file is opened
};

// Adds a finding to such a list; of several for one property the first stays. Without a property it marks the
// whole line.
QString AddFinding(const QString &findings, SheetJson kind, const QString &propName, const QString &message, int row);

// By which files with the same headings are known.
quint32 HashOfHeadings(const QString &headings);
