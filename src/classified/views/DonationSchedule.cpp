/*
 * Shows and edits the donation schedules of one month for the kind of declaration that the caller
 * names. ShowDonationSchedule reads the parameters and opens a page on TDonations, which loads the
 * schedules through the schedule manager and makes a TDonationForm for editing one. The form works
 * on a copy, proposes the income item and the deduction of a donation, and writes the copy back to
 * the record once the manager has verified and saved it. Both classes keep their own copy of the
 * month.
 */
#include "Forms.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/ScheduleManager.h"
#include "income/Dictionaries.h"
#include "income/views/CodeEditLink.h"
#include "income/views/SchedulePage.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

// The donation schedule of every declaration: each donation says which income item deducts it, and how much.

namespace {

struct TDonationMonth {
    QString Month;
    TDonationKind Kind;
    bool IsOpen;
};

class TDonationForm final : public TScheduleForm {
public:
    explicit TDonationForm(const TDonationMonth &month) : m_month(month) { }

    TTexts Texts() const override
    {
        return {QStringLiteral("准予扣除的捐赠附表填写"), QStringLiteral("准予扣除的捐赠附表查看"),
                QStringLiteral("准予扣除的捐赠额："), QStringLiteral("您的数据尚未保存，是否保存？")};
    }
    QString Layout() const override { return QStringLiteral("QTFB_JZKCFB_Edit"); }
    QString WidestColumn() const override { return QStringLiteral("SZDWMC"); }
    bool IsOpen() const override { return m_month.IsOpen; }

    void Load(IBusinessObject *record) override
    {
        // A copy is edited, so closing the form without saving leaves the record as it was. The
        // other methods use m_schedule and need this call first.
        m_schedule = m_manager->NewSchedule();
        m_schedule->AssignFrom(record);
    }
    const INsrItem *Person() const override { return m_schedule->GetNsr(); }
    Money Required() const override { return m_schedule->GetRequired(); }
    IItems &Items() override { return *m_schedule->GetItems(); }
    Ref<IBusinessObject> NewItem() override;

    QString Text(const IBusinessObject &item, const QString &property) const override;
    std::unique_ptr<TVSTEditLink> NewEditor(const IBusinessObject &item, const QString &property) const override;
    bool Take(IBusinessObject &item, const QString &property, const QString &value) const override;
    TOutcome Save(IBusinessObject *record) override;

private:
    Money DeductedOf(const QString &sdxm) const;
    Money DeductibleOf(const IDonationItem &donation) const;

    const TDonationMonth m_month;
    IKRV_ScheduleManager *const m_manager = GetScheduleManager();
    Ref<IDonationSchedule> m_schedule;
};

Money TDonationForm::DeductedOf(const QString &sdxm) const
{
    // Includes the donation that is being edited, if it is in the list; DeductibleOf takes that
    // one out again.
    Money deducted;
    for (int index = 0; index < m_schedule->GetItems()->GetCount(); ++index) {
        if (const IDonationItem &item = *m_schedule->GetItems()->GetItem(index); item.SDXM() == sdxm)
            deducted += item.KCJE();
    }
    return deducted;
}

// For the first income item that isn't made up yet.
Ref<IBusinessObject> TDonationForm::NewItem()
{
    const Ref<IDonationItem> donation = m_schedule->GetItems()->NewItem();
    const auto items = m_schedule->GetRequiredItems();
    // The first income item stands as the default when each of them is made up already.
    if (!items.isEmpty())
        donation->SetSDXM(items.first().first);
    for (const auto &[sdxm, amount] : items) {
        // With 300 and 200 required and 300 and 50 deducted, the second item is chosen, as 50 is
        // less than 200.
        if (DeductedOf(sdxm) < amount) {
            donation->SetSDXM(sdxm);
            break;
        }
    }
    return donation;
}

QString TDonationForm::Text(const IBusinessObject &item, const QString &property) const
{
    const QString value = item.GetPropValueByName(property);
    if (property == QLatin1String("SDXM"))
        return ItemName(value);
    if (property == QLatin1String("KCBL"))
        return GetKCBLCodeDict()->GetNameByCode(value);
    return TScheduleForm::Text(item, property);
}

std::unique_ptr<TVSTEditLink> TDonationForm::NewEditor(const IBusinessObject &item, const QString &property) const
{
    const QString value = item.GetPropValueByName(property);
    if (property == QLatin1String("SDXM")) {
        // Codes and names are built in step, since the link gets them as two texts whose lines
        // belong together.
        QStringList codes;
        QStringList names;
        for (const auto &[sdxm, amount] : m_schedule->GetRequiredItems()) {
            codes += sdxm;
            names += ItemName(sdxm);
        }
        return std::make_unique<TCodeEditLink>(names.join(u'\n'), codes.join(u'\n'), value);
    }
    if (property == QLatin1String("KCBL")) {
        const Ref<IKCBLCodeDict> ratios = GetKCBLCodeDict();
        const QStringList codes{ratios->GetRatio30Code(), ratios->GetRatio100Code()};
        const QStringList names{ratios->GetNameByCode(codes[0]), ratios->GetNameByCode(codes[1])};
        return std::make_unique<TCodeEditLink>(names.join(u'\n'), codes.join(u'\n'), value);
    }
    return TScheduleForm::NewEditor(item, property);
}

// Of what was given, the part that the other donations leave to its income item.
Money TDonationForm::DeductibleOf(const IDonationItem &donation) const
{
    for (const auto &[sdxm, amount] : m_schedule->GetRequiredItems()) {
        // With 500 required, 250 deducted in all and 50 of that by this donation, the others leave
        // 500 - (250 - 50) = 300. A gift of 400 then gives 300, a gift of 100 gives 100. If the
        // others exceed what is required, the result is 0. The upper bound is kept from going
        // below 0 because std::clamp needs a lower bound that isn't above the upper one.
        if (sdxm == donation.SDXM())
            return std::clamp(amount - (DeductedOf(sdxm) - donation.KCJE()), Money(),
                              std::max(Money(), donation.JZJE()));
    }
    // The donation's income item isn't among the required ones, so nothing can be deducted.
    return {};
}

// What was given fills what is deducted, until the user has entered another deduction.
bool TDonationForm::Take(IBusinessObject &item, const QString &property, const QString &value) const
{
    auto &donation = *As<IDonationItem>(&item);
    // Decided before the base class takes the new gift, because the comparison needs the old one.
    // With 500 open, a gift of 100 and a deduction of 100, a new gift of 300 raises the deduction
    // to 300; had the user entered 80, it would stay 80. A deduction of 0 counts as not entered.
    const bool followsGift =
        property == QLatin1String("JZJE") && (donation.KCJE().IsZero() || donation.KCJE() == DeductibleOf(donation));
    if (!TScheduleForm::Take(item, property, value))
        return false;
    if (followsGift)
        donation.SetKCJE(DeductibleOf(donation));
    return true;
}

TScheduleForm::TOutcome TDonationForm::Save(IBusinessObject *record)
{
    // A schedule that fails the check isn't saved. Both calls report through the same error info.
    if (m_manager->Verify(m_schedule.Get()) != 0 || m_manager->Save(m_schedule.Get(), m_month.Kind) != 0) {
        ShowErrorInfo(m_manager->GetErrorInfo());
        return {.Message = m_manager->GetErrorInfo()->GetMessage()};
    }
    // Comes after the save, so that the page doesn't show values that weren't stored.
    record->AssignFrom(m_schedule.Get());
    return {.Done = true};
}

class TDonations final : public TSchedule {
public:
    explicit TDonations(const TDonationMonth &month) : m_month(month) { }

