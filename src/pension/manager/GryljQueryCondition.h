/*
 * Holds what records are searched by, namely month, voucher code, two states and a person, and
 * offers these fields by name through a property table.
 */
#pragma once

#include "frame/QueryCondition.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/pension/IKRV_GryljQueryCondition.h"
#include "interfaces/taxpayer/INsrItem.h"

class TKRV_GryljQueryCondition final : public TQueryCondition, public IKRV_GryljQueryCondition {
public:
    const PropertyTable &Properties() const override
    {
        using T = TKRV_GryljQueryCondition;
        /* Built once at the first call and shared by all conditions; it starts with the properties
           of the base class and adds the own ones. */
        static const auto table = PropertyTable(ConditionProperties())
                                      .Field<&T::m_SDYF>("SDYF")
                                      .Field<&T::m_PZBM>("PZBM")
                                      .Field<&T::m_YZZT>("YZZT")
                                      .Field<&T::m_BSZT>("BSZT")
                                      .Object<&T::m_person>("NsrItem");
        return table;
    }
    void Reset() override
    {
        TQueryCondition::Reset();
        /* The same -1 that a new condition starts with, so that a reset one equals it. */
        m_BSZT = m_YZZT = -1;
        m_SDYF.clear();
        m_PZBM.clear();
        m_person = nullptr;
    }

    INsrItem *NsrItem() const override { return m_person.Get(); }
    void SetNsrItem(INsrItem *value) override { m_person = value; }
    /* A month "202403" gives "2024". With a month of another length, an empty one included, the
       year comes from the system's business information. */
    QString SDNF() const override { return m_SDYF.size() == 6 ? m_SDYF.left(4) : GlobalSystemBusinessInfo()->SDNF(); }

    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, PZBM)
    TELQUIN_VALUE(int, YZZT, -1)
    TELQUIN_VALUE(int, BSZT, -1)

private:
    Ref<INsrItem> m_person;
};
