#pragma once

#include "IncomeGroup.h"

struct IProgressView;

// Reads the stored rows of a group that a condition finds.
class RowLoader {
public:
    explicit RowLoader(IncomeGroup &group) : m_group(group) { }

    // Rows whose person can't be linked go to unlinked, when there is one.
    void Load(IIncomeRows &items, bool linkPersons, const IIncomeQueryCondition &condition, IProgressView *progress,
              IIncomeRows *unlinked);

private:
    class Reader;
    std::pair<Money, Money> SumsOf(const QString &from, const IIncomeQueryCondition &condition, int count);

    IncomeGroup &m_group;
};

// How many rows a page has, as the user or the installation has set it.
INCOME_API int ItemPageSize();
