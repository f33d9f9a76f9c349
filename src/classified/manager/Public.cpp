#include "Public.h"

#include "frame/services/ClassifiedIncome.h"

namespace {

struct ManagerOfGuid {
    const char *guid;
    IBusinessObject *(*manager)();
};

template <auto Accessor>
IBusinessObject *Reach()
{
    return Accessor();
}

template <size_t Count>
IBusinessObject *Find(const ManagerOfGuid (&managers)[Count], const QString &guid)
{
    for (const ManagerOfGuid &entry : managers) {
        if (guid.compare(QLatin1String(entry.guid), Qt::CaseInsensitive) == 0)
            return entry.manager();
    }
    return nullptr;
}

} // namespace

IKRV_DeclareManager *DeclareManager()
{
    IKRV_CategoryManager *const categories = CategoryManager();
    return categories ? categories->GetDeclareManager() : nullptr;
}

IBusinessObject *FLSD_TaxItemManagerByGUID(const QString &guid)
{
    static constexpr ManagerOfGuid managers[] = {
        {IKRV_FLSD_TaxItemManagerLGH::Guid, &Reach<KRV_FLSD_TaxItemManagerLGH>},
        {IKRV_FLSD_TaxItemManagerCCZL::Guid, &Reach<KRV_FLSD_TaxItemManagerCCZL>},
        {IKRV_FLSD_TaxItemManagerCCZRSD::Guid, &Reach<KRV_FLSD_TaxItemManagerCCZRSD>},
        {IKRV_FLSD_TaxItemManagerORSD::Guid, &Reach<KRV_FLSD_TaxItemManagerORSD>},
    };
    return Find(managers, guid);
}

IBusinessObject *FLSD_FBManagerByGUID(const QString &guid)
{
    static constexpr ManagerOfGuid managers[] = {
        {IKRV_FLSD_JMXXManager::Guid, &Reach<KRV_FLSD_JMXXManager>},
        {IKRV_FLSD_JZXXManager::Guid, &Reach<KRV_FLSD_JZXXManager>},
        {IFLSD_GQZRFB_Manager::Guid, &Reach<FLSD_GQZRFB_Manager>},
    };
    return Find(managers, guid);
}