    TTexts Texts() const override
    {
        return {.Title = QStringLiteral("准予扣除的捐赠附表"),
                .Partly = QStringLiteral("待完善"),
                .NothingToExport = {},
                .ExportTitle = {},
                .ExportName = {},
                .TemplateName = {}};
    }
    QString Month() const override { return m_month.Month; }
    bool IsOpen() const override { return m_month.IsOpen; }
    bool Load() override;
    std::vector<QString> Kinds() const override { return {QStringLiteral("准予扣除的捐赠额")}; }
    IItems *Records(int) const override { return m_schedules.Get(); }
    TScheduleRow Describe(const IBusinessObject &record) const override
    {
        const IDonationSchedule &schedule = *As<const IDonationSchedule>(&record);
        return {schedule.GetNsr(), schedule.NSRID(), {}, schedule.GetRequired(), schedule.GetTXZT()};
    }
    std::unique_ptr<TScheduleForm> NewForm(int) override { return std::make_unique<TDonationForm>(m_month); }

    IErrorInfo *Error() const override { return m_manager->GetErrorInfo(); }
    // The page offers none of these, since it has no names for their files.
    int Import(const QString &, Ref<IItems> &, IProgressView *) override { return -1; }
    ResultCode Save(IItems *, IProgressView *) override { return -1; }
    int WriteTemplate(const QString &, IProgressView *) override { return -1; }
    int Export(IExportInfo *, IProgressView *) override { return -1; }

private:
    const TDonationMonth m_month;
    IKRV_ScheduleManager *const m_manager = GetScheduleManager();
    Ref<IDonationSchedules> m_schedules;
};

bool TDonations::Load()
{
    Ref<IDonationSchedules> invalid;
    if (m_manager->LoadMonth(m_schedules, invalid, nullptr, m_month.Month, m_month.Kind, true) != 0) {
        ShowErrorInfo(m_manager->GetErrorInfo());
        return false;
    }
    // The invalid schedules of a closed month are left in place.
    if (!m_month.IsOpen || invalid->GetCount() == 0)
        return true;
    // A failed clean-up is reported but doesn't fail the load, as the valid schedules have been
    // read already.
    if (m_manager->DeleteInvalid(invalid.Get()) != 0)
        ShowErrorInfo(m_manager->GetErrorInfo());
    else
        GlobalUIService()->ShowInfo(QStringLiteral("准予扣除的捐赠附表本月存在无效数据，已经自动清除。"));
    return true;
}

} // namespace

int ShowDonationSchedule(const QString &parameters)
{
    const auto value = [&](const char *name) { return GetBaseFuncs()->GetValue(parameters, QLatin1String(name)); };
    // Text that isn't a number gives 0 for MKLX, and for Handle below. The month is closed by a
    // CanModify of exactly "0"; any other value leaves it open.
    const TDonationMonth month{value("SDYF"), static_cast<TDonationKind>(value("MKLX").toInt()),
                               value("CanModify") != QLatin1String("0")};
    return OpenView<TSchedulePage>("ShowDonationSchedule", std::make_unique<TDonations>(month),
                                   value("Handle").toInt());
}
