/*
 * Serves two kinds of report that travel whole, the head together with its rows. An incentive
 * report has no save of its own and goes through Declare, while a dispatch report is saved first
 * and declared from a list. Both import workbooks through ReadAll, which hands back rows only if
 * none is faulty; the incentive import then extends the caller's list, whereas the dispatch import
 * replaces the rows and stores the report at once. Messages and fault reports end up in m_error.
 */
#include "Dispatch.h"
#include "FilingManager.h"
#include "Incentive.h"
#include "RowChecks.h"
#include "frame/Module.h"
#include "income/ResultFile.h"

#include <QSet>

namespace {

// The rows of a workbook, or none when one of them is faulty: then the error info has a report.
using LineCheck = std::function<void(TFilingRow &row, int line)>;
std::vector<Ref<TFilingRow>> ReadAll(const TFiling &report, const QString &fileName, const LineCheck &check,
                                     IErrorInfo *error, IProgressView *view)
{
    FilingSheet sheet(fileName, report.kind, report.record.table);
    // Line() is asked while the sheet is being read, so check gets the line of the row in hand.
    // The dispatch import keeps it to name an earlier row in a message.
    std::vector<Ref<TFilingRow>> rows = sheet.ReadRows(
        report, [&](TFilingRow &row) { check(row, sheet.Line()); }, view, true);
    // A workbook without rows throws instead of returning an empty list, because the callers take
    // an empty list to mean that a fault report has already been given.
    if (sheet.CountRead() == 0)
        throw Refusal(ecMessage, QStringLiteral("导入文件中没有数据。"));
    if (sheet.Faults().empty())
        return rows;
    QStringList lines = sheet.FaultLines();
    // The size is taken before the heading is put in front, so it counts fault lines only: 10 rows
    // read with 2 fault lines gives "10 read, 2 faulty, not imported" above those 2 lines.
    lines.prepend(QStringLiteral("共读取%1条，有误%2条，未导入。").arg(sheet.CountRead()).arg(lines.size()));
    GiveResultFile(lines.join(QStringLiteral("\r\n")), error);
    return {};
}

// SBZT starts at -1, which QueryReports takes as no wish for a state, since it filters by state
// only from 0 upwards. The two day fields are read there as ISO dates.
class TIncentiveCondition final : public TBusinessObject, public IKRV_YHBA_BJLDXJBQKQueryCondition {
    TELQUIN_VALUE(QString, BGSJ_Q)
    TELQUIN_VALUE(QString, BGSJ_Z)
    TELQUIN_VALUE(QString, QYMC)
    TELQUIN_VALUE(int, SBZT, -1)
};

class TIncentiveManager final : public TFilingManager<IKRV_YHBA_GQJLQKBGBManager> {
public:
    TIncentiveManager() : TFilingManager("TIncentiveManager", Incentives) { }

    Ref<IItems> NewSBInfos() override { return MakeRef<TItems>(); }
    Ref<IKRV_YHBA_GQJLQKBGBSBInfo> NewSBInfo() override
    {
        Ref<TIncentive> report = MakeRef<TIncentive>();
        // ImportExcel takes this row out again if it is still blank, so it doesn't end up above
        // the imported persons.
        report->List({})->Add(NewBJLDXJBQKItem().Get()); // to be filled
        return report;
    }
    Ref<IKRV_YHBA_BJLDXJBQKItem> NewBJLDXJBQKItem() override { return MakeRef<TGrantedPerson>(QString()); }
    Ref<IKRV_YHBA_BJLDXJBQKQueryCondition> NewQueryCondition() override { return MakeRef<TIncentiveCondition>(); }
    QString GetSBZTName(int state) override { return StateCaption(state); }
    int GetSBZTCode(const QString &name) override { return StateByCaption(name); }

