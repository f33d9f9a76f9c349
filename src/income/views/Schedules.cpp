#include "Schedules.h"

#include "Declaration.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/Error.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/ScheduleManager.h"
#include "income/Dictionaries.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/income/IInsuranceManager.h"
#include "interfaces/nonresident/IKRV_FJM_JMXXManager.h"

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

QSet<QString> PersonsWithReductions(IKRV_JMXXManager &manager)
{
    QSet<QString> persons;
    for (const IKRV_JMSummarys *list : {manager.GetJMSESummarys(), manager.GetMSSDSummarys()}) {
        for (int index = 0; index < list->GetCount(); ++index) {
            if (const IKRV_JMSummary &summary = *list->GetItem(index); summary.GetTXZT() != fsUnfilled)
                persons.insert(summary.NSRID());
        }
    }
    return persons;
}

// Who is filled in counts once, whatever he claims.
TScheduleState AddTreaties(TScheduleState state, IKRV_FJM_JMXXManager &manager)
{
    const IKRV_FJM_SSXDItems &treaties = *manager.GetSSXDItems();
    if (treaties.GetCount() == 0)
        return state;
    QSet<QString> persons = PersonsWithReductions(manager);
    for (int index = 0; index < treaties.GetCount(); ++index) {
        if (const IKRV_FJM_SSXDItem &treaty = *treaties.GetItem(index); treaty.GetTXZT() != fsUnfilled)
            persons.insert(treaty.NSRID());
    }
    state.Persons = static_cast<int>(persons.size());
    const bool filled = treaties.GetTXZT() == fsFilled;
    state.LacksTreatiesOnly = state.IsComplete() && !filled;
    if (state.IsComplete())
        state.FillState = filled ? fsFilled : fsUnfilled;
    return state;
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
    if (auto *const reductions = As<IKRV_JMXXManager>(manager)) {
        const TScheduleState state{
            FillState(*reductions->GetJMSESummarys(), *reductions->GetMSSDSummarys()), GetJMPersonCount(*reductions),
            reductions->GetJMSESummarys()->GetTotalJMSE() + reductions->GetMSSDSummarys()->GetTotalJMSE()};
        auto *const treaties = As<IKRV_FJM_JMXXManager>(reductions);
        return treaties ? AddTreaties(state, *treaties) : state;
    }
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
    return static_cast<int>(PersonsWithReductions(manager).size());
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

bool OfferExemptions(ViewId, bool)
{
    IUIService *const ui = GlobalUIService();
    auto *const reductions = As<IAuthorsJMXXManager>(ReductionManager());
    Ref<IKRV_JMSummarys> missing;
    if (Declarations()->IsDeclared()
        || reductions->GetNeedAutoCreateJMItemsForGCSD(Declarations()->GetSDYF(), missing) != 0
        || missing->GetCount() == 0)
        return true;
    QStringList items;
    for (int index = 0; index < missing->GetCount(); ++index)
        items << ItemName(missing->GetItem(index)->SDXM());
    items.removeDuplicates();
    if (ui->ConfirmYesNo(
            QStringLiteral("当前存在未填写的%1免税附表信息，是否需要对法定减免的免税收入自动生成附表信息？")
                .arg(items.join(u'、')))
        != 1)
        return true;
    if (reductions->SaveAutoCreateJMItemsForGCSD(missing.Get(), ui->GetProgressView()) != 0) {
        ui->ShowInfo(QStringLiteral("自动生成失败，%1。").arg(reductions->GetErrorInfo()->GetMessage()));
        return true;
    }
    ThisDeclaration().Load(true);
    ui->ShowInfo(QStringLiteral("自动生成成功。"));
    return true;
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
    return Removed("准予扣除的捐赠附表");
}
