#pragma once

#include "income/Export.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

// The month's donations, which every declaration reports in the same form. Gives the file's name, or none when
// there are no donations.
INCOME_API QString WriteDonations(TDonationKind kind, const QString &month, const QString &folder);
