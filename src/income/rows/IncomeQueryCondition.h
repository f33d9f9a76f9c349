#pragma once

#include "frame/QueryCondition.h"
#include "income/Export.h"
#include "interfaces/income/IIncomeQueryCondition.h"

class INCOME_API TIncomeQueryCondition : public TQueryCondition, public virtual IIncomeQueryCondition {
public:
    TIncomeQueryCondition() { ResetIncome(true); }

    const PropertyTable &Properties() const override;

    void Reset() override { ResetIncome(true); }
    void ResetIncome(bool clearSDXM) override;

    TELQUIN_VALUE(QString, SDXM)
    TELQUIN_VALUE(QDate, QSRQ)
    TELQUIN_VALUE(QDate, ZZRQ)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QString, SDYF_Q)
    TELQUIN_VALUE(QString, SDYF_Z)
    TELQUIN_VALUE(Money, SRE_Q)
    TELQUIN_VALUE(Money, SRE_Z)
    TELQUIN_VALUE(Money, SE_Q)
    TELQUIN_VALUE(Money, SE_Z)
};