    // Sending is the only way in: what the authority refuses to take isn't stored.
    ResultCode Declare(IKRV_YHBA_GQJLQKBGBSBInfo *given) override
    {
        return Do("Declare", [&] {
            auto &report = dynamic_cast<TIncentive &>(*given);
            Check(report);
            if (const QString unreported = UnreportedPersons(report); !unreported.isEmpty())
                throw Refusal(ecMessage, unreported);
            // The stored copy decides the state, not the report that was given, which may have
            // been loaded before the last feedback. A report that isn't in the store counts as
            // new.
            const Ref<TFiling> stored = FilingStore::Find(Incentives, report.WYSBH());
            const int state = stored ? stored->ZT() : fisNew;
            if (state == fisSent)
                throw Refusal(ecMessage, QStringLiteral("该报告正在处理，请先获取反馈。"));
            if (state == fisVoid)
                throw Refusal(ecMessage, QStringLiteral("该报告已作废。"));
            // ContentOf ignores the order of rows and spaces around a value, so merely rearranging
            // an accepted report is no correction. In the other states that get this far, the same
            // content may be sent again.
            if (state == fisAccepted && ContentOf(*stored) == ContentOf(report))
                throw Refusal(ecMessage, QStringLiteral("报告内容未修改，无需更正。"));
            return FilingReports(Incentives, m_error.Get(), nullptr).SendWhole(report);
        });
    }

    ResultCode VoidReports(IItems *reports, IProgressView *view) override
    {
        return Do("VoidReports",
                  [&] { return FilingReports(Incentives, m_error.Get(), view).Void(Members<TFiling>(reports)); });
    }
    ResultCode GetFeedback(IItems *reports, IProgressView *view) override { return Ask("GetFeedback", reports, view); }

    ResultCode QueryReports(IItems *reports, const IKRV_YHBA_BJLDXJBQKQueryCondition *condition,
                            IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在读取数据，请稍候..."));
        // Emptied before the work starts, so a query that fails leaves an empty list and not the
        // hits of the one before.
        reports->Clear();
        return Do("QueryReports", [&] {
            // Text that isn't an ISO date, an empty one included, gives an invalid QDate, and that
            // is what the store then gets as the bound.
            const auto day = [](const QString &text) { return QDate::fromString(text, Qt::ISODate); };
            std::vector<Ref<TFiling>> found = FilingStore::Load(
                Incentives,
                {.key = {}, .month = {}, .table = {}, .from = day(condition->BGSJ_Q()), .to = day(condition->BGSJ_Z())},
                FilingStore::Whole);
            // Removes a report when a state was asked for and differs, or when the name occurs in
            // neither SSQYMC nor BDQYMC. An empty name is contained in every text, so it filters
            // nothing.
            std::erase_if(found, [&](const Ref<TFiling> &filing) {
                const auto &report = dynamic_cast<const TIncentive &>(*filing);
                const QString name = condition->QYMC();
                return (condition->SBZT() >= 0 && condition->SBZT() != report.ZT())
                    || (!report.SSQYMC().contains(name, Qt::CaseInsensitive)
                        && !report.BDQYMC().contains(name, Qt::CaseInsensitive));
            });
            // This only turns the list around and doesn't sort it, so it depends on the order in
            // which Load returns the reports.
            std::ranges::reverse(found); // newest first
            Fill(reports, found);
            return 0;
        });
    }

    ResultCode DeleteReports(IItems *reports, IProgressView *view) override
    {
        return Delete("DeleteReports", reports, view);
    }

    ResultCode ImportExcel(const QString &fileName, IKRV_YHBA_GQJLQKBGBSBInfo *given, IProgressView *view) override
    {
        return Do("ImportExcel", [&] {
            const auto &report = dynamic_cast<const TFiling &>(*given);
            const std::vector<Ref<TFilingRow>> rows = ReadAll(
                report, fileName,
                [](TFilingRow &row, int) {
                    if (QString message; dynamic_cast<const TGrantedPerson &>(row).Verify(message) != 0)
                        throw Refusal(ecMessage, message);
                },
                m_error.Get(), view);
            // ReadAll has already put the fault report into the error info; returning the code
            // leaves that report in place, where a Refusal would bring a second message.
            if (rows.empty())
                return -1;
            // Holds the content of the rows already in the report and, further down, of each row
            // taken over. A row that occurs twice in the workbook is therefore added once.
            QSet<QString> known;
            for (const TFilingRow *row : report.Rows())
                known.insert(ContentOf(*row));
            IItems &list = *report.List();
            // Runs from the end, so that deleting a row doesn't shift those still to be looked at.
            // It comes after ReadAll, so a faulty workbook leaves the blank rows where they were.
            for (int index = list.GetCount() - 1; index >= 0; --index) {
                if (list.At<IFilingRow>(index)->IsBlankRow())
                    list.Delete(index);
            }
            size_t added = 0;
            for (const Ref<TFilingRow> &row : rows) {
                const QString content = ContentOf(*row);
                if (known.contains(content))
                    continue;
                known.insert(content);
                // Only the caller's list grows here; the report isn't stored by an import.
                list.Add(row.Get());
                ++added;
            }
            // Every row that wasn't added counts as already there, also one repeated within the
            // workbook: 5 rows read and 3 added gives 3 and 2.
            m_error->SetError(ecMessage,
                              QStringLiteral("成功导入%1条，已存在%2条。").arg(added).arg(rows.size() - added));
            return 0;
        });
    }

