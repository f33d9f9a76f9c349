#pragma once

#include "Export.h"
#include "interfaces/income/IKRV_CategoryManager.h"

#include <QStringList>

// The managers behind the reports of a declaration, by the GUID of their interface; null for any other.
struct ReportManagers {
    using Finder = IBusinessObject *(*)(const QString &guid);

    Finder items; // income items
    Finder annexes; // attached schedules
};

// What a declaration consists of: the categories of its income items and of its attached schedules.
class INCOME_API ReportCategories {
public:
    explicit ReportCategories(const ReportManagers &managers);

    // Reads an enciphered file of the configuration folder. Income items with one of the hidden captions aren't
    // offered. Raises where the file is at fault; what was read before stays.
    void Load(const QString &fileName, const QStringList &hidden);

    IKRV_CategoryItems *Reports() const { return m_reports.Get(); }
    IKRV_CategoryItems *Annexes() const { return m_annexes.Get(); }

private:
    ReportManagers m_managers;
    Ref<IKRV_CategoryItems> m_reports;
    Ref<IKRV_CategoryItems> m_annexes;
};
