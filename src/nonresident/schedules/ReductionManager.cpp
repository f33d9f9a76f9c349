/*
 * Manages the tax reductions of non-residents for one company and month, and the treaty details
 * that explain relief under a tax treaty. Loading builds one treaty item for each income row with
 * such relief and lays the stored details over it; details that match no income are kept in a
 * second list until they are deleted. Saving and deleting write to the database within a
 * transaction and afterwards bring the lists in memory into line. The checks for gaps and the
 * export work on the loaded lists, so a load has to come first.
 */
#include "income/schedules/ReductionManager.h"
#include "Treaties.h"
#include "TreatyReports.h"
#include "frame/Module.h"
#include "frame/RowReader.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NonResidents.h"
#include "income/Dictionaries.h"
#include "income/Statements.h"
#include "income/Steps.h"
#include "income/exports/ScheduleSheets.h"

namespace {

// Makes two income tables look like one. UNION ALL matches columns by position, so both halves
// share the same list, and the second supplies 0 for FY. The brackets let the text stand directly
// after FROM.
const QString IncomeRows = [] {
    const QString rows = QStringLiteral("SELECT KJYWRID,SDYF,NSRID,SDXM,SRE,JMSE,MSSD,XDJM,WYID,");
    return u'(' + rows + QStringLiteral("FY FROM KRV_FJM_LDSDB UNION ALL ") + rows
        + QStringLiteral("0 FROM KRV_FJM_FLDSDB)");
}();

// Each name in TREATY_TEXTS adds a comma and itself, so a text added there is also written by
// Store, which splits this string at the commas.
const QString TreatyColumns = QStringLiteral("KJYWRID,XDNRDM,SSXDMCJTK")
#define TEXT(Name) +QStringLiteral("," #Name)
    TREATY_TEXTS(TEXT)
#undef TEXT
    ;

// Reductions as in all declarations, and what treaties take off.
class TKRV_FJM_JMXXManager final : public TAuthorsReductionManager, public IKRV_FJM_JMXXManager {
public:
    // The base class does the work from this description. The categories are given as a function,
    // so their manager is fetched when needed and not while this object is being built.
    TKRV_FJM_JMXXManager()
        : TAuthorsReductionManager({
            .manager = "TKRV_FJM_JMXXManager",
            .incomeRows = IncomeRows,
            .table = QStringLiteral("KRV_FJM_JMMXB"),
            .reducedLayout = QStringLiteral("FLSD_QTFB_JMSXFB_JMSXEdit.dat"),
            .exemptLayout = QStringLiteral("FLSD_QTFB_JMSXFB_MSSREdit.dat"),
            .income = QStringLiteral("非居民所得"),
            .itemGroups = QStringLiteral("0102 0103 0104 0108 0109 0114 04 05 06 07 08 0904 0905 0999 10").split(u' '),
            .categories = [] { return static_cast<IKRV_CategoryManager *>(KRV_FJM_CategoryManager()); },
        })
    { }

    // ForgetOtherCompany comes first so that the list does not show another company's items. The
    // list object stays the same for the life of the manager, but each load empties and refills
    // it, so single items should not be held across a load.
    IKRV_FJM_SSXDItems *GetSSXDItems() override
    {
        ForgetOtherCompany();
        return m_treaties.Get();
    }
    IKRV_FJM_SSXDItems *GetZeroSSXDItems() override
    {
        ForgetOtherCompany();
        return m_unclaimed.Get();
    }
    Ref<IKRV_FJM_SSXDItem> NewSSXDItem() override { return MakeRef<TKRV_FJM_SSXDItem>(); }
    Ref<IKRV_FJM_SSXDItems> NewSSXDItems() override { return MakeRef<TKRV_FJM_SSXDItems>(); }
    Ref<IKRV_FJM_SSXDItem> ProposeSSXDItem(const IKRV_FJM_SSXDItem &item) override;

