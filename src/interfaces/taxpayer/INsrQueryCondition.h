#pragma once

#include "interfaces/frame/IQueryCondition.h"

// What the register is filtered by, beside the fields that all lists have. Texts match parts of the value
// unless PreciseQuery is set.
struct INsrQueryCondition : virtual IQueryCondition {
    static constexpr char Guid[] = "{0C6DC5F4-7AF5-4B57-9B3F-3D5A8F0B61E2}";

    // Months as "yyyyMM", empty for any.
    virtual QString RZYF() const = 0; // employed in
    virtual QString LZYF() const = 0; // left in
    virtual void SetRZYF(const QString &value) = 0;
    virtual void SetLZYF(const QString &value) = 0;

    // Off, only work number, name, document, taxpayer number, SFWJR and the states count. On at first.
    virtual bool AdvancedQuery() const = 0;
    virtual void SetAdvancedQuery(bool value) = 0;
};
