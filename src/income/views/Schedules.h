#pragma once

#include "interfaces/income/IKRV_CategoryManager.h"
#include "interfaces/income/IKRV_JMXXManager.h"
#include "interfaces/income/IKRV_ScheduleManager.h"
#include "platform/system/ViewMessages.h"

#include <vector>

// What the month's declaration consists of, as far as the installation offers it.
std::vector<IKRV_CategoryItem *> EnabledItems(const IKRV_CategoryItems *categories);
std::vector<IKRV_ReportItem *> EnabledItems(const IKRV_ReportItems *reports);

// How far an attached schedule is filled in.
struct TScheduleState {
    int FillState = 0; // TFillState; 0 when nobody can tell
    int Persons = 0;
    Money Amount; // of what is filled in
    bool LacksTreatiesOnly = false; // which the list of steps doesn't remind of

    QString Caption() const;
    bool IsComplete() const { return FillState == fsFilled || FillState == fsNothingToFill; }
};

// In place of a manager an entry can link to the donation schedule that all kinds of income share.
inline const QString DonationFunction = QStringLiteral("300-19-01-00-00");
Ref<IDonationSchedules> GetDonations(); // of the month; raises when they can't be read

TScheduleState GetScheduleState(IKRV_ReportItem &schedule);
int GetJMPersonCount(IKRV_JMXXManager &manager); // with something filled in

// Loads the month's schedules, or reads them again. A failure is shown.
void InitSchedules(bool again);

// Before the schedules are filled in: rows for what author's pay is exempt by law. Goes on whatever the answer.
bool OfferExemptions(ViewId declaration, bool byUser);

// Removes stored rows that no income row asks for any more. Once the month is declared they stay: they back the
// declaration. What was removed, and a failure, is shown.
enum class TCleaning { Clean, Removed, Failed };
TCleaning CleanReductions();
TCleaning CleanDonations();
