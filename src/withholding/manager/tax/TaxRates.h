#pragma once

#include "interfaces/dictionaries/IJSGSCodeDict.h"

#include <QHash>

struct INsrItem;

// The rates and deductions of one month, as the tax dictionary has them.
class TaxRates {
public:
    struct Rate {
        Money percent;
        Money quickDeduction;
    };

    explicit TaxRates(const QString &month);

    // By the taxable income, which may be a quotient that is no whole number of cents.
    Rate OfYear(double taxable) const;
    Rate OfMonth(double taxable) const;
    Rate OfItem(const QString &sdxm, Money taxable) const; // raises when the item has no formula
    // The one with this percentage; without a quick deduction when no amount has it.
    Rate OfPercent(const QString &sdxm, Money percent) const;
    // The basic deduction of a person since January.
    Money BasicDeduction(const INsrItem &person, bool firstJobCounts, bool deducts60000) const;

private:
    QString m_month;
    Ref<IJSGSCodeDict> m_formulas;
    mutable QHash<QString, Money> m_deductions; // many persons have the same dates
};
