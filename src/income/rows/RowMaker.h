#pragma once

#include "IncomeGroup.h"

struct IProgressView;

// Makes and stores rows of a group for many persons at once. Who got none stands in a report for the user.
class RowMaker {
public:
    explicit RowMaker(IncomeGroup &group) : m_group(group) { }

    // A row without income for each person.
    int MakeEmpty(INsrItems &persons, IIncomeRows &target, IProgressView *progress, const QString &params);
    // Last month's rows, dated anew; 6 when none could be taken over.
    int CopyFormerMonth(const QString &month, IIncomeRows *target, IProgressView *progress);

private:
    int Save(IIncomeRows &rows, IIncomeRows *target, QStringList &refused, IProgressView *progress);
    void ReplaceResultFile(const QString &report);

    IncomeGroup &m_group;
};
