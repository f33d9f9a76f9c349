#pragma once

#include "income/Employment.h"
#include "interfaces/dictionaries/IJSGSCodeDict.h"
#include "withholding/items/TaxItemGroup.h"

#include <QHash>

struct INsrItem;

// The rates and deductions of one month.
class TaxRates {
public:
    struct Rate {
        Money percent;
        Money quickDeduction;
    };

    explicit TaxRates(const QString &month);

    // By the taxable income, which may be a quotient that is no whole number of cents.
    Rate Find(const TaxLaw::Dated<TaxLaw::Brackets> &rates, double taxable) const;
    // The basic deduction of a person since January, for his present employment or a former one. earlier: the months
    // before it in which he worked here.
    Money BasicDeduction(const INsrItem &person, const std::optional<Employment::Post> &former,
                         const Employment::Months &earlier, bool firstJobCounts, bool deducts60000) const;
    Money MonthlyDeduction() const { return TaxLaw::BasicDeduction.In(m_month); }

private:
    QString m_month;
    Ref<IJSGSCodeDict> m_formulas;
    mutable QHash<QString, Money> m_deductions; // many persons have the same dates
};
