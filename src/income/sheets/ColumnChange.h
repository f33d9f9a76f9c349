#pragma once

#include "income/rows/IncomeGroup.h"

struct IProgressView;

// Sets a column of many rows to a value, or computes with one, and saves the rows that take the change.
class ColumnChange {
public:
    ColumnChange(IncomeGroup &group, const QString &caption);

    int Apply(IIncomeRows &items, const QString &operation, const QString &value, IProgressView *progress);

private:
    bool ChangeCell(IIncomeRow &row, const std::function<QString(const QString &text)> &change, QString &message);

    IncomeGroup &m_group;
    int m_column;
};
