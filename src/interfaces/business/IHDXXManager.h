#pragma once

#include "Columns.h"

struct IErrorInfo;

// How the authority taxes a company with business income. QYLX 3: its investors share the income by FPBL. JSBS says
// what the tax is taken from: 0 the books, 1 to 4 an assessment.
struct IHDXXQYItem : virtual IBusinessObject {
    HDXX_QY_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

// An investor whom it knows. NSRID is empty for who isn't in the register.
struct IHDXXTZZItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{4AD8C246-30E9-468E-AB8A-60EAF4B5159D}";

    HDXX_TZZ_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

struct IHDXXTZZItems : virtual IItems {
    virtual IHDXXTZZItem *GetItem(int index) const = 0;
    virtual IHDXXTZZItem *FindByNSRID(const QString &nsrid) const = 0; // null when absent
};

enum TMatchObstacle { moNone = 0, moEquityInvestment = 1, moGeneralTaxpayer = 2, moLargeIncome = 3 };

// Asks for the assessment and stores nothing. Results are 0, or -1 with the reason in the error info. Periods are
// dates, "yyyy-MM-dd".
struct IHDXXManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{7E33E115-FCD3-4ED8-ACCD-E2B8EE21F45D}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode QueryEnterpriseHDXX(const QString &skssqq, const QString &skssqz, int kjywrid,
                                           Ref<IHDXXQYItem> &record) = 0;
    virtual ResultCode QueryInvestorHDXX(const QString &skssqq, const QString &skssqz, int kjywrid,
                                         Ref<IHDXXTZZItems> &items) = 0;
    virtual ResultCode QueryAnnualInvestorHDXX(const QString &skssqq, const QString &skssqz, int kjywrid,
                                               Ref<IHDXXTZZItems> &items) = 0;
    // January to the last day of last month, by the authority's clock.
    virtual void GetDefaultPeriod(int kjywrid, QString &from, QString &to) = 0;
    virtual Ref<IHDXXTZZItem> NewHDXXTZZItem() = 0;

    // From the last answer for the current company, without a request.
    virtual int GetMatchObstacle(const QString &skssqz) = 0; // TMatchObstacle: why the tax has to follow the books
    virtual bool NegativeRuleOn() = 0;
    virtual bool MayKeepNegative(const QString &skssqz) = 0; // the company closed in that month
    // Other than 0: the company isn't an individual business, whose tax is halved.
    virtual int SkipReductionCodeCheck() = 0;
};
