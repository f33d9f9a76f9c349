#pragma once

#include "IncomeMonth.h"
#include "law/DeductedMonths.h"

#include <QHash>

// The months of a year in which somebody has worked for the company: all of them count, also those before he left and
// came back. From its first day on the register knows when somebody works here. What was before that day is told by his
// income: the rows stored here with what was deducted from them, and the months that the tax authority's sums name.
class INCOME_API Employment {
public:
    using Months = std::bitset<12>; // January first

    explicit Employment(IncomeMonth month) : m_month(std::move(month)) { } // from January to the month

    // With an income item, only that item tells of an earlier employment.
    Months Of(const INsrItem &person, const QString &sdxm = {}) const;
    // Those that the register doesn't know.
    Months Earlier(const INsrItem &person, const QString &sdxm = {}) const;
    // Whether he was paid here before the register's first day, by the month and the year before it.
    bool HasEarlier(const INsrItem &person) const;

    bool IsOf(const IncomeMonth &month) const { return m_month == month; }

private:
    using Paid = QHash<QString, DeductedMonths>; // by item
    const Paid *Find(const INsrItem &person) const;
    void Read() const;

    IncomeMonth m_month;
    mutable bool m_isRead = false; // few persons need it
    mutable QHash<QString, Paid> m_paid; // who was paid before he was employed, by NSRID
};
