#pragma once

#include "interfaces/income/IIncomeRow.h"

// A row of comprehensive income: a getter and setter for each column of TaxItemColumns.def. Which of them an
// income item has, HasProperty tells. BQZXKC.X, BQQTKC.X and LJZXFJKC.X are other names of property X.
//
// CalcTax works out subtotals, costs, exempt income and the like. The tax itself comes from IYKYJUnevenTaxManager.
struct IKRV_YKYJ_TaxItem : virtual IIncomeRow {
    static constexpr char Guid[] = "{935EA747-3DB5-4F45-B159-780CFAFF7D1F}";

#define AMOUNT(Name, ...)                                                                                                \
    virtual Money Name() const = 0;                                                                                    \
    virtual void Set##Name(Money value) = 0;
#define COUNT(Name, ...)                                                                                                \
    virtual int Name() const = 0;                                                                                      \
    virtual void Set##Name(int value) = 0;
#define TEXT(Name, ...)                                                                                                 \
    virtual QString Name() const = 0;                                                                                  \
    virtual void Set##Name(const QString &value) = 0;
#define SHARED(...)
#include "TaxItemColumns.def"

    // The six special additional deductions since January.
    virtual Money LJZXFJKCHJ() const = 0;
    virtual Money StatutoryMSSD() const = 0; // exempt by law, whatever was entered
};

// A row without a person, for all who are declared together: one for each income item and rate.
struct IKRV_YKYJ_TaxItemHZXM : virtual IKRV_YKYJ_TaxItem {
    static constexpr char Guid[] = "{7EBB3EC3-AC28-403C-82DB-300750419C38}";

    virtual Money YJCFY() const = 0; // monthly deduction of the item
};
