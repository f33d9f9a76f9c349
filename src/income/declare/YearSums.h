#pragma once

#include "income/Export.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IKRV_DeclareInfo.h"

#include <QStringList>

// What a row counts since January, and the columns of an earlier month's row that this includes.
struct YearSum {
    const char *property;
    const char *upTo;
};

// A month that is amended because an earlier one was begins with sums of the year that have followed that one. Changes
// the rows of the manager's item in the month of the record, whose table is named. Gives whose.
INCOME_API QStringList FollowAmendedMonths(IIncomeItemManager &manager, const IKRV_DeclareInfo &record,
                                           const QString &declarations, const std::vector<YearSum> &sums);
