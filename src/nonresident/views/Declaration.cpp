#include "income/views/Declaration.h"

#include "frame/services/GlobalVars.h"
#include "frame/services/NonResidents.h"
#include "income/views/IncomeStep.h"
#include "income/views/Reductions.h"
#include "income/views/ScheduleStep.h"
#include "income/views/Schedules.h"
#include "income/views/SendingPage.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/nonresident/IEarlierMonths.h"

namespace {

template <auto Accessor, class Manager>
Manager *Reach()
{
    return Accessor();
}

// Rows of an item that is taxed as wages now.
void RefusePensions()
{
    IKRV_FJM_TaxItemManagerLGH *const interest = KRV_FJM_TaxItemManagerLGH();
    if (Declarations()->GetDeclareInfo()->SBBZ() != dsSent && interest && interest->CheckExistSSDYXSYYLJ() == 5)
        GlobalUIService()->ShowInfo(
            QStringLiteral("根据相关政策规定，领取的税收递延型商业养老金收入，税款计入“工资、薪金所得”项目，"
                           "因此“利息股息红利所得”不再包含该项目，请删除已填待报的数据，"
                           "在工资薪金所得下对应的项目中填写和申报。"));
}

IEarlierMonths *EarlierMonths()
{
    return As<IEarlierMonths>(KRV_FJM_TaxItemManagerGPQQXQSR());
}

void LoadMonth(bool again)
{
    GlobalUIService()->ShowInfo(EarlierMonths()->FollowAmendments());
    InitSchedules(again);
}

// It adds up over the year.
bool HasEquityIncome(const QString &month)
{
    int persons = 0;
    return KRV_FJM_TaxItemManagerGPQQXQSR()->GetTotalRS(month, persons) == 0 && persons > 0;
}

bool AreEarlierSumsKnown(TSending &)
{
    const QStringList persons = EarlierMonths()->FindOutdatedSums();
    return persons.isEmpty()
        || GlobalUIService()->Confirm(QStringLiteral("以下人员的本年累计股权激励收入或已缴税额与已申报的不一致，以前月"
                                                     "份可能已更正，或已在其他电脑申报，请核对："
                                                     "\r\n%1\r\n是否继续申报？")
                                          .arg(persons.join(u'、')));
}

std::span<const TSendingCheck> Checks()
{
    static const std::vector<TSendingCheck> checks = [] {
        std::vector<TSendingCheck> all(UsualChecks().begin(), UsualChecks().end());
        all.push_back(&AreEarlierSumsKnown);
        all.push_back([](TSending &) { return IsWithheldOneWay(); });
        all.push_back([](TSending &) { return AreWorkDaysRight(*KRV_FJM_TaxItemManagerWJRZCGZXJ()); });
        return all;
    }();
    return checks;
}

constexpr TDeclarationStep Steps[] = {
    {"btnTXBB", "1 收入及减除填写", &NewStepPage<TIncomeStep>},
    {.Button = "btnTXFB",
     .Caption = "2 附表填写",
     .NewPage = &NewStepPage<TScheduleStep>,
     .Prepare = &OfferExemptions,
     .Attention = &ScheduleAttention},
    {.Button = "btnSBBBS", .Caption = "3 申报表报送", .NewPage = &NewStepPage<TSendingPage>, .IsSending = true},
};

} // namespace

const TDeclaration &ThisDeclaration()
{
    static const TReductionTexts reductions{
        .Page{
            .Title = QStringLiteral("减免事项附表"),
            .Partly = QStringLiteral("填写不完整"),
            .NothingToExport = QStringLiteral("您在[%1]没有可导出的事项。"),
            .ExportTitle = QStringLiteral("非居民减免事项附表导出"),
            .ExportName = QStringLiteral("%1_%2_非居民所得减免事项附表"),
            .TemplateName = QStringLiteral("非居民所得减免事项附表导入模板"),
            .TemplateDone = QStringLiteral("模板下载成功。"),
            .ImportEntry = QStringLiteral("导入文件"),
            .HasNextStep = true,
            .HasEditButton = false,
            .ExportEntry = QStringLiteral("减免附表"),
            .ReportEntry = QStringLiteral("税收协定报告表"),
            .ReportTitle = QStringLiteral("非居民纳税人享受协定待遇信息导出"),
            .ReportName = QStringLiteral("%1_%2_非居民纳税人享受协定待遇信息报告表"),
        },
        .Layouts = QStringLiteral("FLSD_QTFB_JMSXFB_"),
        .EditTitle = QStringLiteral("减免事项附表填写"),
        .ViewTitle = QStringLiteral("减免事项附表查看"),
        .Question = QStringLiteral("您的数据尚未保存，是否保存？"),
        .DeleteQuestion = QStringLiteral("确认要删除第%1条%2吗？"),
        .CheckFailure = QStringLiteral("校验失败"),
        .SaveFailure = QStringLiteral("保存失败"),
    };
    static const TDeclaration declaration{
        .Title = QStringLiteral("非居民代扣代缴申报"),
        .Report = QStringLiteral("非居民代扣代缴申报表"),
        .Income = QStringLiteral("非居民所得"),
        .FuncCode = QStringLiteral("09-01-00-00"),
        .BusinessCode = QStringLiteral("A061005020"),
        .DonationKind = dkNonResident,
        .Steps = Steps,
        .Categories = &Reach<KRV_FJM_CategoryManager, IKRV_CategoryManager>,
        .Reductions = &Reach<KRV_FJM_JMXXManager, IKRV_JMXXManager>,
        .ReductionTexts = &reductions,
        .ShareTransfers = &Reach<FJM_GQZRFB_Manager, IGQZRFB_Manager>,
        .ShareTransferEditor = QStringLiteral("300-09-02-16-00"),
        .Exports = {.Standard = QStringLiteral("非居民所得申报"),
                    .Hall = QStringLiteral("非居民个人所得税代扣代缴申报表")},
        .Checks = Checks(),
        .AmendmentStarted = QStringLiteral("已启动更正申报，您可在报表填写中修改申报数据后重新申报。"),
        .KeepsFindings = true,
        .FeedbackLater = QStringLiteral("已成功发送申报，请稍候获取反馈结果。"),
        .StateEvent = QStringLiteral("DS_SB_STATUS_CHANGED_FJM_2021"),
        .ScheduleFindings = QStringLiteral("%1填写校验结果如下："),
        .LaterMonths = {.Rest = &HasEquityIncome,
                        .Question =
                            QStringLiteral("后面的税款所属期已申报个人股权激励收入，该收入按年累计计税，本期更正申报"
                                           "成功后，需要对有该收入的后面属期进行逐月更正。是否确认要进行更正？"),
                        .Hint = QStringLiteral("更正申报成功，请逐月更正后面有个人股权激励收入的属期。")},
        .Load = &LoadMonth,
        .OnShown = &RefusePensions,
    };
    return declaration;
}
