#include "QueryCondition.h"

const PropertyTable &TQueryCondition::ConditionProperties()
{
    using T = TQueryCondition;
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_GH>("GH")
                                  .Field<&T::m_GH_Q>("GH_Q")
                                  .Field<&T::m_GH_Z>("GH_Z")
                                  .Field<&T::m_XM>("XM")
                                  .Field<&T::m_ZZLX>("ZZLX")
                                  .Field<&T::m_ZZHM>("ZZHM")
                                  .Field<&T::m_GJ>("GJ")
                                  .Field<&T::m_PreciseQuery>("PreciseQuery")
                                  .Field<&T::m_NSRZT>("NSRZT")
                                  .Field<&T::m_SFGY>("SFGY")
                                  .Field<&T::m_XB>("XB")
                                  .Field<&T::m_AGE_Q>("AGE_Q")
                                  .Field<&T::m_AGE_Z>("AGE_Z")
                                  .Field<&T::m_Tag>("Tag")
                                  .Field<&T::m_LBBH>("LBBH")
                                  .Field<&T::m_GXSJ_Q>("GXSJ_Q")
                                  .Field<&T::m_GXSJ_Z>("GXSJ_Z")
                                  .Field<&T::m_NSRSBH>("NSRSBH")
                                  .Field<&T::m_RZZT>("RZZT")
                                  .Field<&T::m_SBZT>("SBZT")
                                  .Field<&T::m_SBFS>("SBFS");
    return table;
}

void TQueryCondition::Reset()
{
    TQueryCondition fresh;
    fresh.SetTagText(GetTagText());
    fresh.m_LBBH = m_LBBH;
    *this = fresh;
}
