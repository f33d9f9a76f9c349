#pragma once

#include "deductions/common/SheetLayout.h"

#include <QHash>
#include <QSet>

// A workbook as its reader delivers it: the texts of its sheets. What lies outside is empty.
struct TMyExcel {
    struct Sheet {
        QString name;
        QHash<int, QStringList> rows;
        QSet<std::pair<int, int>> unclearMonths; // columns and rows of number cells that show 2026.1

        QString Text(int column, int row) const { return rows.value(row).value(column).trimmed(); }
        QString Text(SheetLayout::Cell cell) const { return Text(cell.column, cell.row); }
        int LastRow() const; // with a text behind the first column, at least 1
        int FindHeading(const char *heading, int from) const; // in the first column; behind the last row when absent
        bool HasText(int column, int from, int to) const; // before the row "to"
    };

    QString file;
    QList<Sheet> sheets;
};
