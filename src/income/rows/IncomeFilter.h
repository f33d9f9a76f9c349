#pragma once

#include "interfaces/income/IIncomeQueryCondition.h"

struct IIncomeRow;

// What a condition asks for, as the rest of a WHERE for the row table t; the person's columns stand in n.
struct IncomeFilter {
    explicit IncomeFilter(const IIncomeQueryCondition &condition);

    QString sql; // starts with " AND " unless empty
    bool needsPersons = false;
};

// Whether a row that is loaded already fits the condition.
bool Matches(const IIncomeRow &row, const IIncomeQueryCondition &condition);
