#pragma once

#include "IBaseCodeDict.h"

// Kinds of loan (贷款方式).
struct IDKFSCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{ED5B96D7-AE9C-4E92-BAF4-773440113D68}";

    virtual QString GetFundLoanCode() const = 0;
    virtual QString GetCommercialLoanCode() const = 0;
    virtual void SetFundLoanCode(const QString &code) = 0;
    virtual void SetCommercialLoanCode(const QString &code) = 0;
};
