#pragma once

#include "ReportCategories.h"
#include "frame/BusinessObject.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IKRV_DeclareManager.h"
#include "interfaces/income/IKRV_ExportMgr.h"
#include "interfaces/income/IMonthRows.h"

// What tells the way into one kind of income from those into others.
struct CategoryKind {
    QByteArray manager; // class name, for the log
    QString configuration; // the file with its reports and schedules
    ReportManagers managers;
    QList<IIncomeItemManager *> (*optionalItems)(); // an installation can switch these off
    Ref<IKRV_DeclareManager> (*declarations)();
    Ref<IKRV_ExportMgr> (*exports)();
};

// For ReportManagers: whichever of the accessors has a manager whose interface has the GUID.
template <auto... Accessors>
IBusinessObject *FindManager(const QString &guid)
{
    IBusinessObject *found = nullptr;
    const auto find = [&]<class Manager>(Manager *(*accessor)()) {
        if (guid.compare(QLatin1String(Manager::Guid), Qt::CaseInsensitive) == 0)
            found = accessor();
    };
    (find(Accessors), ...);
    return found;
}

class INCOME_API TCategoryManager : public TBusinessObject, public virtual IKRV_CategoryManager, public IMonthRows {
public:
    IKRV_CategoryItems *GetReportCategories() override { return m_categories.Reports(); }
    IKRV_CategoryItems *GetAnnexCategories() override { return m_categories.Annexes(); }
    IKRV_DeclareManager *GetDeclareManager() override;
    IKRV_ExportMgr *GetExportMgr() override;
    ResultCode ReSet() override;

protected:
    explicit TCategoryManager(CategoryKind kind);

private:
    QStringList HiddenItems() const;

    const CategoryKind m_kind;
    ReportCategories m_categories;
    Ref<IKRV_DeclareManager> m_declarations;
    Ref<IKRV_ExportMgr> m_exports;
};
