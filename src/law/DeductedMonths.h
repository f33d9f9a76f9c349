#pragma once

#include "TaxLaw.h"

#include <bitset>

// The months of a year that the basic deduction of somebody's incomes stands for. What was deducted from January to an
// income tells also of months in which nothing was paid, and that nobody worked any more when something was paid late.
class DeductedMonths {
public:
    // The incomes of a year in the order of their months, yyyyMM. Without a deduction the month itself counts.
    void Add(const QString &month, Money deducted)
    {
        const int last = QStringView(month).mid(4).toInt();
        const int count = std::min(static_cast<int>(deducted.ToDouble()) / TaxLaw::BasicDeduction.In(month), last);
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
};
