#pragma once

#include "controls/forms/Handlers.h"
#include "controls/grid/GridColumn.h"
#include "controls/style/StateColours.h"
#include "interfaces/income/IGQZRFB_Manager.h"
#include "interfaces/income/IKRV_CategoryManager.h"
#include "interfaces/income/IKRV_DeclareManager.h"
#include "interfaces/income/IKRV_JMXXManager.h"
#include "interfaces/income/IKRV_JZXXManager.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

// The pages of a declaration are the same for every kind of income. A module that shows them is built with this folder
// and says in ThisDeclaration what its declaration is called and who manages it.
struct TDeclaration {
    QString Title; // of its page
    QString Report; // as findings and answers name it
    QString Income; // as the list of what is declared names it
    QString FuncCode; // of its page: 05-01-00-00
    QString BusinessCode; // A061005018
    TDonationKind DonationKind;

    IKRV_CategoryManager *(*Categories)();
    // Of the attached schedules. Each is null where the declaration has no such schedule.
    IKRV_JMXXManager *(*Reductions)() = nullptr;
    QString ReductionLayouts; // what the layouts JMSXEdit and MSSREdit of its editor begin with
    IKRV_JZXXManager *(*Donations)() = nullptr;
    IGQZRFB_Manager *(*ShareTransfers)() = nullptr;
    QString ShareTransferEditor; // function that opens one transfer

    void (*OnShown)() = nullptr; // once the page is on the screen
};
const TDeclaration &ThisDeclaration();

// Messages to the page with the steps.
enum DeclarePageMessage {
    dmDataChanged = 0x2B10, // with number 1 it reads the declaration and the schedules anew
    dmGoToStep = 0x2B11, // number 3: sending
};

// Opens the view where a report is filled in.
void FillReport(const QString &functionCode, ViewId sender);
IKRV_CategoryManager *Categories();
IKRV_DeclareManager *Declarations();
IKRV_JMXXManager *ReductionManager();
IKRV_JZXXManager *DonationManager();
IGQZRFB_Manager *ShareTransferManager();
bool IsMonthOpen(); // not with the tax authority: its rows and schedules can be changed
bool CheckMonthOpen(); // the same, and the user is told when it is closed: another window may have sent it
