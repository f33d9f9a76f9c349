#include "Schedules.h"

#include "Declaration.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/Error.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/ScheduleManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/income/IInsuranceManager.h"

#include <QSet>

namespace {

template <class Item, class List>
std::vector<Item *> Enabled(const List *list)
{
    std::vector<Item *> items;
    for (int index = 0; list && index < list->GetCount(); ++index) {
        if (Item *const item = list->GetItem(index); item->GetEnable())
            items.push_back(item);
    }
    return items;
}

int FillState(const IKRV_JMSummarys &reduced, const IKRV_JMSummarys &exempt)
{
    int state = fsNothingToFill;
    for (const IKRV_JMSummarys *list : {&reduced, &exempt}) {
        if (list->GetCount() > 0 && state != fsUnfilled)
            state = list->GetTXZT() == fsFilled ? fsFilled : fsUnfilled;
    }
    return state;
}

TCleaning Failed(IErrorInfo *error)
{
    ShowErrorInfoResult(QStringLiteral("清除失败"), error, QStringLiteral("关闭"));
    return TCleaning::Failed;
}

TCleaning Removed(const char *schedule)
{
    GlobalUIService()->ShowInfo(QStringLiteral("%1本月存在无效数据，已经自动清除。").arg(QString::fromUtf8(schedule)));
    return TCleaning::Removed;
}

} // namespace

std::vector<IKRV_CategoryItem *> EnabledItems(const IKRV_CategoryItems *categories)
{
    return Enabled<IKRV_CategoryItem>(categories);
}

std::vector<IKRV_ReportItem *> EnabledItems(const IKRV_ReportItems *reports)
{
    return Enabled<IKRV_ReportItem>(reports);
}

QString TScheduleState::Caption() const
{
    switch (FillState) {
    case fsUnfilled:
    case fsPartly:
        return QStringLiteral("待完善");
    case fsFilled:
        return QStringLiteral("已填写");
    case fsNothingToFill:
        return QStringLiteral("无需填写");
    default:
        return {};
    }
}

Ref<IDonationSchedules> GetDonations()
{
    Ref<IDonationSchedules> required;
    Ref<IDonationSchedules> invalid;
    IKRV_ScheduleManager *const schedules = GetScheduleManager();
    if (!schedules
        || schedules->LoadMonth(required, invalid, nullptr, Declarations()->GetSDYF(), ThisDeclaration().DonationKind)
            != 0)
        throw Error(schedules ? schedules->GetErrorInfo()->GetMessage() : QStringLiteral("创建附表管理接口失败！"));
    return required;
}

TScheduleState GetScheduleState(IKRV_ReportItem &schedule)
{
    if (schedule.GetNbFuncCode() == DonationFunction) {
        const Ref<IDonationSchedules> donations = GetDonations();
        return {donations->GetTXZT(), donations->GetPersonCount(), donations->GetTotal()};
    }
    IBusinessObject *const manager = schedule.GetTaxItemManager();
    if (auto *const reductions = As<IKRV_JMXXManager>(manager))
        return {FillState(*reductions->GetJMSESummarys(), *reductions->GetMSSDSummarys()),
                GetJMPersonCount(*reductions),
                reductions->GetJMSESummarys()->GetTotalJMSE() + reductions->GetMSSDSummarys()->GetTotalJMSE()};
    if (auto *const insurances = As<IInsuranceManager>(manager)) {
        const IInsuranceSummarys &summarys = *insurances->GetSummarys();
        return {summarys.GetTXZT(), summarys.GetPersonCount(), summarys.GetTotal()};
    }
    if (auto *const donations = As<IKRV_JZXXManager>(manager))
        return {donations->GetJZXXSummerys()->GetTXZT(), donations->GetJZXXSummerys()->GetFilledCount()};
    if (auto *const transfers = As<IGQZRFB_Manager>(manager)) {
        IGQZR_Items *const records = transfers->GetGQZRItems();
        return {records->GetCount() ? records->GetFillState() : fsNothingToFill, records->GetPersonCount()};
    }
    return {};
}

int GetJMPersonCount(IKRV_JMXXManager &manager)
{
    QSet<QString> persons;
    for (const IKRV_JMSummarys *list : {manager.GetJMSESummarys(), manager.GetMSSDSummarys()}) {
        for (int index = 0; index < list->GetCount(); ++index) {
            if (const IKRV_JMSummary &summary = *list->GetItem(index); summary.GetTXZT() != fsUnfilled)
                persons.insert(summary.NSRID());
        }
    }
    return static_cast<int>(persons.size());
}

void InitSchedules(bool again)
{
    const QString month = Declarations()->GetSDYF();
    const QString option = again ? QStringLiteral("FORCEUPDATE") : QString();
    IKRV_JMXXManager *const reductions = ReductionManager();
    if (reductions && reductions->Init(month, option) != 0)
        GlobalUIService()->ShowInfo(reductions->GetErrorInfo()->GetMessage());
    IKRV_JZXXManager *const donations = DonationManager();
    if (donations && donations->Init(month, option) != 0)
        GlobalUIService()->ShowInfo(donations->GetErrorInfo()->GetMessage());
    IGQZRFB_Manager *const transfers = ShareTransferManager();
    if (transfers && !transfers->Init(month.toInt(), nullptr))
        GlobalUIService()->ShowInfo(transfers->GetErrorInfo()->GetMessage());
}

TCleaning CleanReductions()
{
    IKRV_JMXXManager *const reductions = ReductionManager();
    if (!reductions || Declarations()->IsDeclared())
        return TCleaning::Clean;
    const bool invalid = reductions->ExistInvalidData();
    if (invalid && reductions->DeleteInvalidData() != 0)
        return Failed(reductions->GetErrorInfo());
    IKRV_JMSummarys *const useless = reductions->GetUseLessSummarys();
    const bool unasked = useless->GetCount() > 0;
    if (unasked && reductions->SaveObjects(useless, QStringLiteral("SAVETYPE=DELETE;"), nullptr) != 0)
        return Failed(reductions->GetErrorInfo());
    if (!invalid && !unasked)
        return TCleaning::Clean;
    InitSchedules(true);
    return Removed("减免附表");
}

TCleaning CleanDonations()
{
    IKRV_ScheduleManager *const schedules = GetScheduleManager();
    if (!schedules || Declarations()->IsDeclared())
        return TCleaning::Clean;
    Ref<IDonationSchedules> required;
    Ref<IDonationSchedules> invalid;
    if (schedules->LoadMonth(required, invalid, nullptr, Declarations()->GetSDYF(), ThisDeclaration().DonationKind)
        != 0)
        return Failed(schedules->GetErrorInfo());
    if (invalid->GetCount() == 0)
        return TCleaning::Clean;
    if (schedules->DeleteInvalid(invalid.Get()) != 0)
        return Failed(schedules->GetErrorInfo());
    InitSchedules(false);
    return Removed("捐赠扣除附表");
}
