#include "CategoryManager.h"

#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISysConfig.h"

template <class Visit>
static void ForEachReport(IKRV_CategoryItems *categories, Visit visit)
{
    for (int index = 0; index < categories->GetCount(); ++index) {
        IKRV_ReportItems *const reports = categories->GetItem(index)->GetReportItems();
        for (int report = 0; report < reports->GetCount(); ++report)
            visit(*reports->GetItem(report));
    }
}

TCategoryManager::TCategoryManager(CategoryKind kind) : m_kind(std::move(kind)), m_categories(m_kind.managers)
{
    Guarded(m_kind.manager + ".LoadItemFromXML", nullptr, false, [&] {
        m_categories.Load(m_kind.configuration, HiddenItems());
        return true;
    });
}

QStringList TCategoryManager::HiddenItems() const
{
    QStringList names;
    if (GlobalSysConfig()->SDXMEnable())
        return names;
    for (const IIncomeItemManager *manager : m_kind.optionalItems()) {
        if (manager)
            names.append(manager->GetItemName());
    }
    return names;
}

IKRV_DeclareManager *TCategoryManager::GetDeclareManager()
{
    if (!m_declarations)
        m_declarations = m_kind.declarations();
    return m_declarations.Get();
}

IKRV_ExportMgr *TCategoryManager::GetExportMgr()
{
    if (!m_exports)
        m_exports = m_kind.exports();
    return m_exports.Get();
}

ResultCode TCategoryManager::ReSet()
{
    return Guarded(m_kind.manager + ".ReSet", nullptr, -1, [&] {
        ForEachReport(GetReportCategories(), [](IKRV_ReportItem &report) {
            if (auto *const rows = As<IIncomeItemManager>(report.GetTaxItemManager()))
                rows->ResetObjects();
        });
        ForEachReport(GetAnnexCategories(), [this](const IKRV_ReportItem &report) {
            if (auto *const rows = As<IMonthRows>(m_kind.managers.annexes(report.GetCode())))
                (void)rows->ReSet();
        });
        GetDeclareManager()->ClearDeclareInfo();
        return 0;
    });
}
