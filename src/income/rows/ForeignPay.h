#pragma once

#include "income/Export.h"
#include "interfaces/frame/Money.h"

#include <optional>

// What somebody without a domicile here got for a period, and where he worked meanwhile.
struct INCOME_API ForeignPay {
    QString formula; // a code of ISYGSCodeDict
    Money daysHere;
    Money daysAbroad;
    Money paidHere;
    Money paidAbroad;

    bool IsApportioned() const; // else the income is taxed as it was entered
    std::optional<Money> TaxedIncome() const; // none: as it was entered
    // Somebody has entered something into a row that had this before: another income does without the formula, and
    // without a formula all pay is taxed. Gives the income that holds then.
    Money FollowEntry(const ForeignPay &before, Money incomeBefore, Money income);
};
