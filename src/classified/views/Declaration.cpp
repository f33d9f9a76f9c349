/*
 * Describes the withholding declaration of classified income to the shared declaration views: its
 * titles and codes, its three steps, and the functions that reach its managers. ThisDeclaration
 * hands out this description. Since it holds functions and not the managers themselves, a manager
 * is fetched when its function is called. RefusePensions hangs on OnShown and may show a notice.
 */
#include "income/views/Declaration.h"

#include "frame/services/ClassifiedIncome.h"
#include "frame/services/GlobalVars.h"
#include "income/views/IncomeStep.h"
#include "income/views/Reductions.h"
#include "income/views/ScheduleStep.h"
#include "income/views/SendingPage.h"
#include "interfaces/basefuncs/IUIService.h"

namespace {

template <auto Accessor, class Manager>
Manager *Reach()
{
    // The accessors return interfaces of classified income, and a pointer to such a function
    // doesn't convert to one that returns the base interface. The upcast in this return gives them
    // the types that the declaration stores.
    return Accessor();
}

// Rows of an item that is taxed as wages now.
void RefusePensions()
{
    const int sending = Declarations()->GetDeclareInfo()->SBBZ();
    // May be null, hence the test before the call. The rows are asked about after the state has
    // matched: with an SBBZ of 2, CheckExistSSDYXSYYLJ isn't called. The user is told to delete
    // the rows; nothing is deleted here.
    IKRV_FLSD_TaxItemManagerLGH *const interest = KRV_FLSD_TaxItemManagerLGH();
    if ((sending == 1 || sending == 3) && interest && interest->CheckExistSSDYXSYYLJ() == 5)
        GlobalUIService()->ShowInfo(
            QStringLiteral("根据相关政策规定，领取的税收递延型商业养老金收入，税款计入“工资、薪金所得”项目，"
                           "因此分类所得申报不再支持该所得项目，请删除已填待报的数据，"
                           "在综合所得申报对应所得项目中填写和申报。"));
}

constexpr TDeclarationStep Steps[] = {
    {"btnTXBB", "1 收入及减除填写", &NewStepPage<TIncomeStep>},
    {.Button = "btnTXFB",
     .Caption = "2 附表填写",
     .NewPage = &NewStepPage<TScheduleStep>,
     .Attention = &ScheduleAttention},
    {.Button = "btnSBBBS", .Caption = "3 申报表报送", .NewPage = &NewStepPage<TSendingPage>, .IsSending = true},
};

} // namespace

const TDeclaration &ThisDeclaration()
{
    // Static because the declaration below keeps a pointer to it and is itself handed out by
    // reference.
    static const TReductionTexts reductions{
        .Page{
            .Title = QStringLiteral("减免事项附表"),
            .Partly = QStringLiteral("填写不完整"),
            .NothingToExport = QStringLiteral("您在[%1]没有可导出的事项。"),
            .ExportTitle = QStringLiteral("分类所得减免事项附表导出"),
            .ExportName = QStringLiteral("%1_%2_分类所得减免事项附表"),
            .TemplateName = QStringLiteral("分类所得减免事项附表导入模板"),
            .TemplateDone = QStringLiteral("分类所得减免事项附表导入模板下载成功！"),
            .ImportEntry = QStringLiteral("导入文件"),
            .HasNextStep = true,
            .HasEditButton = false,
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
        .Title = QStringLiteral("一般分类所得代扣代缴申报"),
        .Report = QStringLiteral("分类所得代扣代缴申报表"),
        .Income = QStringLiteral("一般分类所得"),
        .FuncCode = QStringLiteral("05-01-00-00"),
        .BusinessCode = QStringLiteral("A061005018"),
        .DonationKind = dkClassified,
        .Steps = Steps,
        .Categories = &Reach<CategoryManager, IKRV_CategoryManager>,
        .Reductions = &Reach<KRV_FLSD_JMXXManager, IKRV_JMXXManager>,
        .ReductionTexts = &reductions,
        .Donations = &Reach<KRV_FLSD_JZXXManager, IKRV_JZXXManager>,
        .ShareTransfers = &Reach<FLSD_GQZRFB_Manager, IGQZRFB_Manager>,
        .ShareTransferEditor = QStringLiteral("300-05-03-04-00"),
        .Exports = {.Standard = QStringLiteral("分类所得申报"),
                    .Hall = QStringLiteral("扣缴个人所得税申报表（适用于分类所得代扣代缴）")},
        .Load = &InitSchedules,
        .OnShown = &RefusePensions,
    };
    return declaration;
}
