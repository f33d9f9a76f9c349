#pragma once

#include "AttachedRows.h"
#include "interfaces/taxpayer/INsrItem.h"

// The reduction that halves the tax of individual businesses.
inline const QString HalvingItem = QStringLiteral("SXA031901222");
inline const QString HalvingNature = QStringLiteral("0005049901");

class TSSXDItem final : public TBusinessObject, public ISSXDItem {
public:
    TSSXDItem();
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    void AssignFrom(IBusinessObject *source) override;
    QString XDGJDM() const override { return m_person ? m_person->GJ() : QString(); }
    QString SSXDMCJTK() const override;
    INsrItem *GetNsr() const override { return m_person.Get(); }
    void SetNsr(INsrItem *person) override { m_person = person; }
    bool IsUntouched() const; // nobody has entered anything

    ATTACHED_VALUES(VALUE_MEMBER, PERCENT_MEMBER)
    SSXD_VALUES(VALUE_MEMBER, PERCENT_MEMBER)
    TELQUIN_VALUE(int, KJYWRID)
    TELQUIN_VALUE(int, UPDATESTATUS)

private:
    Ref<INsrItem> m_person;
};
