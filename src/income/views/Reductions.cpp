/*
 * Connects the reduction schedule to the general schedule page: TReductions supplies the month,
 * the records, import, export and saving, and TReductionForm the editor of one summary. Both use
 * the manager from ReductionManager(), and their wording and the rule about whole rows come from
 * the texts of the current declaration. The form edits a summary of its own; its Save has the
 * manager check and store it and only then copies it into the page's record. Kind 0 is reductions
 * of tax and kind 1 exempt income throughout.
 */
#include "Reductions.h"

#include "CodeEditLink.h"
#include "Declaration.h"
#include "Pages.h"
#include "Schedules.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/Dictionaries.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

const TReductionTexts &Texts_()
{
    return *ThisDeclaration().ReductionTexts;
}

QString Named(const QString &text, bool exempt)
{
    return QString(text).replace(QLatin1String("%1"), GetJMFSCaption(exempt));
}

// The days of its month, which decide what can be chosen.
std::pair<QString, QString> DaysOf(const IKRV_JMItem &item)
{
    // The first and last day as ISO text, for June the dates that end in 06-01 and 06-30. The
    // dictionary gets both, so the choice depends on the month of the item and not on today.
    return {GetBaseFuncs()->PeriodFirstDay(item.SDYF()).toString(Qt::ISODate),
            GetBaseFuncs()->PeriodLastDay(item.SDYF()).toString(Qt::ISODate)};
}

// Edits the reduction items of one summary. Load has to come first: m_summary is empty until then,
// and Person, Required, Items, NewItem and Save all use it.
class TReductionForm final : public TScheduleForm {
public:
    explicit TReductionForm(bool exempt) : m_exempt(exempt) { }

    TTexts Texts() const override
    {
        return {Named(Texts_().EditTitle, m_exempt), Named(Texts_().ViewTitle, m_exempt),
                QStringLiteral("总%1：").arg(GetJMFSCaption(m_exempt)), Texts_().Question, Texts_().Leave};
    }
    QString Layout() const override
    {
        return Texts_().Layouts + (m_exempt ? QStringLiteral("MSSREdit") : QStringLiteral("JMSXEdit"));
    }
    QString WidestColumn() const override { return QStringLiteral("JMSX"); }
    bool IsOpen() const override { return IsMonthOpen(); }

    void Load(IBusinessObject *record) override
    {
        m_summary = m_manager->NewJMSummary();
        m_summary->AssignFrom(record);
    }
    const INsrItem *Person() const override { return m_summary->GetNsr(); }
    QString IncomeItem() const override { return ItemName(m_summary->SDXM()); }
    Money Required() const override { return m_summary->JMJE(); }
    IItems &Items() override { return *m_summary->GetJMItems(); }
    Ref<IBusinessObject> NewItem() override;

    QString Text(const IBusinessObject &item, const QString &property) const override;
    std::unique_ptr<TVSTEditLink> NewEditor(const IBusinessObject &item, const QString &property) const override;
    bool Take(IBusinessObject &item, const QString &property, const QString &value) const override;
    QString MissingIn(const IBusinessObject &item) const override;
    QString DeleteQuestion(int row) const override
    {
        if (Texts_().DeleteQuestion.isEmpty())
            return {};
        return Texts_().DeleteQuestion.arg(row).arg(m_exempt ? QStringLiteral("免税事项") : QStringLiteral("减免事项"));
    }
    // One setting decides both: with it rows must be whole but there may be none; without it the
    // editor keeps at least one row when it saves, even if nobody began it.
    bool CanBeEmpty() const override { return Texts_().WantsWholeRows; }
    TOutcome Save(IBusinessObject *record) override;

private:
    void ShowFinding(const QString &title) const
    {
        ShowErrorInfoResult(title.isEmpty() ? Texts().Title : title, m_manager->GetErrorInfo(), QStringLiteral("关闭"));
    }

    const bool m_exempt;
    IKRV_JMXXManager *const m_manager = ReductionManager();
    Ref<IKRV_JMSummary> m_summary;
};

