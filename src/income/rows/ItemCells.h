#pragma once

#include "income/Export.h"

#include <QString>

class IncomeGroup;
struct IColumnInfo;
struct IIncomeRow;

// The text of a row's cell as it is shown.
QString CellText(IncomeGroup &group, IIncomeRow &row, const IColumnInfo &column);
// A text that was entered into a row; raises when it doesn't fit.
void SetCellText(IncomeGroup &group, IIncomeRow &row, const IColumnInfo &column, const QString &text);