    ResultCode LoadSSXDObjects(IKRV_JMQueryCondition *condition, Ref<IKRV_FJM_SSXDItems> &items,
                               IProgressView *progress) override;
    ResultCode SaveSSXDObject(IKRV_FJM_SSXDItem *item, const QString &params) override;
    ResultCode SaveSSXDObjects(IKRV_FJM_SSXDItems *items, const QString &params, IProgressView *progress) override;
    ResultCode ClearZeroList() override;
    ResultCode ExportSSXDReports(IKRV_FJM_SSXDItems *items, const QString &fileName, IProgressView *progress) override
    {
        return Run("ExportSSXDReports", -1, [&] {
            m_error->Clear();
            WriteTreatyReports(Given(items), fileName, progress);
            return 0;
        });
    }

    void GetUnfilledInfo(QString &text) override;
    // Treaty details without an income count as invalid data too, which is why DeleteInvalidData
    // also calls ClearZeroList.
    bool ExistInvalidData() override
    {
        return TAuthorsReductionManager::ExistInvalidData() || GetZeroSSXDItems()->GetCount() > 0;
    }
    ResultCode DeleteInvalidData() override
    {
        const ResultCode result = TReductionManager::DeleteInvalidData();
        // The treaty details are touched only if the first deletion succeeded; otherwise its error
        // code goes back to the caller.
        return result == 0 ? ClearZeroList() : result;
    }

protected:
    void RequireOpenMonth() const override { RequireUndeclared(KRV_FJM_CategoryManager()); }
    void DoLoad(IProgressView *progress) override;
    void DoClear() override
    {
        TAuthorsReductionManager::DoClear();
        m_treaties->Clear();
        m_unclaimed->Clear();
    }
    // The state of the treaty details joins the states of the other schedules, so unfilled details
    // show in the state of the whole.
    QList<int> FillStates() const override { return TAuthorsReductionManager::FillStates() << m_treaties->GetTXZT(); }
    QStringList FindGaps() const override;
    QString CodeOfItem(const QString &name) const override;
    void CheckRows(const IKRV_JMSummary &summary, IColumnInfos &columns) const override;
    ExportLines TreatyLines() const override;

private:
    void Store(IKRV_FJM_SSXDItems &items, bool onlyRemove, IProgressView *progress);

