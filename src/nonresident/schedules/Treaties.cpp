#include "Treaties.h"

#include "frame/services/CodeDictService.h"

const PropertyTable &TKRV_FJM_SSXDItem::Table()
{
    using T = TKRV_FJM_SSXDItem;
    static const auto table = [] {
        PropertyTable properties(BaseProperties());
        properties.Field<&T::m_KJYWRID>("KJYWRID")
            .Object<&T::m_person>("Nsr")
            .Field<&T::m_XDNR>("XDNR")
            .Field<&T::m_XDNR>("XDNRDM") // its column
            .ReadOnly<&T::SSXDMCJTK>("SSXDMCJTK")
            .ReadOnly<&T::XDGJDM>("XDGJDM")
            .Field<&T::m_SRE>("SRE")
            .Field<&T::m_JMSE>("JMSE")
            .ReadOnly<&T::GetTXZT>("TXZT");
#define TEXT(Name) properties.Field<&T::m_##Name>(#Name);
        TREATY_TEXTS(TEXT)
#undef TEXT
        return properties;
    }();
    return table;
}

// The amounts are the income row's. A record that comes from its table has none and leaves them.
void TKRV_FJM_SSXDItem::AssignFrom(IBusinessObject *source)
{
    const Money income = m_SRE;
    const Money relief = m_JMSE;
    TBusinessObject::AssignFrom(source);
    if (m_JMSE.IsZero()) {
        m_SRE = income;
        m_JMSE = relief;
    }
    if (const auto *other = As<IKRV_FJM_SSXDItem>(source))
        m_person = other->GetNsr();
}

QString TKRV_FJM_SSXDItem::SSXDMCJTK() const
{
    return GetJMXXCodeDict()->GetTreatyName(m_SSXDDM);
}

int TKRV_FJM_SSXDItem::GetTXZT() const
{
    return m_XDNR.isEmpty() || m_SSXDDM.isEmpty() ? fsUnfilled : fsFilled;
}

QString TKRV_FJM_SSXDItem::Key() const
{
    return QStringList{QString::number(m_KJYWRID), m_SDYF, m_SDXM, m_NSRID, m_FLDBID}.join(u'\n');
}

int TKRV_FJM_SSXDItems::GetTXZT() const
{
    return CommonFillState(GetCount(), [this](int index) { return GetItem(index)->GetTXZT(); });
}

TKRV_FJM_SSXDItem *TKRV_FJM_SSXDItems::Find(const TKRV_FJM_SSXDItem &item) const
{
    const auto at = [this](int index) { return At<TKRV_FJM_SSXDItem>(index); };
    return at(m_index.Find(item.Key(), GetCount(), [&](int index) { return at(index)->Key(); }));
}
