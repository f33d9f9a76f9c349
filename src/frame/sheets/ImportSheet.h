#pragma once

#include "SheetTable.h"
#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

// How the members of findings and cells are written, see INsrItem and IIncomeRow.
enum class SheetJson { Persons, Incomes }; // "colId", "ColId"

// What a column wants of its cells.
enum class SheetCell {
    Shown, // the text that the user sees: 00123, 50%
    Amount, // the number with all its decimals, however few are shown; money in yuan
    Date, // yyyy-MM-dd, however it is shown
    Name, // without blanks between Chinese characters, and without remarks when the user wants it so
};

// The lines of a user's workbook under the columns that were chosen for it (GetExcelRoleText). Rows count from 0;
// what is shown to the user counts from 1.
//
//   ImportSheet sheet(fileName, rules);                    raises when the file can't be read
//   const int number = sheet.RuleOf({"证件号码"});
//   sheet.Expect(sheet.RuleOf({"收入"}), SheetCell::Amount);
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
    void Expect(int rule, SheetCell kind);
    bool HasColumn(int rule) const { return rule >= 0 && m_rules[static_cast<size_t>(rule)].ExcelIndex >= 0; }
    QString ValueOfAll(int rule) const { return rule < 0 ? QString() : m_rules[static_cast<size_t>(rule)].Value; }
    QString Cell(int rule, int row) const; // as the column wants it; empty without a column
    QString Text(int rule, int row) const; // without blanks around it
    bool HasLostDigits(int rule, int row) const; // see CellTexts
    // What the sheet says about a document: in the column of types, or by the heading of the numbers, as 护照号码 does.
    QString DocumentType(int typeRule, int numberRule, int row) const;
    bool IsNumber(int rule, int row) const; // no text: it keeps 15 digits
    bool IsBlank(int row) const; // in the chosen columns
    // The lines below the headings of these rules; headings that are repeated further down are left out, and so are
    // sums and signatures.
    std::vector<int> DataRows(std::initializer_list<int> keys) const;
    // All cells of a line by the place of their rule, as the page of results shows them.
    QString Content(int row, SheetJson kind) const;

private:
    void FindColumns();
    int Find(const QString &caption, int expected) const;
    QString Amount(const TExcelColumnInfoRec &rule, int column, int row) const;
    QString Sum(const TExcelColumnInfoRec &rule, int row) const;
    bool IsHeading(int row, std::initializer_list<int> keys) const;

    TExcelColumnInfoRecs m_rules;
    std::vector<SheetCell> m_kinds; // by rule
    SheetTable m_table; // none in a sheet without names and document numbers
    IExcelCells *m_cells = nullptr;
    Ref<IExcelSheet> m_sheet; // stays when another file is opened
};

// Adds a finding to such a list; of several for one property the first stays. Without a property it marks the
// whole line. A hint keeps no line from being saved.
QString AddFinding(const QString &findings, SheetJson kind, const QString &propName, const QString &message, int row,
                   bool isHint = false);

// By which files with the same headings are known.
quint32 HashOfHeadings(const QString &headings);
