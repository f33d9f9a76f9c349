#pragma once

#include "interfaces/IIncomeItemManager.h"

#include <QStringList>

#include <vector>

// A field of the form that edits an income row.
struct TIncomeField {
    enum Kind { Amount, Computed, Choice, Text };

    const char *property;
    const char *control;
    const char *caption;
    Kind kind = Amount;
    const char *unit = "";
};

// One kind of classified income: what its list and its edit form differ in.
struct TIncomeForm {
    const char *functionCode;
    const char *list; // names of the two forms
    const char *editor;
    IIncomeItemManager *(*manager)(); // null when it can't be made
    QStringList (*items)(); // that a new row can have
    QStringList (*exempt)(); // of these, whose income is exempt as a whole
    const char *summaryCode; // activates rows without persons; empty where there are none
    std::vector<TIncomeField> income;
    std::vector<TIncomeField> deductions;
    std::vector<TIncomeField> tax;
};

const TIncomeForm *FindIncomeForm(const QString &functionCode); // null when there is none
