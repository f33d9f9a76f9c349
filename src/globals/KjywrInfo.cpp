/*
 * Builds the property table of a company from KjywrProperties.def, and clears a company in one
 * batch that sets four flags again after the base has cleared everything.
 */
#include "KjywrInfo.h"

#include "law/BusinessTypes.h"

const PropertyTable &TKjywrInfo::Properties() const
{
    static const PropertyTable table = [] {
        PropertyTable properties(BaseProperties());
// Through the table, TOLD properties are set by their setters, while PLAIN and OWN ones are
// reached as members.
#define TOLD(Type, Name, ...) properties.Property<&TKjywrInfo::Name, &TKjywrInfo::Set##Name>(#Name);
#define PLAIN(Type, Name, ...) properties.Field<&TKjywrInfo::m_##Name>(#Name);
#define OWN PLAIN
#include "KjywrProperties.def"
        return properties;
    }();
    return table;
}

ResultCode TKjywrInfo::Init(const QString &, int)
{
    return 0;
}

void TKjywrInfo::Clear()
{
    InOneBatch([this] {
        TBaseGlobalVar::Clear();
        m_marked = false;
        SetNJBABZ(1);
        SetNJLQBABZ(1);
        SetNeedDownLoad(true);
        SetYXBZ(true);
    });
}

bool TKjywrInfo::IsSCJYCompany() const
{
    return HasBusinessIncome(m_JJLX);
}
