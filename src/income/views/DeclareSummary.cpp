/*
 * Turns the month's record into the lines shown before declaring: a tree for the report, with
 * income items or groups of them below it, and then a flat list of attached schedules.
 * SummarizeDeclaration is the way in; it hands over to the declaration's own Summarize where there
 * is one and otherwise builds a Summary for that one call. Figures and verdicts come from the
 * manager behind a report, and TReportItem::Add carries them upwards, so that one refused income
 * item also holds back the report at the top.
 */
#include "DeclareSummary.h"

#include "Declaration.h"
#include "Schedules.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ScheduleManager.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Dictionaries.h"
#include "income/Employment.h"
#include "income/schedules/ScheduleManager.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IIncomeQueryCondition.h"
#include "interfaces/income/IIncomeRows.h"
#include "interfaces/taxpayer/INsrItems.h"

namespace {

const QString End = QStringLiteral("\r\n");

class Summary {
public:
    // Keeps a reference, so the record has to outlive the summary. Whether reasons are wanted is
    // read once here and then holds for all lines.
    explicit Summary(const IKRV_DeclareInfo &record)
        : m_record(record), m_check(record.GetDeclareActions().testFlag(daDeclare))
    { }

    Ref<TReportItem> Report();
    std::vector<Ref<TReportItem>> Schedules() const;

private:
    Ref<TReportItem> IncomeItem(IKRV_ReportItem &report);
    Ref<TReportItem> Category(IKRV_CategoryItem &category);
    Ref<TReportItem> Schedule(IKRV_ReportItem &report) const;
    QString UnfitPersons(IIncomeItemManager &manager) const;
    QString PersonsWhoLeft(IIncomeItemManager &manager) const;

