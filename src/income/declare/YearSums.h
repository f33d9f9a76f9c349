#pragma once

#include "income/Export.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IKRV_DeclareInfo.h"

#include <QStringList>

// What a row counts since January, and the columns of an earlier month's row that this includes.
struct YearSum {
    const char *property;
    const char *upTo;
    bool isBefore = false; // holds the earlier months alone
};

enum class Following {
    Begins, // the month is amended because an earlier one was
    Open, // it may have followed already: a row does as long as it has the sums of before
};

// After earlier months were amended, the sums of the year follow them in a later one. Changes the rows of the manager's
// item in the month of the record, whose table is named. Gives whose.
INCOME_API QStringList FollowAmendedMonths(IIncomeItemManager &manager, const IKRV_DeclareInfo &record,
                                           const QString &declarations, const std::vector<YearSum> &sums,
                                           Following month = Following::Begins);
INCOME_API QString DescribeFollowed(const QStringList &persons);
