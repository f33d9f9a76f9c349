#pragma once

#include "income/views/IncomeEdit.h"

// What the editor of an income item shows below the person.
struct TEditGroup {
    const char *caption;
    std::vector<TRowField> fields;
};

struct TEditLayout {
    const char *code; // of the manager's first income item
    int columns;
    std::vector<TEditGroup> groups;
};

const TEditLayout &EditLayoutOf(const QString &code);