Ref<IBusinessObject> TReductionForm::NewItem()
{
    // A new item takes the person, month, income item and kind of its summary. The lists of the
    // editor and the lookup of names read SDYF, SDXM and JMFS from the item, so they have to be
    // set here.
    const Ref<IKRV_JMItem> item = m_manager->NewJMItem();
    item->SetKJYWRID(m_summary->KJYWRID());
    item->SetNsr(m_summary->GetNsr());
    item->SetNSRID(m_summary->NSRID());
    item->SetSDYF(m_summary->SDYF());
    item->SetSDXM(m_summary->SDXM());
    item->SetJMFS(m_summary->JMFS());
    // Of 500 with 300 in the other items the new one gets 200; with 600 in them it gets 0 and not
    // -100.
    item->SetJMJE(std::max(Money(), m_summary->JMJE() - m_summary->GetTotalJMSEByJMItems())); // what is still open
    return item;
}

QString TReductionForm::Text(const IBusinessObject &object, const QString &property) const
{
    const IKRV_JMItem &item = *As<const IKRV_JMItem>(&object);
    if (property == QLatin1String("JMSX"))
        return GetJMXXYHCodeDict()->GetItemNameByCode(item.JMSX());
    if (property == QLatin1String("JMXZ"))
        return GetJMXXYHCodeDict()->GetNatureNameByCode(item.JMFS(), item.SDXM(), item.JMSX(), item.JMXZ());
    return TScheduleForm::Text(object, property);
}

std::unique_ptr<TVSTEditLink> TReductionForm::NewEditor(const IBusinessObject &object, const QString &property) const
{
    const IKRV_JMItem &item = *As<const IKRV_JMItem>(&object);
    const Ref<IJMXXYHCodeDict> reliefs = GetJMXXYHCodeDict();
    const int kind = item.JMFS();
    const QString sdxm = item.SDXM();
    const auto [from, to] = DaysOf(item);
    const auto choice = [](const QString &names, const QString &codes, const QString &code) {
        // Names and codes are parallel lists. The line break before the codes makes an empty first
        // code to match －请选择－, so choosing that entry clears the value.
        return std::make_unique<TCodeEditLink>(QStringLiteral("－请选择－\n") + names, u'\n' + codes, code);
    };
    if (property == QLatin1String("JMSX")) {
        return choice(reliefs->GetPeriodItemNameList(kind, sdxm, from, to),
                      reliefs->GetPeriodItemCodeList(kind, sdxm, from, to), item.JMSX());
    }
    if (property != QLatin1String("JMXZ"))
        return TScheduleForm::NewEditor(object, property);
    // The natures depend on the chosen JMSX, so without one there is nothing to offer and the cell
    // gets no editor.
    if (item.JMSX().isEmpty())
        return nullptr;
    return choice(reliefs->GetPeriodNatureNames(kind, sdxm, item.JMSX(), from, to),
                  reliefs->GetPeriodNatureCodes(kind, sdxm, item.JMSX(), from, to), item.JMXZ());
}

bool TReductionForm::Take(IBusinessObject &item, const QString &property, const QString &value) const
{
    if (!TScheduleForm::Take(item, property, value))
        return false;
    if (property == QLatin1String("JMSX")) { // each has natures of its own, and many have just one
        // The old nature belonged to the previous JMSX and must go. A single possible nature is
        // set at once; with none or several it is emptied for the user to choose. The base class
        // has already stored the new JMSX, which the lookup reads.
        auto &row = *As<IKRV_JMItem>(&item);
        const auto [from, to] = DaysOf(row);
        const QStringList natures = GetJMXXYHCodeDict()
                                        ->GetPeriodNatureCodes(row.JMFS(), row.SDXM(), row.JMSX(), from, to)
                                        .split(QStringLiteral("\r\n"), Qt::SkipEmptyParts);
        row.SetJMXZ(natures.size() == 1 ? natures.front() : QString());
    }
    return true;
}