    ResultCode ExportExcel(const IKRV_YHBA_GQJLQKBGBSBInfo *report, const QString &fileName) override
    {
        return Export("ExportExcel", report, fileName, nullptr);
    }
};

// Flag 1 asks for the one report named by WYSBH, and any other value asks for the reports of Year;
// QueryReports ignores the field that doesn't apply.
class TDispatchCondition final : public TBusinessObject, public IKRV_YHBA_PYCJQueryCondition {
    TELQUIN_VALUE(QString, Year)
    TELQUIN_VALUE(QString, WYSBH)
    TELQUIN_VALUE(int, Flag)
};

class TDispatchManager final : public TFilingManager<IKRV_YHBA_PYCJBGBManager> {
public:
    TDispatchManager() : TFilingManager("TDispatchManager", Dispatches) { }

    Ref<IItems> NewSBInfos() override { return MakeRef<TItems>(); }
    Ref<IKRV_YHBA_PYCJBGBSBInfo> NewSBInfo(const QString &year) override { return MakeRef<TDispatch>(year); }
    Ref<IKRV_YHBA_PYCJDetailItem> NewDetailItem(const IKRV_YHBA_PYCJBGBSBInfo *report) override
    {
        Ref<TDispatchedPerson> person = MakeRef<TDispatchedPerson>(QString());
        // The report may be null; the row then stays without a filing.
        if (report)
            person->SetFiling(report);
        return person;
    }
    Ref<IKRV_YHBA_PYCJQueryCondition> NewQueryCondition() override { return MakeRef<TDispatchCondition>(); }
    QString GetSBZTName(int state) override { return StateCaption(state); }
    ResultCode Declare(IItems *reports, IProgressView *view) override { return Send("Declare", reports, view); }
    ResultCode GetFeedback(IItems *reports, IProgressView *view) override { return Ask("GetFeedback", reports, view); }

    ResultCode QueryReports(IItems *reports, const IKRV_YHBA_PYCJQueryCondition *condition,
                            IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在读取数据，请稍候..."));
        reports->Clear();
        return Do("QueryReports", [&] {
            const bool isOne = condition->Flag() == 1;
            // Without this, a request for one report that lacks its key would reach the store with
            // key, month and table all empty, and so with no criterion.
            if (isOne && condition->WYSBH().isEmpty())
                return 0;
            // The year goes in as the table. For a single report it is left empty, so the key
            // alone decides and a Year that was also filled in can't hide the report.
            Fill(reports,
                 FilingStore::Load(Dispatches,
                                   {.key = isOne ? condition->WYSBH() : QString(),
                                    .month = {},
                                    .table = isOne ? QString() : condition->Year()},
                                   FilingStore::Whole));
            return 0;
        });
    }

    ResultCode SaveReport(IKRV_YHBA_PYCJBGBSBInfo *report, IProgressView *view) override
    {
        return SaveWhole("SaveReport", report, view);
    }
    ResultCode DeleteReports(IItems *reports, IProgressView *view) override
    {
        return Delete("DeleteReports", reports, view);
    }

