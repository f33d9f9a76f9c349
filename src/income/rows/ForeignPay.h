#pragma once

#include "income/Export.h"
#include "interfaces/frame/Money.h"

#include <QDate>
#include <QStringList>

#include <optional>

struct IIncomeItemManager;
struct INsrItem;

// What somebody without a domicile here got for a period, and where he worked meanwhile.
struct INCOME_API ForeignPay {
    QString formula; // a code of ISYGSCodeDict
    Money daysHere;
    Money daysAbroad;
    Money paidHere;
    Money paidAbroad;

    bool IsApportioned() const; // else the income is taxed as it was entered
    std::optional<Money> TaxedIncome() const; // none: as it was entered
    // What is wrong with the days of pay that was earned between two others: all of them are worked here or abroad.
    QString DescribeOddDays(const QDate &first, const QDate &last, const INsrItem *person) const;
    // Somebody has entered something into a row that had this before: another income does without the formula, and
    // without a formula all pay is taxed. Gives the income that holds then.
    Money FollowEntry(const ForeignPay &before, Money incomeBefore, Money income);
};

// Whose wages of the month name other days than it has, and how.
INCOME_API QStringList OddWorkDays(const IIncomeItemManager &wages);