    const IKRV_DeclareInfo &m_record;
    const bool m_check;
};

Ref<TReportItem> Summary::Report()
{
    // The number of persons comes from the record, because Add doesn't sum RS.
    auto report = NewReportItem(ThisDeclaration().Income, QStringLiteral("300-") + ThisDeclaration().FuncCode);
    report->RS = m_record.SBRS();
    for (IKRV_CategoryItem *category : EnabledItems(Categories()->GetReportCategories())) {
        // A category with a single report gets no level of its own; its item goes directly below
        // the report. The count includes reports that are not enabled.
        const bool single = category->GetReportItems()->GetCount() < 2;
        const Ref<TReportItem> item =
            single ? IncomeItem(*category->GetReportItems()->GetItem(0)) : Category(*category);
        // A group keeps RS at 0, so it is judged by its children. A single item has no children
        // and needs persons to be listed.
        if (item->RS > 0 || !item->Children.empty())
            report->Add(item);
    }
    return report;
}

Ref<TReportItem> Summary::Category(IKRV_CategoryItem &category)
{
    auto group = NewReportItem(category.GetName(), {});
    for (IKRV_ReportItem *report : EnabledItems(category.GetReportItems())) {
        if (const Ref<TReportItem> item = IncomeItem(*report); item->RS > 0)
            group->Add(item);
    }
    return group;
}

Ref<TReportItem> Summary::IncomeItem(IKRV_ReportItem &report)
{
    auto item = NewReportItem(report.GetName(), report.GetNbFuncCode());
    auto *const manager = As<IIncomeItemManager>(report.GetTaxItemManager());
    // Without an income item manager RS stays 0, and both callers leave such a line out.
    if (!manager)
        return item;
    item->RS = manager->GetCurrentRS();
    item->SRE = manager->GetCurrentSRE();
    item->YNSE = manager->GetCurrentYNSE();
    item->YKJSE = manager->GetCurrentYKJSE();
    item->YBTSE = manager->GetCurrentYBTSE();
    item->CanDeclare = manager->CanDeclare();
    // Figures and CanDeclare are already set here, so they are right even when no reasons are
    // collected.
    if (!m_check)
        return item;
    if (!item->CanDeclare)
        item->Problems = manager->GetErrorInfo()->GetMessage() + End;
    if (item->RS == 0)
        return item;
    // Unfit persons block the item even if its manager would let it pass. A failed query blocks it
    // as well, since its error message comes back as the text.
    if (const QString unfit = UnfitPersons(*manager); !unfit.isEmpty()) {
        item->CanDeclare = false;
        item->Problems += unfit;
    }
    // Only a note: CanDeclare is left alone, so a line can have Problems and still be declared.
    item->Problems += PersonsWhoLeft(*manager);
    return item;
}

// Persons who may not have such an income any more, since the register changed after it was entered.
QString Summary::UnfitPersons(IIncomeItemManager &manager) const
{
    Ref<INsrItems> persons;
    if (manager.LoadNsrByOption(persons, true, nullptr, prNoLongerFit, nullptr, m_record.SDYF()) != 0)
        return manager.GetErrorInfo()->GetMessage() + End;
    if (persons->GetCount() == 0)
        return {};
    QString problems = QStringLiteral("所得项目【%1】存在以下状态异常人员记录：").arg(manager.GetItemName()) + End;
    for (int index = 0; index < persons->GetCount(); ++index) {
        const INsrItem &person = *persons->GetNsrItem(index);
        problems += DescribePerson(&person)
            + QStringLiteral("：任职受雇从业类型为：%1。")
                  .arg(GetRZSGCYLXCodeDict()->GetNameByCode(QString::number(person.RZSGLX())))
            + End;
    }
    return problems;
}

// Who is paid although he had left before: that may be right, but whoever declares has to know.
QString Summary::PersonsWhoLeft(IIncomeItemManager &manager) const
{
    Ref<INsrItems> persons;
    if (manager.LoadNsrByOption(persons, true, nullptr, prWithIncome, nullptr, m_record.SDYF()) != 0)
        return manager.GetErrorInfo()->GetMessage() + End;
    QString notes;
    const Employment employment({m_record.KJYWRID(), m_record.SDYF()});
    for (int index = 0; index < persons->GetCount(); ++index) {
        const INsrItem &person = *persons->GetNsrItem(index);
        if (const std::optional<Employment::End> end = employment.EndOf(person))
            notes += QStringLiteral("【%1：%2】%3，但存在【%4】收入，请核对。")
                         .arg(person.XM(), person.ZZHM(), end->Describe(), manager.GetItemName())
                + End;
    }
    return notes;
}

std::vector<Ref<TReportItem>> Summary::Schedules() const
{
    std::vector<Ref<TReportItem>> schedules;
    for (IKRV_CategoryItem *category : EnabledItems(Categories()->GetAnnexCategories())) {
        for (IKRV_ReportItem *report : EnabledItems(category->GetReportItems())) {
            // A schedule without persons is listed only if it is refused: RS 0 with CanDeclare
            // true is left out, RS 0 with CanDeclare false is kept.
            if (const Ref<TReportItem> item = Schedule(*report); item->RS > 0 || !item->CanDeclare)
                schedules.push_back(item);
        }
    }
    return schedules;
}

// If the manager is of none of the kinds tested below, CanDeclare keeps its default of true and no
// problems are reported.
Ref<TReportItem> Summary::Schedule(IKRV_ReportItem &report) const
{
    auto item = NewReportItem(report.GetName(), report.GetNbFuncCode());
    item->IsSchedule = true;
    item->RS = GetScheduleState(report).Persons;
    QString said; // by its manager
    QString problems;
    // The donation link is recognized by its function code. It isn't asked for a manager, and the
    // first branch takes it before the null pointer would be cast.
    const bool isLink = report.GetNbFuncCode() == DonationFunction;
    IBusinessObject *const manager = isLink ? nullptr : report.GetTaxItemManager();
    if (isLink) {
        item->CanDeclare = GetScheduleManager()->CanDeclare(GetDonations().Get());
        said = TakeReport(GetScheduleManager()->GetErrorInfo());
        problems = End + said + End;
    } else if (auto *const reductions = As<IKRV_JMXXManager>(manager)) {
        item->CanDeclare = reductions->GetCanDeclare();
        said = reductions->GetErrorInfo()->GetMessage();
        if (!item->CanDeclare)
            reductions->GetUnfilledInfo(problems);
    } else if (auto *const donations = As<IKRV_JZXXManager>(manager)) {
        item->CanDeclare = donations->GetCanDeclare();
        problems = QStringLiteral("准予扣除的捐赠附表待完善。") + End;
        if (!item->CanDeclare)
            problems += donations->GetErrorInfo()->GetMessage() + End;
    } else if (auto *const transfers = As<IGQZRFB_Manager>(manager)) {
        item->CanDeclare = transfers->GetCanDeclare();
        said = transfers->GetErrorInfo()->GetMessage();
        problems = End + QStringLiteral("个人股东股权转让信息表数据校验失败，详细错误信息如下：") + End + said + End;
    }
    // The branches may have prepared a text before the verdict was known; for a schedule that
    // passes it is dropped here.
    if (!m_check || item->CanDeclare)
        return item;
    const QString heading = ThisDeclaration().ScheduleFindings;
    // With a heading of the declaration's own, the schedule's name fills its placeholder and the
    // manager's words follow. Otherwise the text from the branch above is used, closed by a row of
    // asterisks.
    item->Problems =
        heading.isEmpty() ? ScheduleProblems(problems) : heading.arg(item->Name) + End + said.trimmed() + End;
    return item;
}

} // namespace

Ref<TReportItem> NewReportItem(const QString &name, const QString &functionCode)
{
    auto item = MakeRef<TReportItem>();
    item->Name = name;
    item->FuncCode = functionCode;
    return item;
}

// The item has to be complete by now: its amounts are added once, and what it gets later doesn't
// reach this line. That is why Category fills its group before Report adds it.
void TReportItem::Add(const Ref<TReportItem> &item)
{
    SRE += item->SRE;
    // Stays empty until an item brings a value: none, 500 and 200 give 700, while items that all
    // lack it leave it empty instead of 0.
    if (item->LJSRE)
        LJSRE = LJSRE.value_or(Money()) + *item->LJSRE;
    YNSE += item->YNSE;
    YKJSE += item->YKJSE;
    YBTSE += item->YBTSE;
    // One refused item is enough, and no later one can lift that.
    CanDeclare = CanDeclare && item->CanDeclare;
    IsOutdated = IsOutdated || item->IsOutdated;
    Problems += item->Problems;
    Children.push_back(item);
}

QString ScheduleProblems(const QString &text)
{
    return text + QString(66, QLatin1Char('*')) + End;
}

std::vector<Ref<TReportItem>> SummarizeDeclaration(const IKRV_DeclareInfo &record)
{
    if (ThisDeclaration().Summarize)
        return ThisDeclaration().Summarize(record);
    Summary summary(record);
    std::vector<Ref<TReportItem>> items = summary.Schedules();
    // Inserted at the front, so that index 0 is the report whatever schedules there are.
    items.insert(items.begin(), summary.Report());
    return items;
}
