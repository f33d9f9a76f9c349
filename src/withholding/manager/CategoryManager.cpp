#include "Public.h"
#include "TaxItemManagers.h"
#include "frame/BusinessObject.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/services/Withholding.h"
#include "income/Refusal.h"
#include "income/ReportCategories.h"
#include "interfaces/income/IMonthRows.h"

namespace {

class TKRV_YKYJ_CategoryManager final : public TBusinessObject, public IKRV_YKYJ_CategoryManager, public IMonthRows {
public:
    IKRV_CategoryItems *GetReportCategories() override { return m_categories.Reports(); }
    IKRV_CategoryItems *GetAnnexCategories() override { return m_categories.Annexes(); }
    IKRV_DeclareManager *GetDeclareManager() override { return GetYKYJDeclareManager(); }
    IKRV_YKYJ_DeclareManager *GetYKYJDeclareManager() override
    {
        if (!m_declarations)
            m_declarations = NewYKYJDeclareManager();
        return m_declarations.Get();
    }
    IKRV_ExportMgr *GetExportMgr() override { return nullptr; } // declarations can't be exported yet
    IYKYJCalcDetail *GetCalcDetail() override { return nullptr; } // nor taken apart
    IKRV_YKYJ_TaxItemManagerHZXM *GetSummaryManager() override { return nullptr; }

    QList<IKRV_YKYJ_TaxItemManager *> GetTaxItemManagers() override
    {
        if (m_items.isEmpty())
            m_items = NewTaxItemManagers();
        QList<IKRV_YKYJ_TaxItemManager *> managers;
        for (const Ref<IKRV_YKYJ_TaxItemManager> &manager : m_items)
            managers.append(manager.Get());
        return managers;
    }
    IKRV_YKYJ_TaxItemManager *GetTaxItemManager(const QString &sdxm) override
    {
        const QString code = sdxm == QLatin1String("0100") ? QStringLiteral("0101") : sdxm;
        for (IKRV_YKYJ_TaxItemManager *manager : GetTaxItemManagers()) {
            if (manager->ServesSDXM(code))
                return manager;
        }
        return nullptr;
    }

    int ReSet() override
    {
        return Guarded("TKRV_YKYJ_CategoryManager.ReSet", nullptr, -1, [&] {
            for (const Ref<IKRV_YKYJ_TaxItemManager> &manager : m_items)
                manager->ResetObjects();
            if (m_declarations)
                m_declarations->ClearDeclareInfo();
            return 0;
        });
    }

private:
    ReportCategories m_categories{{[](const QString &) -> IBusinessObject * { return nullptr; },
                                   [](const QString &) -> IBusinessObject * { return nullptr; }}};
    Ref<IKRV_YKYJ_DeclareManager> m_declarations;
    QList<Ref<IKRV_YKYJ_TaxItemManager>> m_items;
};

} // namespace

IKRV_DeclareManager *YKYJDeclareManager()
{
    IKRV_YKYJ_CategoryManager *const categories = GetYKYJCategoryManager();
    return categories ? categories->GetDeclareManager() : nullptr;
}

void RequireOpenYKYJMonth()
{
    IKRV_DeclareManager *const declarations = YKYJDeclareManager();
    if (declarations && declarations->IsDeclared()) {
        throw Refusal(ecMessage,
                      QStringLiteral("您本月[%1]数据已经申报，不能修改明细数据！").arg(declarations->GetSDYF()));
    }
}

bool IsAmendmentBeforeDeclared()
{
    IKRV_DeclareManager *const declarations = YKYJDeclareManager();
    IKRV_DeclareInfo *const record = declarations ? declarations->GetDeclareInfo() : nullptr;
    return record && record->SBLX() == dtAmendment && declarations->HasLaterDeclared(record) == 1;
}

static const ServiceRegistration<IKRV_YKYJ_CategoryManager, TKRV_YKYJ_CategoryManager> registration;
