#pragma once

#include "frame/Rounding.h"
#include "law/TaxLaw.h"

// For sums and shares that aren't rounded yet. Little may be left of large amounts, and that still has to be exact.
using Unrounded = long double;

inline Unrounded Exact(Money amount)
{
    return static_cast<Unrounded>(amount.Count()) / Money::Scale;
}

// To cents, as every amount of a declaration is. A share of an amount in cents has eight decimals at most; what stands
// behind them comes from subtracting large amounts.
inline Money ToCents(Unrounded amount)
{
    constexpr Unrounded decimals = 1e8;
    return Money::FromDouble(RoundTo(2, static_cast<double>(std::round(amount * decimals) / decimals)));
}

// What a month or a year, "yyyy-MM-dd", is in the tables of the law.
inline QString MonthOf(const QString &day)
{
    return day.left(4) + day.mid(5, 2);
}

// The rates of business income. An amount below zero has none.
struct TSLXXManager {
    struct Rate {
        Money sl; // a fraction
        Money sskcs;
    };

    static Rate GetSLAndSSKCSByYNSSDE(Money taxable, const QString &month)
    {
        return taxable < 0 ? Rate() : RateOf(TaxLaw::BusinessRates.In(month).Of(taxable.ToDouble()));
    }
    static Rate GetSLAndSSKCSByYNSE(Money tax, const QString &month)
    {
        if (tax < 0)
            return {};
        const TaxLaw::Brackets &brackets = TaxLaw::BusinessRates.In(month);
        return RateOf(*std::ranges::find_if(brackets.begin(), brackets.end() - 1, [&](const TaxLaw::Bracket &each) {
            return tax <= Money::FromDouble(each.upTo * (each.percent / 100.0) - each.quickDeduction);
        }));
    }
    static Unrounded TaxOf(Money taxable, const QString &month)
    {
        const Rate rate = GetSLAndSSKCSByYNSSDE(taxable, month);
        return Exact(taxable) * Exact(rate.sl) - Exact(rate.sskcs);
    }

private:
    static Rate RateOf(const TaxLaw::Bracket &bracket)
    {
        return {Money::FromCount(bracket.percent * Money::Scale / 100), bracket.quickDeduction};
    }
};

// What may be deducted of pension insurance until a month of the year: 6 % of the income's share, 1,000 for each month.
inline Money PensionLimit(Money income, Money percent, int month)
{
    return std::min(ToCents(income.ToDouble() * percent.ToDouble() / 100 * 0.06), Money(1000) * month);
}
