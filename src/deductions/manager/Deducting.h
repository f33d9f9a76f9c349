#pragma once

#include "income/Employment.h"

#include <QSet>

// Who deducts something from the wages of the current month, or of a later one of the year: who is an employee then, or
// is still paid for having been one; of a year that is over, who was one to its end. Anybody else may have another
// employer, whose deductions a report from here would end.
class Deducting {
public:
    Deducting(int kjywrid, const QString &year);
    bool Has(const INsrItem &person) const;
    static QString WhyNot(const INsrItem &person); // "已离职。"

private:
    const Employment m_year, m_now{IncomeMonth::Current()};
    size_t m_past = 0; // months of the year before the current one
    QSet<QString> m_paid; // this month, by NSRID
};
