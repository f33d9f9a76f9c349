#pragma once

#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <QStringList>

#include <functional>

// The headings of a sheet that somebody made for himself: titles may stand above them, and they may take two lines
// with merged cells. Everything that reads such sheets finds them here, so that all read the same.
class SheetTable {
public:
    struct Column {
        QString Caption; // as it is shown, without stars; where it says too little, with what stands above it
        QString Plain; // ready to be compared, without what stands above
        QString Group; // what stands above it, likewise ready, when it makes another thing of the column
        QStringList Titles; // all that stands above it, likewise ready, the nearest first
        QString Currency; // of its amounts when it is a foreign one: 美元
        bool IsHidden = false;
        bool IsUntitled = false; // others of that name have a title above, which may be meant for this one too
        int Unit = 1; // of its amounts in yuan, which may stand in the heading or above the table: 10000 for 万元
    };

    SheetTable() = default;
    // Where each month has a table of its own below the others, isOfMonth tells which ones are meant by their titles.
    explicit SheetTable(IExcelSheet &sheet, TMonthInTitle isOfMonth = nullptr);

    // The visible sheets that can be meant, first the one that was open when the file was saved. None when no sheet
    // has headings for name or document number.
    static std::vector<SheetTable> FindAll(IExcelService &excel, TMonthInTitle isOfMonth = nullptr);
    // The first of them, or the one of that name when it has headings.
    static SheetTable Find(IExcelService &excel, const QString &sheetName, TMonthInTitle isOfMonth = nullptr);

    explicit operator bool() const { return m_rank > 0; }
    bool HasData() const { return m_dataRow >= 0; }
    IExcelSheet &Sheet() const { return *m_sheet; }
    IExcelCells &Cells() const { return *m_sheet->Cells(); }
    const std::vector<Column> &Columns() const { return m_columns; }
    // The captions as they are offered to the user: one that is there already gets its number, a hidden one first.
    QStringList Captions() const;
    // The column with such a caption, whatever unit stands behind it; of several the expected one. -1 when none is
    // meant.
    int IndexOf(const QString &caption, int expected = -1) const;
    int FirstHeading() const { return m_first; } // rows from 0
    int LastHeading() const { return m_last; }
    bool HasNumber() const { return m_number >= 0; }
    int NumberColumn() const { return m_number; } // of documents; -1 without one
    bool NamesSomebody(int row) const; // whom the line is about, by document number where the list has them
    int DataRow() const { return m_dataRow; } // the first one; -1 without data
    // A line of headings that comes once more, as on each page of a printed list.
    bool IsRepeated(int row) const;
    // Why lines can't be read under these columns as one table: another one stands below or beside it. Else nothing.
    QString WhyNoTable(const std::vector<int> &columns) const;
    // Sums, signatures and departments: such a line begins with 合计 or the like and names nobody.
    bool IsFooter(int row) const { return IsOfOtherTable(row) || IsFooter(Cells(), row, m_number) || IsNote(row); }

    // Without blanks, stars and what is said once more in English, and with brackets of one kind.
    static QString Plain(const QString &heading);
    // The same without the unit behind it: 取得成本(元) is 取得成本.
    static QString WithoutUnit(const QString &plain);
    static bool IsFooter(const IExcelCells &cells, int row, int numberColumn);
    // 配偶身份证号 is no document of the person whom the line is about.
    static bool IsOfRelative(const QString &plain);

private:
    struct Part;
    std::vector<Part> FindParts(TMonthInTitle isOfMonth) const;
    bool HasAmounts(const Part &part) const;
    void LeaveOtherTables(TMonthInTitle isOfMonth);
    bool IsOfOtherTable(int row) const;
    bool HasHeadings(int row) const;
    void FindAnchor();
    int FindNumbers() const;
    void FindAnchorOfNumbers();
    void FindLastPerson();
    bool IsGroupLine(int row) const;
    bool IsLowerLine(int row) const;
    bool IsNote(int row) const;
    bool IsNumbering(int row) const;
    int UnitOfAll() const;
    QString CurrencyOfAll() const;
    void BuildColumns();
    QStringList Texts(int row) const;

    Ref<IExcelSheet> m_sheet;
    std::vector<std::pair<int, int>> m_otherTables; // rows of tables that aren't meant, from and to
    std::vector<Column> m_columns;
    std::vector<QStringList> m_lines; // of headings, ready to be compared
    int m_rank = 0; // how sure the headings are
    int m_first = -1;
    int m_last = -1;
    int m_dataRow = -1;
    int m_lastPerson = -1; // the last row with a document number
    int m_name = -1; // columns
    int m_number = -1;
};

// The sheet that a user means with a file: the one that was open when it was saved, if it fits, else the first visible
// one that does. Null when none does.
IExcelSheet *FindMeantSheet(IExcelService &excel, const std::function<bool(const IExcelCells &cells)> &fits);
