#include "TaxRates.h"

#include "TaxItemGroup.h"
#include "frame/Error.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

constexpr int OfTaxableIncome = 3;

TaxRates::TaxRates(const QString &month) : m_month(month), m_formulas(GetJSGSCodeDict()) { }

TaxRates::Rate TaxRates::OfYear(double taxable) const
{
    Rate rate;
    if (!m_formulas->GetYearTaxRate(OfTaxableIncome, m_month, taxable, rate.percent, rate.quickDeduction))
        throw Error(m_formulas->GetErrorInfo()->GetMessage());
    return rate;
}

TaxRates::Rate TaxRates::OfMonth(double taxable) const
{
    Rate rate;
    m_formulas->GetMonthTaxRate(OfTaxableIncome, m_month, taxable, rate.percent, rate.quickDeduction);
    return rate;
}

TaxRates::Rate TaxRates::OfItem(const QString &sdxm, Money taxable) const
{
    Money tax;
    Rate rate;
    if (m_formulas->GetSeSlSskcs(sdxm, tax, taxable, rate.percent, rate.quickDeduction, m_month, QStringLiteral("1"),
                                 {})
        != 0)
        throw Error(m_formulas->GetErrorInfo()->GetMessage());
    rate.percent = rate.percent * 100;
    return rate;
}

TaxRates::Rate TaxRates::OfPercent(const QString &sdxm, Money percent) const
{
    static const QStringList ofMonth{QStringLiteral("0103"), QStringLiteral("0107"), QStringLiteral("0110"),
                                     QStringLiteral("0112"), QStringLiteral("0113")};
    const TaxItemGroup *const group = TaxItemGroups::Find(sdxm);
    const bool isLabour = group == &TaxItemGroups::Labour;
    const bool isWage = sdxm.startsWith(QLatin1String("01")) && group != &TaxItemGroups::DeferredPension;
    if (!isLabour && !isWage && group != &TaxItemGroups::CumulativeLabour)
        return {percent, 0};
    // Steps smaller than any bracket meet each of them.
    for (double amount = 1000; amount < 10'000'000; amount *= 1.25) {
        const Rate rate = isLabour   ? OfItem(sdxm, Money::FromDouble(amount))
            : ofMonth.contains(sdxm) ? OfMonth(amount)
                                     : OfYear(amount);
        if (rate.percent == percent)
            return rate;
    }
    return {percent, 0};
}

Money TaxRates::BasicDeduction(const INsrItem &person, bool firstJobCounts, bool deducts60000) const
{
    const auto text = [](const QDate &date) {
        return date.isValid() && date.year() > 100 ? date.toString(QStringLiteral("yyyyMMdd")) : QString();
    };
    const QString hired = text(person.RZSGRQ());
    const QString left = text(person.LZRQ());
    const QString params = QStringLiteral("RZRQ=%1;LZRQ=%2;RZNDJYQK=%3;SFKC6W=%4;")
                               .arg(hired, left < hired ? QString() : left,
                                    firstJobCounts ? person.RZNDJYQK() : QString(), QString::number(deducts60000));
    const auto known = m_deductions.constFind(params);
    if (known != m_deductions.constEnd())
        return *known;
    Money deduction;
    if (!m_formulas->CalcWageAnnualAccumulateJCFY(m_month, deduction, params))
        throw Error(m_formulas->GetErrorInfo()->GetMessage());
    return *m_deductions.insert(params, deduction);
}
