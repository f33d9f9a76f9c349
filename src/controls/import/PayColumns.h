#pragma once

#include "PayBalance.h"
#include "SheetSums.h"

// Which column of a list is somebody's whole income. Headings often leave that open, so the amounts decide: a column
// that in every line is the sum of another and its neighbours is the whole, and so is one from which absence is taken.
class PayColumns {
public:
    struct Choice {
        int column;
        bool isGuess = false;
        int other = -1; // that might be meant instead
        std::vector<int> added = {}, taken = {}; // other columns that it takes to have the whole
    };

    // deducted: the insurances. isOther tells headings of another kind of income, which is declared by itself.
    PayColumns(const SheetTable &table, const PayBalance &balance, std::vector<int> deducted,
               const std::function<bool(const QString &heading)> &isOther);

    // What the headings say, and which others they would allow.
    Choice Settle(Choice named, const std::vector<int> &rivals) const;
    // What may be the income when no heading says so: the last sum of several parts, or else the largest amount of a
    // line. -1 when nothing may.
    int Guess() const;

private:
    Choice Balanced(int named) const;
    PayRole Role(int column) const { return m_roles[static_cast<size_t>(column)]; }
    int WholeOf(int part) const;
    bool IsTotal(int column) const;
    bool Holds(int whole, int part, bool withOthers = false) const;
    bool IsAfterInsurances(int column, int whole) const;
    bool HasInsurances(int column, int whole) const; // they aren't taken from it in every line
    Choice WithoutOtherPay(Choice choice) const;
    Choice WithWhatFollows(Choice choice) const;
    int FindLargest() const;
    Choice ButTaxable(Choice choice) const;
    int RivalOf(int column) const;

    const SheetTable &m_table;
    const SheetSums m_sums;
    const PayBalance &m_balance;
    const std::vector<int> m_deducted;
    std::vector<PayRole> m_roles; // by column
};
