/*
 * Describes the withholding declaration of comprehensive income as data for the shared declaration
 * pages. Steps lists the four pages with what runs before them and what calls for attention;
 * ThisDeclaration joins them with texts, codes and functions for loading, checking and sending.
 * The shared code works through these pointers, so what is special to this declaration is entered
 * here.
 */
#include "income/views/Declaration.h"

#include "ItemStep.h"
#include "Month.h"
#include "forms/CalcTaxPage.h"
#include "forms/Sending.h"
#include "frame/services/Withholding.h"
#include "income/views/ScheduleStep.h"
#include "income/views/Schedules.h"
#include "income/views/SendingPage.h"
#include "schedules/ReductionTexts.h"

// Here and in Reductions the manager is fetched when the function is called. The description
// stores the address of the function, so building it asks for neither manager.
static IKRV_CategoryManager *Categories_()
{
    return GetYKYJCategoryManager();
}

static IKRV_JMXXManager *Reductions()
{
    return KRV_YKYJ_JMXXManager();
}

// The order is that of the work, and the captions carry the numbers 1 to 4 themselves, so a step
// moved or added needs new captions. The named fields must follow the order of their declaration
// in TDeclarationStep.
static constexpr TDeclarationStep Steps[] = {
    {.Button = "btnTXBB", .Caption = "1 收入及减除填写", .NewPage = &NewStepPage<Tfrm_SelectSDXM>},
    {.Button = "btnTaxCalc",
     .Caption = "2 税款计算",
     .NewPage = &NewStepPage<TCalcTaxPage>,
     .Prepare = &AskBeforeCalculating,
     .Attention = &CalculationAttention,
     .Code = "SKJS"},
    {.Button = "btnTXFB",
     .Caption = "3 附表填写",
     .NewPage = &NewStepPage<TScheduleStep>,
     .Prepare = &OfferExemptions,
     .Attention = &SchedulesAttention},
    {.Button = "btnSBBBS",
     .Caption = "4 申报表报送",
     .NewPage = &NewStepPage<TSendingPage>,
     .Prepare = &CleanSchedules,
     .Attention = &FeedbackAttention,
     .IsSending = true},
};

const TDeclaration &ThisDeclaration()
{
    // Built at the first call and kept until the program ends, so the reference stays valid.
    // LaterMonths.Rest answers true for whatever month it is given.
    static const TDeclaration declaration{
        .Title = QStringLiteral("综合所得预扣预缴表"),
        .Report = QStringLiteral("综合所得预扣预缴表"),
        .Income = QStringLiteral("综合所得"),
        .FuncCode = QStringLiteral("06-01-00-00"),
        .BusinessCode = QStringLiteral("A061005019"),
        .DonationKind = dkComprehensive,
        .Steps = Steps,
        .Categories = &Categories_,
        .Reductions = &Reductions,
        .ReductionTexts = &YKYJReductions,
        .ShowsScheduleAmounts = true,
        .Exports = {.Standard = QStringLiteral("综合所得申报"),
                    .StandardTitle = QStringLiteral("导出申报表信息"),
                    .HallNote = QStringLiteral("\r\n注意：请确认已将Telquin本地最新的人员信息和专项附加扣除信息报送到"
                                               "税务局，如未报送，请导出一并报送。")},
        .IsTaxUpToDate = &IsTaxUpToDate,
        .Summarize = &SummarizeIncome,
        .Checks = IncomeChecks(),
        .OnSent = &ReportSending,
        .NotesAmendments = true,
        .KeepsFindings = true,
        .StateEvent = QStringLiteral("DS_SB_STATUS_CHANGED_ZHSD_2021"),
        .IsOfYear = true,
        .LaterMonths = {.Rest = [](const QString &) { return true; },
                        .Question =
                            QStringLiteral("您已对后面的税款所属期进行了综合所得申报，本期更正申报成功后，需要对后面"
                                           "属期进行逐月更正，否则将影响后面属期申报表的算税和报送功能。"),
                        .Hint = QStringLiteral("更正申报成功，请逐月更正后面属期的申报表。")},
        .Load = &LoadMonth,
        .OnShown = &TellAboutAmendment,
    };
    return declaration;
}
