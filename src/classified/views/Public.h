#pragma once

#include "controls/forms/Handlers.h"
#include "controls/grid/GridColumn.h"
#include "controls/style/StateColours.h"
#include "interfaces/income/IKRV_CategoryManager.h"
#include "interfaces/income/IKRV_DeclareManager.h"

// What the windows of classified income share.

// Messages to the page with the three steps.
enum DeclarePageMessage {
    dmDataChanged = 0x2B10, // with number 1 it reads the declaration and the schedules anew
    dmGoToStep = 0x2B11, // number 3: sending
};

// Opens the view where a report is filled in.
void FillReport(const QString &functionCode, ViewId sender);
IKRV_CategoryManager *Categories();
IKRV_DeclareManager *Declarations();
bool IsMonthOpen(); // not with the tax authority: its rows and schedules can be changed
bool CheckMonthOpen(); // the same, and the user is told when it is closed: another window may have sent it