    Ref<TKRV_FJM_SSXDItems> m_treaties = MakeRef<TKRV_FJM_SSXDItems>();
    Ref<TKRV_FJM_SSXDItems> m_unclaimed = MakeRef<TKRV_FJM_SSXDItems>();
};

// Works in two passes whose order matters: the income rows fill the lookup table, and only then
// can stored details find their income.
void TKRV_FJM_JMXXManager::DoLoad(IProgressView *progress)
{
    TAuthorsReductionManager::DoLoad(progress);
    const Ref<IDBQuery> rows =
        Select(QStringLiteral("SELECT KJYWRID,SDYF,NSRID,SDXM,SRE,XDJM AS JMSE,WYID AS FLDBID FROM %1 WHERE KJYWRID=? "
                              "AND SDYF=? AND XDJM<>0")
                   .arg(IncomeRows),
               {m_month.company, m_month.month}, ecMessage, QStringLiteral("查询减免信息失败。"));
    QHash<QString, TKRV_FJM_SSXDItem *> claimed;
    for (const RowReader reader(rows.Get(), TKRV_FJM_SSXDItem::Table()); !rows->Eof(); rows->Next()) {
        const auto item = MakeRef<TKRV_FJM_SSXDItem>();
        reader.Read(*item);
        // Income of an unknown person, or of one who is not declared alone, gets no item. Details
        // stored for it then find no match below and end up in m_unclaimed.
        INsrItem *const person = FindItemPerson(item->NSRID());
        if (!person || !IsDeclaredAlone(*person))
            continue;
        // Every item put into m_treaties here has a person. FindGaps, GetUnfilledInfo and
        // TreatyLines use it without a test.
        item->SetNsr(person);
        m_treaties->Add(item.Get());
        // The table holds plain pointers; m_treaties, filled just before, keeps the items alive.
        claimed.insert(item->Key(), item.Get());
    }

    const Ref<IDBQuery> stored =
        Select(QStringLiteral("SELECT * FROM KRV_FJM_SSXDSXB WHERE KJYWRID=? AND SDYF=? ORDER BY ROWID"),
               {m_month.company, m_month.month}, ecMessage, QStringLiteral("查询税收协定明细失败。"));
    for (const RowReader reader(stored.Get(), TKRV_FJM_SSXDItem::Table()); !stored->Eof(); stored->Next()) {
        const auto item = MakeRef<TKRV_FJM_SSXDItem>();
        reader.Read(*item);
        // May set a null person, so items in m_unclaimed cannot be assumed to have one.
        item->SetNsr(FindItemPerson(item->NSRID()));
        // If several stored rows have the same key, the one with the highest ROWID is assigned
        // last and wins. A row with no match had its income deleted or its relief set to zero, for
        // instance.
        if (TKRV_FJM_SSXDItem *const shown = claimed.value(item->Key()))
            shown->AssignFrom(item.Get());
        else
            m_unclaimed->Add(item.Get());
    }
}

// Offers the person's earlier details as a draft and saves nothing. The result is empty when there
// are none, so callers must test it.
Ref<IKRV_FJM_SSXDItem> TKRV_FJM_JMXXManager::ProposeSSXDItem(const IKRV_FJM_SSXDItem &item)
{
    Ref<TKRV_FJM_SSXDItem> proposal;
    (void)Run("ProposeSSXDItem", -1, [&] {
        const QString month = item.GetPropValueByName(QStringLiteral("SDYF"));
        // The same kind of income comes first, then the latest month, then the latest row. For
        // March, details of the same item from January are preferred to those of another item from
        // February.
        const Ref<IDBQuery> former = Select(
            QStringLiteral("SELECT * FROM KRV_FJM_SSXDSXB WHERE KJYWRID=? AND NSRID=? AND SDYF<=? ORDER BY SDXM=? "
                           "DESC,SDYF DESC,ROWID DESC LIMIT 1"),
            {m_month.company, item.NSRID(), month, item.SDXM()});
        if (former->Eof())
            return 0;
        proposal = MakeRef<TKRV_FJM_SSXDItem>();
        RowReader(former.Get(), TKRV_FJM_SSXDItem::Table()).Read(*proposal);
        // Has to be compared before the loop below overwrites SDXM with that of the new income.
        if (proposal->SDXM() != item.SDXM()) { // another income has another article
            for (const char *property : {"XDNR", "ZCBH", "SM"})
                proposal->SetPropValueByName(QString::fromLatin1(property), {});
        }
        // These properties tie the draft to the new income instead of the one it was copied from.
        for (const QString &key : {QStringLiteral("SDYF"), QStringLiteral("SDXM"), QStringLiteral("FLDBID")})
            proposal->SetPropValueByName(key, item.GetPropValueByName(key));
        proposal->SetNsr(item.GetNsr());
        return 0;
    });
    return proposal;
}

// Fills the caller's list, or a new one if it has none. Former contents are dropped. A TXZT of 0
// in the condition accepts items in any state.
ResultCode TKRV_FJM_JMXXManager::LoadSSXDObjects(IKRV_JMQueryCondition *condition, Ref<IKRV_FJM_SSXDItems> &items,
                                                 IProgressView *)
{
    return Run("LoadSSXDObjects", -1, [&] {
        LoadIfNeeded();
        if (!items)
            items = NewSSXDItems();
        items->Clear();
        for (int index = 0; index < m_treaties->GetCount(); ++index) {
            IKRV_FJM_SSXDItem *const item = m_treaties->GetItem(index);
            if ((Given(condition).TXZT() == 0 || condition->TXZT() == item->GetTXZT())
                && Shows(*condition, item->GetNsr()))
                items->Add(item);
        }
        return 0;
    });
}

// Removes each row by its five key columns and then inserts it again, so saving twice leaves one
// row. It opens no transaction itself: callers must, or a failure between the two steps would lose
// the old row.
void TKRV_FJM_JMXXManager::Store(IKRV_FJM_SSXDItems &items, bool onlyRemove, IProgressView *progress)
{
    constexpr int quietCount = 100;
    const int count = items.GetCount();
    // Progress is shown only for more than 100 items; 100 or fewer are saved without it.
    Steps steps(count > quietCount ? progress : nullptr, QStringLiteral("正在保存[%1/%2]"), count);
    RowWriter table(GlobalDKDJMechanism(), QStringLiteral("KRV_FJM_SSXDSXB"), TreatyColumns.split(u','),
                    TKRV_FJM_SSXDItem::Table(), {"KJYWRID", "SDYF", "SDXM", "NSRID", "FLDBID"}, RowWriter::InCents);
    for (int index = 0; index < count; ++index) {
        steps.MoveTo(index);
        // The cast is to a reference, so an item of another class raises an exception instead of
        // being skipped.
        const auto &item = dynamic_cast<const TKRV_FJM_SSXDItem &>(*items.GetItem(index));
        Require(table.Remove(item), table, ecMessage);
        if (!onlyRemove)
            Require(table.Insert(item), table, ecMessage);
    }
}

ResultCode TKRV_FJM_JMXXManager::SaveSSXDObject(IKRV_FJM_SSXDItem *item, const QString &params)
{
    const auto one = MakeRef<TKRV_FJM_SSXDItems>();
    if (item)
        one->Add(item);
    // A null item is passed on as a null list, not an empty one, so that it is handled as a
    // missing argument and not reported as a successful save of nothing.
    return SaveSSXDObjects(item ? one.Get() : nullptr, params, nullptr);
}

// The month is checked before the transaction begins, so nothing is written for a declared month.
// Memory changes only after the commit; if saving fails, the shown items stay as they were.
ResultCode TKRV_FJM_JMXXManager::SaveSSXDObjects(IKRV_FJM_SSXDItems *items, const QString &params,
                                                 IProgressView *progress)
{
    return Run("SaveSSXDObjects", -1, [&] {
        m_error->Clear();
        RequireOpenMonth();
        const bool onlyRemove = OnlyRemoves(params);
        Transaction transaction(GlobalDKDJMechanism());
        Store(Given(items), onlyRemove, progress);
        Commit(transaction);
        if (onlyRemove) {
            // After a deletion the income may still be there and need details again, so the lists
            // are built anew from the database.
            Load(m_month.month, true);
            return 0;
        }
        for (int index = 0; index < items->GetCount(); ++index) {
            auto *const item = items->At<TKRV_FJM_SSXDItem>(index);
            TKRV_FJM_SSXDItem *const shown = m_treaties->Find(*item);
            // The caller may have edited the very object in the list, which then needs no copying.
            // Other objects are copied into the shown one, so that pointers to it remain valid.
            if (shown && shown != item)
                shown->AssignFrom(item);
        }
        KeepLoaded();
        return 0;
    });
}

// Deletes reductions and treaty details that no longer belong to any income. Both deletions share
// one transaction, so neither takes effect alone.
ResultCode TKRV_FJM_JMXXManager::ClearZeroList()
{
    return Run("ClearZeroList", -1, [&] {
        // The lists of what to delete come from the load; without it they could be empty or out of
        // date.
        LoadIfNeeded();
        m_error->Clear();
        RequireOpenMonth();
        Transaction transaction(GlobalDKDJMechanism());
        // Leaving here skips the commit, so the treaty details are not deleted either.
        if (SaveObjects(GetUseLessSummarys(), QStringLiteral("SAVETYPE=DELETE;"), nullptr) != 0)
            return -1;
        Store(*m_unclaimed, true, nullptr);
        Commit(transaction);
        // Reloads only after the commit, since loading replaces the contents of m_unclaimed that
        // Store has just worked through.
        Load(m_month.month, true);
        return 0;
    });
}

QStringList TKRV_FJM_JMXXManager::FindGaps() const
{
    QStringList gaps = TAuthorsReductionManager::FindGaps();
    for (int index = 0; index < m_treaties->GetCount(); ++index) {
        const IKRV_FJM_SSXDItem &item = *m_treaties->GetItem(index);
        if (item.GetTXZT() != fsFilled)
            gaps += DescribeGap(*item.GetNsr(), item.SDXM(), QStringLiteral("税收协定明细未填写"));
    }
    return gaps;
}

void TKRV_FJM_JMXXManager::GetUnfilledInfo(QString &text)
{
    // The base class writes its part first, and the lines for treaties are appended to it.
    TAuthorsReductionManager::GetUnfilledInfo(text);
    for (int index = 0; index < m_treaties->GetCount(); ++index) {
        const IKRV_FJM_SSXDItem &item = *m_treaties->GetItem(index);
        if (item.GetTXZT() != fsFilled)
            text += QStringLiteral("【%1:%2】税收协定【%3】未填写。\r\n")
                        .arg(item.GetNsr()->XM(), item.GetNsr()->ZZHM(), ItemName(item.SDXM()));
    }
}

// Sheets may have the name that residents' wages have.
QString TKRV_FJM_JMXXManager::CodeOfItem(const QString &name) const
{
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    const QString code = items->GetCodeByAnyName(name);
    // Only the residents' code is exchanged; any other result of the lookup is returned as it is.
    return code == items->GetCode0101() ? items->GetCode0102() : code;
}

// The same reduction may stand there twice with different natures.
void TKRV_FJM_JMXXManager::CheckRows(const IKRV_JMSummary &summary, IColumnInfos &) const
{
    QHash<QString, int> rowOfReduction;
    for (int index = 0; index < summary.GetJMItems()->GetCount(); ++index) {
        const IKRV_JMItem &item = *summary.GetJMItems()->GetItem(index);
        // Rows count from 1, as the messages show them. This also lets 0, which the lookup returns
        // for an unknown key, mean that the reduction has not occurred yet.
        const int row = index + 1;
        if (item.JMSX().isEmpty() || item.JMXZ().isEmpty())
            throw Refusal(ecMessage, QStringLiteral("第%1行减免事项、减免性质不能为空，请检查。").arg(row));
        CheckHardship(item, summary.GetNsr());
        if (item.JMJE().IsZero())
            throw Refusal(ecMessage,
                          QStringLiteral("第%1行%2不能为0，请检查。").arg(row).arg(GetJMFSCaption(item.JMFS() != 0)));
        // The line break between the two codes keeps pairs apart: "1" with "23" and "12" with "3"
        // would otherwise give the same key. If rows 1 and 3 agree in both codes, the message
        // names 1 and 3.
        const int first = rowOfReduction.value(item.JMSX() + u'\n' + item.JMXZ());
        if (first > 0)
            throw Refusal(ecMessage,
                          QStringLiteral("第%1行与第%2行减免事项与性质均相同，请检查。").arg(first).arg(row));
        rowOfReduction.insert(item.JMSX() + u'\n' + item.JMXZ(), row);
    }
}

// Each line has nine cells whose position decides the column. The empty ones hold their places, so
// a cell must not be dropped or moved without changing the sheet as well.
ExportLines TKRV_FJM_JMXXManager::TreatyLines() const
{
    const Ref<IJMXXCodeDict> treaties = GetJMXXCodeDict();
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    ExportLines lines;
    for (int index = 0; index < m_treaties->GetCount(); ++index) {
        const IKRV_FJM_SSXDItem &item = *m_treaties->GetItem(index);
        lines.push_back({{},
                         item.GetNsr()->XM(),
                         item.GetNsr()->NSRSBH(),
                         treaties->GetContentName(item.XDNR()),
                         countries->GetNameByCode(item.XDGJDM()),
                         item.SSXDMCJTK(),
                         {},
                         {},
                         item.JMSE()});
    }
    return lines;
}

} // namespace

// The class is local to its source file, so other code reaches it only through the interface
// registered here. The constant texts above are defined earlier and are therefore ready before
// this object.
static const ServiceRegistration<IKRV_FJM_JMXXManager, TKRV_FJM_JMXXManager> registration;
