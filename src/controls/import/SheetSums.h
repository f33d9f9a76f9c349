#pragma once

#include "frame/sheets/SheetTable.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/Money.h"
#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

bool IsMoney(const IColumnInfo &column); // of the system's columns

// The amounts in the lines of a sheet that name somebody. Nothing stands in a column that isn't there.
class SheetSums {
public:
    explicit SheetSums(const SheetTable &table) : m_table(table) { }

    Money Amount(int column, int row) const;
    Money Amount(const TExcelColumnInfoRec &rule, int row) const; // with its parts
    bool HasAmounts(int column) const; // other than 0
    bool HasLine(const std::function<bool(int row)> &fits) const;
    // How an amount comes from its columns, in the line where most of them have one: 8,000.00＋500.00＝8,500.00.
    QString Reckoning(const TExcelColumnInfoRec &rule) const;

private:
    const SheetTable &m_table;
};
