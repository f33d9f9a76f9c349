/*
 * Builds the table that ties the members of a dispute to their names as text.
 */
#include "Dispute.h"

#define FIELD(Name) .Field<&T::m_##Name>(#Name)

const PropertyTable &TDispute::Table()
{
    using T = TDispute;
    // Built at the first call and shared by all objects. The names are case sensitive and equal
    // the member names.
    static const auto table = PropertyTable(BaseProperties()) FIELD(KJYWRID) FIELD(XXID) FIELD(zyssxh) FIELD(sssxDm)
        FIELD(sslxMc) FIELD(xqfkrq) FIELD(ssrXm) FIELD(ssrSfzjlxMc) FIELD(ssrSfzjhm) FIELD(ssrq) FIELD(lzrq) FIELD(bcsm)
            FIELD(ssztDm) FIELD(fksm) FIELD(fkrxm) FIELD(fkrlxdh) FIELD(ssmxlb) FIELD(fkrq) FIELD(ExistMX) FIELD(Sffk)
                FIELD(Swjgdm) FIELD(DataOrigin) FIELD(Zmcllb) FIELD(FxmxXh) FIELD(PcXh) FIELD(CzclJg) FIELD(SsrZrrDah);
    return table;
}
