/*
 * Picks the tax bracket and the basic deduction that hold in one month. Find takes the bracket
 * tables of that month and reads percent and quick deduction from the bracket of the taxable
 * amount. BasicDeduction writes a person's dates and earlier months into one parameter string,
 * lets the formula dictionary calculate from it and keeps the result under the same string.
 */
#include "TaxRates.h"

#include "frame/Dates.h"
#include "frame/Error.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

TaxRates::TaxRates(const QString &month) : m_month(month), m_formulas(GetJSGSCodeDict()) { }

TaxRates::Rate TaxRates::Find(const TaxLaw::Dated<TaxLaw::Brackets> &rates, double taxable) const
{
    const TaxLaw::Bracket &bracket = rates.In(m_month).Of(taxable);
    return {bracket.percent, bracket.quickDeduction};
}

// Who was paid here before he came back has no first job any more, whatever the register still says.
Money TaxRates::BasicDeduction(const INsrItem &person, const std::optional<Employment::Post> &former,
                               const Employment::Months &earlier, bool firstJobCounts, bool deducts60000) const
{
    const auto text = [](const QDate &date) {
        return HasDate(date) ? date.toString(QStringLiteral("yyyyMMdd")) : QString();
    };
    const QString hired = text(former ? former->first : person.RZSGRQ());
    // Dates as yyyyMMdd sort as text in date order, so the comparison below drops a leaving date
    // before the hiring date.
    const QString left = text(former ? former->last : person.LZRQ());
    // For 202403 with work in January and February this becomes 202401,202402.
    QStringList months;
    for (size_t month = 0; month < earlier.size(); ++month) {
        if (earlier[month])
            months += m_month.left(4) + QStringLiteral("%1").arg(month + 1, 2, 10, QLatin1Char('0'));
    }
    const QString params = QStringLiteral("RZRQ=%1;LZRQ=%2;RZNDJYQK=%3;SFKC6W=%4;YRZYF=%5;")
                               .arg(hired, left < hired ? QString() : left,
                                    firstJobCounts && earlier.none() ? person.RZNDJYQK() : QString(),
                                    QString::number(deducts60000), months.join(u','));
    // The string is also the key, so an input that changes the result has to be part of it. The
    // month is missing there because it is fixed for the object.
    const auto known = m_deductions.constFind(params);
    if (known != m_deductions.constEnd())
        return *known;
    Money deduction;
    // A failed calculation throws before anything is stored, so the next call tries again.
    if (!m_formulas->CalcWageAnnualAccumulateJCFY(m_month, deduction, params))
        throw Error(m_formulas->GetErrorInfo()->GetMessage());
    return *m_deductions.insert(params, deduction);
}
