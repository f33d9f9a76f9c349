#pragma once

#include "ICodeDict.h"
#include "interfaces/frame/Money.h"

// The tax calculator (计算公式). Months are "yyyyMM".
// GetMonthTaxRate and GetYearTaxRate give the rate in percent (3), the others as a fraction (0.03).
struct IJSGSCodeDict : virtual ICodeDict {
    static constexpr char Guid[] = "{0B63F279-613A-4580-B19D-CE4D7678E11F}";

    // kind: what the amount is. 1 the tax, 2 the income after tax, 3 the taxable income.
    virtual void GetMonthTaxRate(int kind, const QString &month, double amount, Money &rate,
                                 Money &quickDeduction) const = 0;
    // Tax, rate and quick deduction of a taxable amount: 0, or -1 with the reason in the error info. An empty
    // month is the current income month; calcKind is "1" or "19"; params are formula parameters: "name,value/".
    virtual ResultCode GetSeSlSskcs(const QString &itemCode, Money &tax, Money amount, Money &rate,
                                    Money &quickDeduction, const QString &month, const QString &calcKind,
                                    const QString &params) = 0;
    virtual QString GetRateList(const QString &itemCode, const QString &month) const = 0; // "00", "03", ... one a line
    // 1 when the item has no single rate.
    virtual Money GetItemRate(const QString &itemCode, const QString &month) const = 0;
    virtual bool YearTaxTableApplies(const QString &month) const = 0;
    virtual bool GetYearTaxRate(int kind, const QString &month, double amount, Money &rate, Money &quickDeduction) = 0;
    // The basic deduction of wages summed up from January to the month. params: RZRQ, LZRQ, RZNDJYQK, SFKC6W, and
    // YRZYF, the months of an employment before RZRQ, joined by commas.
    virtual bool CalcWageAnnualAccumulateJCFY(const QString &month, Money &deduction, const QString &params) = 0;
};
