/*
 * Builds the name tables for an inquiry and its details, each once and shared by all objects of
 * the class.
 */
#include "Inquiry.h"

// Needs an alias T for the class where it is used.
#define FIELD(Name) .Field<&T::m_##Name>(#Name)

const PropertyTable &TXsxzMxItem::Properties() const
{
    using T = TXsxzMxItem;
    static const auto table = PropertyTable(BaseProperties()) FIELD(nsrdah) FIELD(rwxh) FIELD(fxmxxh) FIELD(zyssxh)
        FIELD(zrrdah) FIELD(ssrXm) FIELD(ssrSfzjlxMc) FIELD(ssrSfzjhm) FIELD(sssxDm) FIELD(sssxMc) FIELD(sslxDm)
            FIELD(sslxMc) FIELD(ssrq) FIELD(xsczmcl) FIELD(ysczmcl) FIELD(bz) FIELD(fxsfxc) FIELD(zmclList) FIELD(pcxh);
    return table;
}

const PropertyTable &TXsxzItem::Properties() const
{
    using T = TXsxzItem;
    // The list of details isn't in here, so OpenXsxzxq sets it by hand.
    static const auto table = PropertyTable(BaseProperties()) FIELD(nsrdah) FIELD(rwxh) FIELD(rwdh) FIELD(fxzt)
        FIELD(rwbjqx) FIELD(zgswry) FIELD(rwzt);
    return table;
}
