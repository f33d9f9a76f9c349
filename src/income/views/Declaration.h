#pragma once

#include "SendingChecks.h"
#include "StepPage.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/GridColumn.h"
#include "controls/style/StateColours.h"
#include "interfaces/income/IGQZRFB_Manager.h"
#include "interfaces/income/IKRV_CategoryManager.h"
#include "interfaces/income/IKRV_DeclareManager.h"
#include "interfaces/income/IKRV_JMXXManager.h"
#include "interfaces/income/IKRV_JZXXManager.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

#include <span>

struct TReductionTexts;

// The files that a declaration is exported to.
struct TExportForms {
    QString Standard; // its name, between company and month
    QString Hall; // likewise; without one a folder is asked for
    QString StandardTitle = QStringLiteral("导出标准表样"); // of the dialog
    QString HallNote; // told after the success
};

// Months of a year whose tax rests on the earlier ones, and is wrong once one of those is amended or voided.
struct TLaterMonths {
    bool (*Rest)(const QString &month) = nullptr;
    QString Question; // before an amendment
    QString Hint; // after a declaration of the month
};

// The pages of a declaration are the same for every kind of income. A module that shows them is built with this folder
// and says in ThisDeclaration what its declaration is called and who manages it.
struct TDeclaration {
    QString Title; // of its page
    QString Report; // as findings and answers name it
    QString Income; // as the list of what is declared names it
    QString FuncCode; // of its page: 05-01-00-00
    QString BusinessCode; // A061005018
    TDonationKind DonationKind;
    std::span<const TDeclarationStep> Steps;

    IKRV_CategoryManager *(*Categories)();
    // Of the attached schedules. Each is null where the declaration has no such schedule.
    IKRV_JMXXManager *(*Reductions)() = nullptr;
    const TReductionTexts *ReductionTexts = nullptr;
    IKRV_JZXXManager *(*Donations)() = nullptr;
    IGQZRFB_Manager *(*ShareTransfers)() = nullptr;
    QString ShareTransferEditor; // function that opens one transfer
    bool ShowsScheduleAmounts = false; // in the list of schedules
    TExportForms Exports;
    bool (*IsTaxUpToDate)() = nullptr; // asked before an export, where the tax is calculated apart from the rows

    // Of the page that sends.
    std::vector<Ref<TReportItem>> (*Summarize)(const IKRV_DeclareInfo &record) = nullptr; // else from the categories
    std::span<const TSendingCheck> Checks = UsualChecks();
    void (*OnSent)(const IKRV_DeclareInfo &record) = nullptr;
    QString AmendmentStarted = QStringLiteral("已启动更正申报，您可在报表填写中修改申报数据后重新申报。");
    bool NotesAmendments = false; // in the results of the page
    bool KeepsFindings = false; // in the results of the page, when the declaration is refused
    QString FeedbackLater = {}; // told who doesn't wait for it
    QString StateEvent = {}; // set whenever the state of the month changes, for other programs
    QString ScheduleFindings = {}; // heads what the manager of the schedule %1 says; else each has a text of its own
    bool IsOfYear = false; // taxed on the income since January
    TLaterMonths LaterMonths = {};

    void (*Load)(bool again) = nullptr; // what the page shows of the month, before the steps are marked
    void (*OnShown)() = nullptr; // once the page is on the screen
};
const TDeclaration &ThisDeclaration();

// Messages to the page with the steps.
enum DeclarePageMessage {
    dmDataChanged = 0x2B10, // with number 1 it reads the declaration and the schedules anew
    dmGoToStep = 0x2B11, // the number is that of the step
    dmStateChanged = 0x2B12, // of the record; no row changed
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
