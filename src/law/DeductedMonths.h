#pragma once

#include "TaxLaw.h"

#include <bitset>

// The months of a year that the basic deduction of somebody's incomes stands for. What was deducted from January to an
// income tells also of months in which nothing was paid, and that nobody worked any more when something was paid late.
class DeductedMonths {
public:
    DeductedMonths() = default;
    // Goes on from months that somebody else knows of.
    explicit DeductedMonths(const std::bitset<12> &known) : m_months(known), m_count(static_cast<int>(known.count()))
    {
        for (size_t month = 0; month < known.size(); ++month) {
            if (known[month])
                m_last = static_cast<int>(month) + 1;
        }
    }

    // The incomes of a year in the order of their months, yyyyMM. Without a deduction the month itself counts, and so
    // it does when the whole year's is deducted at once.
    void Add(const QString &month, Money deducted)
    {
        const int last = QStringView(month).mid(4).toInt();
        if (last <= m_last)
            return; // is known
        const int deductedMonths = static_cast<int>(deducted.ToDouble()) / TaxLaw::BasicDeduction.In(month);
        m_isAtOnce = m_isAtOnce || deductedMonths > last;
        const int count = m_isAtOnce ? 0 : deductedMonths;
        const int more = count == 0 || count < m_count ? 1 : count - m_count;
        for (int number = last; number > std::max(m_last, last - more); --number)
            m_months.set(static_cast<size_t>(number - 1));
        m_last = last;
        m_count = static_cast<int>(m_months.count());
    }
    const std::bitset<12> &Months() const { return m_months; } // January first

private:
    std::bitset<12> m_months;
    int m_last = 0;
    int m_count = 0;
    bool m_isAtOnce = false;
};
