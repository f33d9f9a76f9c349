#pragma once

#include "workbook/Workbook.h"

#include "frame/InterfacedObject.h"
#include "interfaces/spreadsheet/IExcelSheet.h"

#include <optional>

// A sheet and its cells, seen through the interfaces. It keeps the workbook, so that who holds a Ref
// can go on reading after the service has opened another.
class TExcelSheet final : public TInterfacedObject, public IExcelSheet, public IExcelCells {
public:
    TExcelSheet(std::shared_ptr<Book::Workbook> book, int number) : m_book(std::move(book)), m_number(number) { }

    IExcelCells *Cells() override { return this; }
    int ColumnCount() const override;
    QString Name() const override { return Sheet().name; }
    int RowCount() const override { return Sheet().RowCount(); }
    void FitColumnWidth(int column) override;
    void FormatAsText(int column) override;
    bool InsertRows(int row, int count) override;
    bool DeleteRows(int firstRow, int lastRow) override;
    void MergeCells(int firstColumn, int firstRow, int lastColumn, int lastRow) override;
    bool SetName(const QString &name) override;
    bool Visible() const override { return Sheet().visibility == Book::Visibility::Visible; }
    bool SetVisible(bool visible) override;
    void SetChoices(int firstColumn, int firstRow, int lastColumn, int lastRow, const QStringList &choices) override;

    QString Text(int column, int row) const override;
    QString AmountText(int column, int row) const override;
    QString DateText(int column, int row) const override;
    bool IsNumber(int column, int row) const override;
    bool IsRowEmpty(int row) const override;
    bool IsRowHidden(int row) const override;
    bool IsColumnHidden(int column) const override;
    void WriteNumber(int column, int row, double number) override;
    void WriteInteger(int column, int row, qint64 number) override;
    void WriteText(int column, int row, const QString &text) override;
    void WriteDate(int column, int row, const QDate &date) override;
    void WriteNumberWithDecimals(int column, int row, double number, int decimals) override;
    Ref<IExcelCell> Cell(int column, int row) override;

private:
    Book::Sheet &Sheet() const { return *m_book->sheets[static_cast<size_t>(m_number)]; }
    template <class Result, class Reading>
    Result Read(int column, int row, Reading &&read) const; // from the cell, with its formula calculated
    Book::Cell *Write(int column, int row, const Book::Value &value); // null outside the largest sheet

    std::shared_ptr<Book::Workbook> m_book;
    int m_number;
    mutable std::optional<int> m_columns; // counting them walks over all rows
    mutable struct {
        int first = 0, last = -1;
        bool isFolded = false;
    } m_group; // of rows, the last one that was asked about
};

class TExcelSheets final : public TInterfacedObject, public IExcelSheets {
public:
    explicit TExcelSheets(std::shared_ptr<Book::Workbook> book);

    int Count() const override { return static_cast<int>(m_sheets.size()); }
    IExcelSheet *Sheet(int index) override;
    IExcelSheet *Find(const QString &name) override;
    IExcelSheet *Copy(int index, const QString &name) override;

private:
    void AddMissing();

    std::shared_ptr<Book::Workbook> m_book;
    std::vector<Ref<TExcelSheet>> m_sheets;
};
