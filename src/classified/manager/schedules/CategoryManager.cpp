#include "classified/manager/Public.h"
#include "classified/manager/declare/DeclareExport.h"
#include "classified/manager/declare/DeclareManager.h"
#include "frame/BusinessObject.h"
#include "frame/Error.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/GlobalVars.h"
#include "income/ReportCategories.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/income/IMonthRows.h"

namespace {

template <class Manager>
Manager *Require(Manager *manager, const char *name)
{
    if (!manager)
        throw Error(QStringLiteral("%1 can't be had").arg(QLatin1String(name)));
    return manager;
}

class TKRV_FLSD_CategoryManager final : public TBusinessObject, public IKRV_FLSD_CategoryManager, public IMonthRows {
public:
    TKRV_FLSD_CategoryManager()
    {
        Guarded("TKRV_FLSD_CategoryManager.LoadItemFromXML", nullptr, false, [&] {
            m_categories.Load(QStringLiteral("KRV_FLSD_CategoryConfig.dat"), HiddenItems());
            return true;
        });
    }

    IKRV_CategoryItems *GetReportCategories() override { return m_categories.Reports(); }
    IKRV_CategoryItems *GetAnnexCategories() override { return m_categories.Annexes(); }
    IKRV_DeclareManager *GetDeclareManager() override
    {
        if (!m_declarations)
            m_declarations = NewDeclareManager();
        return m_declarations.Get();
    }
    IKRV_ExportMgr *GetExportMgr() override
    {
        if (!m_exports)
            m_exports = NewExportManager();
        return m_exports.Get();
    }

    int ReSet() override
    {
        return Guarded("TKRV_FLSD_CategoryManager.ReSet", nullptr, -1, [&] {
            for (IIncomeItemManager *manager : ItemManagers())
                Require(manager, "An item manager")->ResetObjects();
            for (IBusinessObject *schedule : {static_cast<IBusinessObject *>(KRV_FLSD_JMXXManager()),
                                              static_cast<IBusinessObject *>(KRV_FLSD_JZXXManager()),
                                              static_cast<IBusinessObject *>(FLSD_GQZRFB_Manager())}) {
                if (auto *const rows = As<IMonthRows>(schedule))
                    rows->ReSet();
            }
            Require(GetDeclareManager(), "The declaration manager")->ClearDeclareInfo();
            return 0;
        });
    }

private:
    static std::array<IIncomeItemManager *, 4> ItemManagers()
    {
        return {KRV_FLSD_TaxItemManagerLGH(), KRV_FLSD_TaxItemManagerCCZL(), KRV_FLSD_TaxItemManagerCCZRSD(),
                KRV_FLSD_TaxItemManagerORSD()};
    }

    // An installation can switch the income items off.
    static QStringList HiddenItems()
    {
        QStringList names;
        if (GlobalSysConfig()->SDXMEnable())
            return names;
        for (const IIncomeItemManager *manager : ItemManagers()) {
            if (manager)
                names.append(manager->GetItemName());
        }
        return names;
    }

    ReportCategories m_categories{{&FLSD_TaxItemManagerByGUID, &FLSD_FBManagerByGUID}};
    Ref<IKRV_DeclareManager> m_declarations;
    Ref<IKRV_ExportMgr> m_exports;
};

} // namespace

static const ServiceRegistration<IKRV_FLSD_CategoryManager, TKRV_FLSD_CategoryManager> registration;
