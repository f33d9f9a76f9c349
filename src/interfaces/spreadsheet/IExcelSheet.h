#pragma once

#include "IExcelCells.h"

#include <QStringList>

// One sheet of a workbook; columns and rows count from 0.
struct IExcelSheet : virtual IInterface {
    static constexpr char Guid[] = "{A92E78A8-2BE7-43DF-BE62-EAF7939B2701}";

    virtual IExcelCells *Cells() = 0;
    virtual int ColumnCount() const = 0; // as IExcelCells
    virtual QString Name() const = 0;
    virtual int RowCount() const = 0; // as IExcelCells
    virtual void FitColumnWidth(int column) = 0; // to the texts it holds now
    virtual void FormatAsText(int column) = 0; // the whole column: numbers typed there keep all their digits
    // New empty rows before the row, formatted as the one above them. What lies below moves down with its
    // formats, heights, merged cells and drop-down lists; formulas follow. False when the sheet would overflow.
    virtual bool InsertRows(int row, int count) = 0;
    virtual bool DeleteRows(int firstRow, int lastRow) = 0;
    virtual void MergeCells(int firstColumn, int firstRow, int lastColumn, int lastRow) = 0;
    virtual bool SetName(const QString &name) = 0; // false for a name that is taken or not allowed
    virtual bool Visible() const = 0;
    virtual bool SetVisible(bool visible) = 0; // false for the last visible one, which has to stay so
    // Cells in which the user picks one of the choices.
    virtual void SetChoices(int firstColumn, int firstRow, int lastColumn, int lastRow, const QStringList &choices) = 0;
};

struct IExcelSheets : virtual IInterface {
    static constexpr char Guid[] = "{F03DEB83-194F-45EB-AE07-B60F2E5BEDEE}";

    virtual int Count() const = 0;
    virtual IExcelSheet *Sheet(int index) = 0; // null outside the list
    virtual IExcelSheet *Find(const QString &name) = 0; // the exact name; null when there is none
    virtual IExcelSheet *Copy(int index, const QString &name) = 0; // placed last; null when it can't be
};