    // From the list that is given and from the store; what was typed into the other rows stays in the list.
    ResultCode DeleteDetails(IKRV_YHBA_PYCJBGBSBInfo *given, IItems *persons, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在删除数据，请稍候..."));
        return Do("DeleteDetails", [&] {
            auto &report = dynamic_cast<TDispatch &>(*given);
            const std::vector<TFilingRow *> gone = Members<TFilingRow>(persons);
            std::vector<TFilingRow *> stored;
            // A number above 0 marks a row that has been stored. The others exist only in the
            // caller's list, so the store isn't asked to remove them.
            std::ranges::copy_if(gone, std::back_inserter(stored),
                                 [](const TFilingRow *row) { return row->number > 0; });
            const Ref<TFiling> former = FilingStore::Find(Dispatches, report.WYSBH());
            if (former && !stored.empty()) {
                // A report that was accepted, or has GZBZ set, must keep a stored row. With 3
                // stored rows, removing 2 passes and removing 3 is refused, even if the list also
                // holds new persons, since unsaved rows don't count here.
                if ((former->ZT() == fisAccepted || former->GZBZ()) && stored.size() >= former->Rows().size())
                    throw Refusal(ecMessage, QStringLiteral("已申报成功过的报告至少保留一名已保存的人员。"));
                FilingStore::RemoveRows(Dispatches, stored);
                // The given report takes over its head as the store has it after the removal. Rows
                // aren't loaded, because the list keeps what was typed into the others.
                report.record = FilingStore::Find(Dispatches, report.WYSBH(), FilingStore::Heads)->record;
            }
            // Compares addresses, so only the very objects that were passed in leave the list, not
            // other rows with equal content. This follows the work on the store, so a refusal
            // above leaves the list as it was.
            const QSet<const TFilingRow *> removed(gone.begin(), gone.end());
            IItems &list = *report.List({});
            for (int index = list.GetCount() - 1; index >= 0; --index) {
                if (removed.contains(list.At<TFilingRow>(index)))
                    list.Delete(index);
            }
            m_error->SetError(ecMessage, QStringLiteral("删除成功。"));
            return 0;
        });
    }

    ResultCode ImportExcel(const QString &fileName, IKRV_YHBA_PYCJBGBSBInfo *given, IProgressView *view) override
    {
        return Do("ImportExcel", [&] {
            auto &report = dynamic_cast<TDispatch &>(*given);
            // The workbook is read into a second report with the same year and record. The given
            // one is touched only after that copy was checked and stored, so a refusal on the way
            // leaves it unchanged.
            const Ref<TDispatch> read = MakeRef<TDispatch>(report.PCSSND());
            read->record = report.record;
            using Stays = std::vector<std::pair<Ref<TDispatchedPerson>, int>>; // and their lines
            QHash<QString, Stays> stays; // by person and country
            const std::vector<Ref<TFilingRow>> rows = ReadAll(
                report, fileName,
                [&](TFilingRow &row, int line) {
                    const auto &person = dynamic_cast<const TDispatchedPerson &>(row);
                    QString message;
                    if (person.Verify(&report, message) != 0)
                        throw Refusal(ecMessage, message);
                    Stays &others = stays[person.PersonID() + u'/' + person.PWJGHDQ()];
                    for (const auto &[other, place] : others) {
                        if (person.IsAtTheSamePlace(*other))
                            throw Refusal(ecMessage, QStringLiteral("与第%1行的派遣期限重叠。").arg(place));
                    }
                    // Added after the comparison, or the row would meet itself; a refused row
                    // never gets here, so later rows aren't measured against it.
                    others.emplace_back(As<TDispatchedPerson>(&row), line);
                },
                m_error.Get(), view);
            if (rows.empty())
                return -1;
            // The rows of the given report aren't carried over, so the stored report has the
            // workbook's persons in their place, unlike the incentive import, which adds to them.
            Fill(read->List({}), rows);
            Check(*read);
            FilingStore::SaveWhole(*read);
            report.AssignFrom(read.Get());
            m_error->SetError(ecMessage, QStringLiteral("成功导入%1条。").arg(rows.size()));
            return 0;
        });
    }

    ResultCode ExportExcel(const IKRV_YHBA_PYCJBGBSBInfo *report, const QString &fileName, IProgressView *view) override
    {
        return Export("ExportExcel", report, fileName, view);
    }
};

const ServiceRegistration<IKRV_YHBA_GQJLQKBGBManager, TIncentiveManager> incentives;
const ServiceRegistration<IKRV_YHBA_PYCJBGBManager, TDispatchManager> dispatches;

} // namespace
