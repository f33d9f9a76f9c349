#include "IncomeQueryCondition.h"

#include "income/IncomeMonth.h"

const PropertyTable &TIncomeQueryCondition::Properties() const
{
    using T = TIncomeQueryCondition;
    static const auto table = PropertyTable(ConditionProperties())
                                  .Field<&T::m_SDXM>("SDXM")
                                  .Field<&T::m_QSRQ>("QSRQ")
                                  .Field<&T::m_ZZRQ>("ZZRQ")
                                  .Field<&T::m_SDYF_Q>("SDYF_Q")
                                  .Field<&T::m_SDYF_Z>("SDYF_Z")
                                  .Field<&T::m_NSRID>("NSRID")
                                  .Field<&T::m_SRE_Q>("SRE_Q")
                                  .Field<&T::m_SRE_Z>("SRE_Z")
                                  .Field<&T::m_SE_Q>("SE_Q")
                                  .Field<&T::m_SE_Z>("SE_Z");
    return table;
}

void TIncomeQueryCondition::ResetIncome(bool clearSDXM)
{
    TQueryCondition::Reset();
    if (clearSDXM)
        m_SDXM.clear();
    m_QSRQ = m_ZZRQ = PropertyText::ClearedDate;
    m_NSRID.clear();
    m_SDYF_Q = m_SDYF_Z = IncomeMonth::Current().month;
    m_SRE_Q = m_SRE_Z = m_SE_Q = m_SE_Z = -1;
}
