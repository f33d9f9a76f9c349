#pragma once

#include <QString>

// A row of the progressive rate tables of wages and salaries (综合所得, 工资、薪金所得).
struct TTaxBracket {
    int rate; // percent
    int quickDeduction;
    double upTo[3]; // measured by the tax, by the income after tax and by the taxable income
};

// The income month, "yyyyMM", from which the present tables hold.
bool PresentTablesApply(const QString &month);

// kind: what the amount is. 1 the tax, 2 the income after tax, 3 the taxable income. An amount of 0 or less
// is in the first row; another kind finds none.
const TTaxBracket *MonthBracket(int kind, const QString &month, double amount);
const TTaxBracket *YearBracket(int kind, double amount);