QString TReductionForm::MissingIn(const IBusinessObject &object) const
{
    const IKRV_JMItem &item = *As<const IKRV_JMItem>(&object);
    // Without this setting a row may stay unfinished here, and VerifyJMSummary in Save has the
    // say.
    if (!Texts_().WantsWholeRows)
        return {};
    if (item.JMSX().isEmpty() || item.JMXZ().isEmpty() || item.JMJE().IsZero())
        return QStringLiteral("请先填写完整信息。");
    // A code for which the dictionary has no name shows as empty text, so it counts as wrong
    // although it is filled in. The nature below is judged in the same way.
    if (Text(object, QStringLiteral("JMSX")).isEmpty())
        return QStringLiteral("填写的减免事项不正确。");
    return Text(object, QStringLiteral("JMXZ")).isEmpty() ? QStringLiteral("填写的减免性质不正确。") : QString();
}

TScheduleForm::TOutcome TReductionForm::Save(IBusinessObject *record)
{
    // The message of a finding goes back to the dialog, which uses it to look for the cell to
    // open; a failed save returns no message.
    if (m_manager->VerifyJMSummary(m_summary.Get()) != 0) {
        const QString finding = m_manager->GetErrorInfo()->GetMessage();
        ShowFinding(Texts_().CheckFailure);
        return {.Message = finding};
    }
    if (m_manager->SaveObject(m_summary.Get(), {}) != 0) {
        ShowFinding(Texts_().SaveFailure);
        return {};
    }
    record->AssignFrom(m_summary.Get());
    return {.Done = true};
}

} // namespace

TReductions::TReductions() : m_manager(ReductionManager()) { }

TSchedule::TTexts TReductions::Texts() const
{
    return Texts_().Page;
}

QString TReductions::Month() const
{
    return Declarations()->GetSDYF();
}

bool TReductions::IsOpen() const
{
    Declarations()->ClearDeclareInfo();
    return IsMonthOpen();
}

bool TReductions::Load()
{
    if (m_manager->Init(Month(), QStringLiteral("FORCEUPDATE")) != 0)
        ShowErrorInfo(m_manager->GetErrorInfo());
    return CleanReductions() != TCleaning::Failed;
}

std::vector<QString> TReductions::Kinds() const
{
    // The index in this list is the kind that Records and NewForm get, so reductions of tax must
    // stay first. Without MSEnabled() there is only this one entry.
    std::vector<QString> kinds{GetJMFSCaption(false)};
    if (GlobalSysConfig()->MSEnabled())
        kinds.push_back(GetJMFSCaption(true));
    return kinds;
}

IItems *TReductions::Records(int kind) const
{
    return kind == 0 ? m_manager->GetJMSESummarys() : m_manager->GetMSSDSummarys();
}

TScheduleRow TReductions::Describe(const IBusinessObject &record) const
{
    const IKRV_JMSummary &summary = *As<const IKRV_JMSummary>(&record);
    return {summary.GetNsr(), summary.NSRID(), ItemName(summary.SDXM()), summary.JMJE(), summary.GetTXZT()};
}

std::unique_ptr<TScheduleForm> TReductions::NewForm(int kind)
{
    return std::make_unique<TReductionForm>(kind == 1);
}

IErrorInfo *TReductions::Error() const
{
    return m_manager->GetErrorInfo();
}

int TReductions::Import(const QString &fileName, Ref<IItems> &records, IProgressView *progress)
{
    // The import takes a Ref of the summary list's own type, so it fills a separate one. The
    // caller gets that list also when the result reports a failure.
    Ref<IKRV_JMSummarys> summarys = m_manager->NewJMSummarys();
    const int result = m_manager->ImportJMFromFile(fileName, summarys, progress);
    records = summarys;
    return result;
}

ResultCode TReductions::Save(IItems *records, IProgressView *progress)
{
    return m_manager->SaveObjects(As<IKRV_JMSummarys>(records), QStringLiteral("SAVETYPE=UPDATE;"), progress);
}

int TReductions::WriteTemplate(const QString &fileName, IProgressView *progress)
{
    return m_manager->ExportTemplate({}, fileName, progress);
}

int TReductions::Export(IExportInfo *info, IProgressView *progress)
{
    // Both kinds go into the export, whichever one is shown.
    return m_manager->ExportObjects(m_manager->GetJMSESummarys(), m_manager->GetMSSDSummarys(), info, progress);
}

int ShowJMXXList(ViewId sender)
{
    return OpenView<TSchedulePage>("ShowJMXXList", std::make_unique<TReductions>(), sender);
}
