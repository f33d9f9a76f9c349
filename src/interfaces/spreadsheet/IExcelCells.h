#pragma once

#include "interfaces/frame/Interface.h"

#include <QDate>

struct IExcelCell : virtual IInterface {
    virtual QString Text() const = 0; // as IExcelCells::Text
    virtual void SetNumber(double number) = 0;
    virtual void SetText(const QString &text) = 0;
};

// The cell grid of a sheet. Columns and rows count from 0 and come in this order. What is written keeps
// the format that the cell has; reading outside the used range gives an empty text.
struct IExcelCells : virtual IInterface {
    virtual int ColumnCount() const = 0; // up to the last used one
    virtual int RowCount() const = 0; // up to the last used one, headings included
    // What the user sees: dates and decimals as formatted, but numbers without grouping and currency, so
    // that they can be read as numbers, and long ones with all their digits.
    virtual QString Text(int column, int row) const = 0;
    // The same where an amount or a date is wanted: numbers come with all their decimals (12.345%), dates as
    // yyyy-MM-dd, however they are shown. Texts come as Text gives them, but a mere - or / is nothing.
    virtual QString AmountText(int column, int row) const = 0;
    virtual QString DateText(int column, int row) const = 0;
    virtual bool IsNumber(int column, int row) const = 0; // which keeps 15 digits
    virtual bool IsRowEmpty(int row) const = 0;
    virtual bool IsRowHidden(int row) const = 0;
    virtual bool IsColumnHidden(int column) const = 0;
    virtual void WriteNumber(int column, int row, double number) = 0;
    virtual void WriteInteger(int column, int row, qint64 number) = 0;
    virtual void WriteText(int column, int row, const QString &text) = 0; // an empty text empties the cell
    virtual void WriteDate(int column, int row, const QDate &date) = 0; // an invalid date empties the cell
    virtual void WriteNumberWithDecimals(int column, int row, double number, int decimals) = 0; // shown with them
    virtual Ref<IExcelCell> Cell(int column, int row) = 0;
};
