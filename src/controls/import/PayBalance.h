#pragma once

#include "frame/sheets/SheetTable.h"

// What a heading says about the amounts below it.
enum class PayRole {
    None, // they are no part of a payroll, or not of this month
    Pay,
    OtherPay, // which some payrolls add up with the wages
    Untaxed,
    Employer, // what he pays besides
    Absence, // for which pay is held back
    Deducted,
    PaidOut
};
PayRole PayRoleOf(const SheetTable::Column &column);

// How a payroll comes from what was earned to what is paid out: the amounts tell it, whatever the headings say.
struct PayBalance {
    std::vector<int> Earned; // one column in most payrolls; several when none adds them up
    std::vector<int> Deducted;
    std::vector<int> Others; // have amounts and no part in it: 赡养老人, 社保工资, the employer's insurances

    explicit operator bool() const { return !Earned.empty(); }
    bool IsKept(int column) const; // it isn't deducted, whatever its heading
};

// The balance that holds in the lines of a payroll and corrects its headings least. None without a column of what is
// paid out, and none when nothing balances.
PayBalance FindPayBalance(const SheetTable &table);
