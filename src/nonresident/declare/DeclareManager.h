#pragma once

#include "income/declare/YearSums.h"
#include "interfaces/income/IKRV_DeclareManager.h"
#include "interfaces/income/IKRV_ExportMgr.h"

// What the category manager of non-residents' income keeps.
Ref<IKRV_DeclareManager> NewFJMDeclareManager();
Ref<IKRV_ExportMgr> NewFJMExportManager();

// Equity incentives add up over the year.
QStringList FollowAmendedIncentives(const IKRV_DeclareInfo &record, Following month);
