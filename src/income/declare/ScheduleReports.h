#pragma once

#include "income/IncomeMonth.h"
#include "interfaces/income/IGQZRFB_Manager.h"
#include "interfaces/income/IInsuranceManager.h"
#include "interfaces/income/IKRV_JMXXManager.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

#include <QScopeGuard>

// The attached schedules of a month, which every declaration reports in the same form. They give the file's name; a
// file without entries has none, except that of the reductions.

INCOME_API QString WriteDonations(TDonationKind kind, const QString &month, const QString &folder);
INCOME_API QString WriteReductions(IKRV_JMXXManager *manager, const QString &month, const QString &folder);
INCOME_API QString WriteShareTransfers(IGQZRFB_Manager *manager, const QString &month, const QString &folder);

struct InsuranceReport {
    const char *businessKind;
    const char *type;
    const char *list;
    const char *item;
    std::initializer_list<std::pair<const char *, const char *>> elements; // and the properties of a record
};
INCOME_API extern const InsuranceReport HealthReport;
INCOME_API extern const InsuranceReport PensionReport;
INCOME_API QString WriteInsurances(IInsuranceManager *manager, const InsuranceReport &form, const QString &month,
                                   const QString &folder);

// The managers hold one month at a time; after another one they go back to that of the program.
template <class Load>
auto GoBackFrom(const QString &month, Load load)
{
    return qScopeGuard([month, load] {
        if (const QString current = IncomeMonth::Current().month; month != current)
            load(current);
    });
}
