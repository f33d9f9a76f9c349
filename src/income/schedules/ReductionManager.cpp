/*
 * Holds, for one company and month, the reduced tax and exempt income that the income rows call
 * for, together with the stored items that explain each amount. Loading sums the income rows into
 * one list for each way, then hangs the stored items under the matching summary or, where no
 * income calls for them, under a summary in a third list. Checks, queries and the test before
 * declaring work from these lists. Saving replaces the stored rows within a transaction and
 * changes the lists only after the commit. The class for author's pay also proposes items whose
 * reason is fixed by the income item.
 */
#include "ReductionManager.h"

#include "frame/Ask.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/Dictionaries.h"
#include "income/Steps.h"
#include "income/rows/IncomeRow.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/globals/ISysConfig.h"
#include "law/TaxLaw.h"

namespace {

const QString InvalidItem = QStringLiteral("SXA031900638"); // a reduction that may no longer be claimed

// The values of JMFS as stored in the table. They also serve as indexes into the pairs of layouts
// here and in the import, so they have to stay 0 and 1.
constexpr int ReducesTax = 0;
constexpr int ExemptsIncome = 1;

// Why income is exempt in part where the program works out how much: no other reason can be meant.
constexpr struct StatutoryRelief {
    // Compared as a prefix, from the top: a code beginning with 0404 finds the last entry, one
    // beginning with 0402 finds none. The entry for author's pay has to stay first, because it is
    // recognised later by its place in the table.
    const char *items; // what their codes begin with
    const char *item;
    const char *nature;
} StatutoryReliefs[] = {{"05", "SXA031999999", "0005129999"}, // author's pay
                        {"0108", "TQ010007", "TQ01000701"},
                        {"0110", "TQ010009", "TQ01000901"},
                        {"0114", "TQ010008", "TQ01000801"},
                        {"0404", "TQ040401", "TQ04040101"}};

bool HasHardship(const INsrItem &person)
{
    // One of the three marks is enough.
    return person.SFCJ() || person.SFGL() || person.SFLS();
}

// The key under which a summary's rows are stored. Who left the register is still known by it.
QString PersonOf(const IKRV_JMSummary &summary)
{
    const QString nsrid = summary.NSRID();
    // The summary's own key wins. The person is asked only when that key is empty, and without
    // either the result is empty, which Replace refuses.
    return nsrid.isEmpty() && summary.GetNsr() ? summary.GetNsr()->NSRID() : nsrid;
}

} // namespace

// Replaces the stored rows of one summary after another.
class TReductionManager::Writer {
public:
    explicit Writer(const QString &table)
        : m_removeSQL(
            QStringLiteral("DELETE FROM %1 WHERE KJYWRID=? AND SDYF=? AND SDXM=? AND NSRID=? AND JMFS=?").arg(table)),
          m_insertSQL(QStringLiteral("INSERT INTO %1(KJYWRID,NSRID,SDYF,SDXM,JMSX,JMXZ,JMJE,JMFS,SJLY) "
                                     "VALUES(?,?,?,?,?,?,?,?,?)")
                          .arg(table))
    { }

    // Deletes the rows under the summary's key and inserts its items anew, so an item taken out of
    // the summary also leaves the table. A summary without items therefore removes its rows even
    // when onlyRemove is false. Call it inside a transaction: a failing insert would otherwise
    // leave the old rows deleted.
    void Replace(const IKRV_JMSummary &summary, bool onlyRemove)
    {
        const QString nsrid = PersonOf(summary);
        if (nsrid.isEmpty())
            throw Error(QStringLiteral("The summary has no person"));
        Execute(m_remove.Get(), m_removeSQL,
                {summary.KJYWRID(), summary.SDYF(), summary.SDXM(), nsrid, summary.JMFS()});
        for (int index = 0; !onlyRemove && index < summary.GetJMItems()->GetCount(); ++index) {
            const IKRV_JMItem &item = *summary.GetJMItems()->GetItem(index);
            // The key columns come from the summary and not from the item, so the next delete by
            // the summary's key finds these rows again. Only the reduction, its nature, the amount
            // and SJLY are the item's own.
            Execute(m_insert.Get(), m_insertSQL,
                    {summary.KJYWRID(), nsrid, summary.SDYF(), summary.SDXM(), item.JMSX(), item.JMXZ(),
                     item.JMJE().Rounded(), summary.JMFS(), item.SJLY()});
        }
    }

private:
    const QString m_removeSQL;
    const QString m_insertSQL;
    // Both commands live as long as the writer, so a batch uses the same two for each of its
    // summaries.
    Ref<IDBCommand> m_remove = GlobalDKDJMechanism()->NewCommand();
    Ref<IDBCommand> m_insert = GlobalDKDJMechanism()->NewCommand();
};

// The base is initialised before the members, so source.manager is read before source is moved
// from.
TReductionManager::TReductionManager(ReductionSource source)
    : TMonthScheduleManager(source.manager), m_source(std::move(source))
{ }

TKRV_JMSummarys &TReductionManager::Required(int jmfs) const
{
    // Any value other than 0 leads to the exempt list; LoadStored turns other values away before
    // they get this far.
    return jmfs == ReducesTax ? *m_reduced : *m_exempt;
}

const QString &TReductionManager::LayoutOf(int jmfs) const
{
    return jmfs == ReducesTax ? m_source.reducedLayout : m_source.exemptLayout;
}

ResultCode TReductionManager::Init(const QString &month, const QString &params)
{
    return Run("Init", -1, [&] {
        // Only the exact text sets the flag; a longer text that contains it does not.
        Load(month, params == QLatin1String("FORCEUPDATE"));
        return 0;
    });
}

void TReductionManager::DoClear()
{
    // LoadRequired adds without looking for an earlier entry, so lists that were not emptied first
    // would hold the same summaries twice.
    for (TKRV_JMSummarys *list : {m_reduced.Get(), m_exempt.Get(), m_useless.Get()})
        list->Clear();
}

void TReductionManager::DoLoad(IProgressView *)
{
    // Has to run first: LoadStored looks for the summaries made here, and without them it would
    // put each stored item into the useless list.
    LoadRequired();
    LoadStored();
}

void TReductionManager::LoadRequired()
{
    // One record for each person and income item, with both sums side by side: two rows with a
    // JMSE of 30 and 20 come back as 50. The special number is left out, so no summary is made for
    // it.
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID,SDXM,SUM(JMSE)*1.00,SUM(MSSD)*1.00 FROM %1 WHERE KJYWRID=? AND SDYF=? AND "
                              "(JMSE<>0 OR MSSD<>0) AND NSRID<>? GROUP BY NSRID,SDXM")
                   .arg(m_source.incomeRows),
               {m_month.company, m_month.month, GetZZLXCodeDict()->GetHzsbSpecialNo()}, ecMessage,
               QStringLiteral("查询减免信息失败。"));
    const bool exemptIncome = GlobalSysConfig()->MSEnabled();
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        const QString nsrid = row->Value(0)->AsText();
        const QString sdxm = row->Value(1)->AsText();
        // One record can give two summaries, one in each list. The exempt one is made only while
        // the configuration allows exempt income.
        AddRequired(nsrid, sdxm, ReducesTax, row->Value(2)->AsMoney());
        if (exemptIncome)
            AddRequired(nsrid, sdxm, ExemptsIncome, row->Value(3)->AsMoney());
    }
}

void TReductionManager::AddRequired(const QString &nsrid, const QString &sdxm, int jmfs, Money amount)
{
    // The query drops rows that are zero on both sides, but one side may still be zero, or amounts
    // such as 10 and -10 may cancel out.
    if (amount.IsZero())
        return;
    INsrItem *const person = FindItemPerson(nsrid);
    // Only persons who are found and declared in detail get a summary, so each one added here has
    // a person; FindGaps and GetUnfilledInfo rely on that. Items stored for somebody skipped here
    // end up in the useless list.
    if (!person || QString::number(person->SBFS()) != GetSBFSCodeDict()->GetDetailDeclareCode())
        return;
    const auto summary = MakeRef<TKRV_JMSummary>();
    summary->SetKJYWRID(m_month.company);
    summary->SetSDYF(m_month.month);
    summary->SetNSRID(nsrid);
    summary->SetNsr(person);
    summary->SetSDXM(sdxm);
    summary->SetJMJE(amount);
    summary->SetJMFS(jmfs);
    Required(jmfs).Add(summary.Get());
}

void TReductionManager::LoadStored()
{
    // ROWID keeps the items of a summary in the order of their rows in the table.
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT * FROM %1 WHERE KJYWRID=? AND SDYF=? ORDER BY ROWID").arg(m_source.table),
               {m_month.company, m_month.month}, ecMessage, QStringLiteral("查询减免事项明细失败。"));

    const auto keyOf = [](const auto &record) {
        return QStringList{record.NSRID(), record.SDXM(), QString::number(record.JMFS())}.join(QLatin1Char('\n'));
    };
    // Plain pointers: the lists keep the summaries alive, so an entry is good only while its
    // summary stays in its list.
    QHash<QString, IKRV_JMSummary *> summarys;
    for (const TKRV_JMSummarys *list : {m_reduced.Get(), m_exempt.Get()}) {
        for (int index = 0; index < list->GetCount(); ++index)
            summarys.insert(keyOf(*list->GetItem(index)), list->GetItem(index));
    }
    for (const RowReader reader(query.Get(), TKRV_JMItem::Table()); !query->Eof(); query->Next()) {
        const auto item = MakeRef<TKRV_JMItem>();
        reader.Read(*item);
        // A single row with another way ends the whole load, since there is no list it could
        // belong to.
        if (item->JMFS() != ReducesTax && item->JMFS() != ExemptsIncome)
            throw Refusal(ecSchedule, QStringLiteral("有异常数据【减免方式:%1】").arg(item->JMFS()));
        // May find nobody; the item is kept all the same, known by its NSRID.
        item->SetNsr(FindItemPerson(item->NSRID()));
        // Looking up an unknown key adds an empty entry, and the reference lets the assignment
        // below fill it. Later rows with the same key then join the same useless summary instead
        // of making another one.
        IKRV_JMSummary *&summary = summarys[keyOf(*item)];
        if (!summary) {
            const auto useless = MakeRef<TKRV_JMSummary>();
            useless->SetKJYWRID(item->KJYWRID());
            useless->SetNsr(item->GetNsr());
            useless->SetNSRID(item->NSRID());
            useless->SetSDYF(item->SDYF());
            useless->SetSDXM(item->SDXM());
            useless->SetJMFS(item->JMFS());
            // Has to be added before the pointer is kept, because the local reference ends with
            // this block and the list then holds the summary.
            m_useless->Add(useless.Get());
            summary = useless.Get();
        }
        summary->GetJMItems()->Add(item.Get());
    }
}

ResultCode TReductionManager::LoadObjects(IKRV_JMQueryCondition *condition, Ref<IKRV_JMSummarys> &summarys,
                                          IProgressView *progress)
{
    return Run("LoadObjects", -1, [&] {
        LoadIfNeeded();
        // The condition's JMFS picks one of the two lists; a single query never covers both.
        const TKRV_JMSummarys &source = Required(Given(condition).JMFS());
        const Progress shown(progress, QStringLiteral("正在加载数据..."));
        if (!summarys)
            summarys = MakeRef<TKRV_JMSummarys>();
        summarys->Clear();
        for (int index = 0; index < source.GetCount(); ++index) {
            IKRV_JMSummary *const summary = source.GetItem(index);
            // A TXZT of 0 in the condition stands for no choice and lets each state through;
            // otherwise the states must be equal.
            if ((condition->TXZT() == 0 || condition->TXZT() == summary->GetTXZT())
                && Shows(*condition, summary->GetNsr()))
                summarys->Add(summary);
        }
        return 0;
    });
}

// The lists that everybody asks for follow what was stored.
void TReductionManager::ShowStored(IKRV_JMSummary &summary, bool isRemoved)
{
    // Looked up by person, income item and way. A summary that no income calls for, such as a
    // useless one, is not found, and no list changes.
    IKRV_JMSummary *const shown =
        Required(summary.JMFS()).FindSummary(PersonOf(summary), summary.SDXM(), summary.JMFS());
    // The key of the lookup has neither company nor month, so a summary saved for another month
    // could match by chance. This test keeps it from overwriting the loaded one.
    if (shown && shown->KJYWRID() == summary.KJYWRID() && shown->SDYF() == summary.SDYF()) {
        // Only the items go. The summary stays, because the income rows still call for its amount.
        if (isRemoved)
            shown->GetJMItems()->Clear();
        else if (shown != &summary)
            shown->AssignFrom(&summary);
    }
    KeepLoaded();
}

ResultCode TReductionManager::SaveObject(IKRV_JMSummary *summary, const QString &params)
{
    return Run("SaveObject", -1, [&] {
        if (!summary)
            return -1;
        RequireOpenMonth();
        const bool onlyRemove = OnlyRemoves(params);
        Transaction transaction(GlobalDKDJMechanism());
        Writer(m_source.table).Replace(*summary, onlyRemove);
        Commit(transaction);
        // After the commit, so that an exception while writing leaves the lists as they were.
        ShowStored(*summary, onlyRemove);
        return 0;
    });
}

ResultCode TReductionManager::SaveObjects(IKRV_JMSummarys *summarys, const QString &params, IProgressView *progress)
{
    // Up to 100 summaries are saved without showing progress; from 101 on the caller's view is
    // used.
    constexpr int quietCount = 100;
    return Run("SaveObjects", -1, [&] {
        m_error->Clear();
        RequireOpenMonth();
        const int count = Given(summarys).GetCount();
        const bool onlyRemove = OnlyRemoves(params);
        const QString hardship = GetJMXXCodeDict()->GetDisabilityItemCodeFixed();
        Steps steps(count > quietCount ? progress : nullptr, QStringLiteral("正在保存[%1/%2]"), count);
        QString notice;
        Transaction transaction(GlobalDKDJMechanism());
        Writer writer(m_source.table);
        for (int index = 0; index < count; ++index) {
            steps.MoveTo(index);
            const IKRV_JMSummary &summary = *summarys->GetItem(index);
            const INsrItem *const person = summary.GetNsr();
            // Collects those who claim the hardship reduction although no such mark is recorded
            // for them. They are only named in a notice and still saved, whereas CheckHardship
            // refuses them. Nothing is collected when rows are just removed.
            for (int row = 0; !onlyRemove && row < summary.GetJMItems()->GetCount(); ++row) {
                if (summary.GetJMItems()->GetItem(row)->JMSX() != hardship)
                    continue;
                if (person && !HasHardship(*person))
                    notice += QStringLiteral("%1 [%2: %3]\r\n")
                                  .arg(person->XM(), GetZZLXCodeDict()->GetNameByCode(person->ZZLX()), person->ZZHM());
                // One line for a summary is enough. Somebody with two such summaries, for two
                // income items, is still named twice.
                break;
            }
            // The cause goes to the log and the user gets a general message. The new exception
            // leaves the loop before the commit, so one failing summary stops the batch.
            try {
                writer.Replace(summary, onlyRemove);
            } catch (const std::exception &exception) {
                LogMessage(QStringLiteral("[TReductionManager.SaveObjects]") + QString::fromUtf8(exception.what()));
                throw Refusal(ecException, QStringLiteral("批量修改减免事项保存时失败。"));
            }
        }
        if (!transaction.Commit())
            throw Refusal(ecException, QStringLiteral("批量修改减免事项保存时失败。"));
        // The lists follow only when the whole batch has been committed, not summary by summary.
        for (int index = count - 1; index >= 0; --index)
            ShowStored(*summarys->GetItem(index), onlyRemove);
        // The message is set although the result is 0, so a caller has to look at it after success
        // as well.
        if (!notice.isEmpty())
            m_error->SetMessage(QStringLiteral("导入成功。以下人员享受了残疾、孤老、烈属减征个人所得税政策，但在"
                                               "【人员信息采集】中，未采集对应信息，请确认是否符合政策要求。"
                                               "\r\n\r\n")
                                + notice);
        return 0;
    });
}

void TReductionManager::CheckHardship(const IKRV_JMItem &item, const INsrItem *person)
{
    // Without a person there is nothing to compare with, and the item passes.
    if (item.JMSX() == GetJMXXCodeDict()->GetDisabilityItemCodeFixed() && person && !HasHardship(*person))
        throw Refusal(ecMessage,
                      QStringLiteral("该人员在【人员信息采集】中未采集对应的残孤烈信息，不能享受该项减免。如确认"
                                     "符合政策要求，请先修改并报送人员信息。"));
}

void TReductionManager::CheckRows(const IKRV_JMSummary &summary, IColumnInfos &columns) const
{
    // Maps each reduction to the row where it first appeared, counted from 1 as in the messages.
    QHash<QString, int> rowOfItem;
    for (int index = 0; index < summary.GetJMItems()->GetCount(); ++index) {
        const IKRV_JMItem *const item = summary.GetJMItems()->GetItem(index);
        CheckHardship(*item, summary.GetNsr());
        if (const QString empty = FindEmptyColumn(*As<const TBusinessObject>(item), columns); !empty.isEmpty())
            throw Refusal(ecMessage, QStringLiteral("行【%1】【%2】未填写，无法保存。").arg(index + 1).arg(empty));
        // Upper case makes codes that differ only in case count as the same. The nature is not
        // compared: two rows with one reduction and different natures are refused here, although
        // the import's own test for duplicates lets them through.
        const auto first = rowOfItem.constFind(item->JMSX().toUpper());
        if (first != rowOfItem.cend())
            throw Refusal(ecMessage,
                          QStringLiteral("行【%1】与行【%2】【%3】重复，请勿重复添加。")
                              .arg(index + 1)
                              .arg(*first)
                              .arg(columns.CaptionOfPropName("JMSX")));
        rowOfItem.insert(item->JMSX().toUpper(), index + 1);
    }
}

// Three stages, each ending in a Refusal at the first breach: the rows themselves, their total
// against the income rows, and the limit for hardship. The lists must be loaded, and columns must
// be the layout for the summary's way, as it supplies both the required columns and the captions.
void TReductionManager::Check(const IKRV_JMSummary &summary, IColumnInfos &columns) const
{
    CheckRows(summary, columns);

    const IKRV_JMItems &items = *summary.GetJMItems();
    const QString item = ItemName(summary.SDXM());
    const IKRV_JMSummary *const required =
        Required(summary.JMFS()).FindSummary(PersonOf(summary), summary.SDXM(), summary.JMFS());
    // The lists hold only amounts other than zero, so nothing found means that there is nothing to
    // explain.
    if (!required)
        throw Refusal(ecMessage,
                      QStringLiteral("未在【%1】中填写%2，无需填写减免税事项报告表。")
                          .arg(item, GetJMFSCaption(summary.JMFS() != ReducesTax)));
    const Money total = summary.GetTotalJMSEByJMItems();
    // The total is taken from the items, not from the summary's own JMJE, and must match exactly:
    // items of 80 and 15 against a required 100 are refused, and so is one cent too many.
    if (required->JMJE() != total) {
        const QString caption = columns.CaptionOfPropName("JMJE");
        throw Refusal(ecMessage,
                      QStringLiteral("共填写了【%1】条减免事项，但总%2[%3]元与【%4】中的%2[%5]元不一致，"
                                     "请修改。")
                          .arg(items.GetCount())
                          .arg(caption, total.ToText(), item, required->JMJE().ToText()));
    }

    const Money limit = GetZHCSCodeDict()->GetCJRJMSX();
    // A limit of zero means that none applies. Income item 0109 is never held to it.
    if (!summary.GetNsr() || limit.IsZero() || summary.SDXM() == GetSDXMCodeDict()->GetCode0109())
        return;
    Money claimed;
    for (int index = 0; index < items.GetCount(); ++index) {
        const IKRV_JMItem &row = *items.GetItem(index);
        // Both codes have to match the configured pair, in any case; a row with the right
        // reduction but another nature does not count towards the limit.
        if (row.JMSX().compare(GlobalSysConfig()->CJLSGLJMSXDM(), Qt::CaseInsensitive) == 0
            && row.JMXZ().compare(GlobalSysConfig()->CJLSGLJMXZDM(), Qt::CaseInsensitive) == 0)
            claimed += row.JMJE();
    }
    // Reaching the limit exactly is allowed. The import searches this text for "上限[" and drops its
    // last character, so the end of the message has to keep this form.
    if (claimed > limit)
        throw Refusal(ecMessage,
                      QStringLiteral("【姓名：%1】的[残疾、孤老人员和烈属所得减征个人所得税]减免税额合计不能"
                                     "超过减免额度上限[%2]元")
                          .arg(summary.GetNsr()->XM(), limit.ToText()));
}

ResultCode TReductionManager::VerifyJMSummary(IKRV_JMSummary *summary)
{
    return Run("VerifyJMSummary", -1, [&] {
        m_error->Clear();
        Check(Given(summary), *RequiredColumns(LayoutOf(summary->JMFS())));
        return 0;
    });
}

ResultCode TReductionManager::VerifyJMSummarys(IKRV_JMSummarys *summarys, QString &messages)
{
    return Run("VerifyJMSummarys", -1, [&] {
        m_error->Clear();
        if (!summarys)
            return -1;
        const Ref<IColumnInfos> layouts[] = {RequiredColumns(LayoutOf(ReducesTax)),
                                             RequiredColumns(LayoutOf(ExemptsIncome))};
        // From the end, because Delete moves up only the entries behind the index, which have been
        // checked already. The messages are therefore in reverse order too.
        for (int index = summarys->GetCount() - 1; index >= 0; --index) {
            const IKRV_JMSummary &summary = *summarys->GetItem(index);
            try {
                Check(summary, *layouts[summary.JMFS() != ReducesTax]);
            } catch (const Refusal &refusal) {
                // Appended to what the caller passed in. The result is 0 even if each summary was
                // refused, so the messages and the shortened list tell what happened.
                messages += (messages.isEmpty() ? QString() : QStringLiteral("\r\n")) + refusal.Message();
                summarys->Delete(index);
            }
        }
        return 0;
    });
}

bool TReductionManager::GetCanDeclare()
{
    return Run("GetCanDeclare", false, [&] {
        LoadIfNeeded();
        m_error->Clear();
        const QList<int> states = FillStates();
        if (std::ranges::all_of(states, &IsComplete))
            return true;
        // Asked first, so a schedule not filled in at all gives one short message instead of a
        // line for each summary.
        if (states.contains(fsUnfilled))
            throw Refusal(ecMessage, QStringLiteral("减免事项附表未填写，请完成后再进行申报。"));
        throw Refusal(ecMessage, FindGaps().join(QStringLiteral("\r\n")));
    });
}

QList<int> TReductionManager::FillStates() const
{
    return {m_reduced->GetTXZT(), m_exempt->GetTXZT()};
}

QStringList TReductionManager::FindGaps() const
{
    QStringList gaps;
    for (const TKRV_JMSummarys *list : {m_reduced.Get(), m_exempt.Get()}) {
        for (int index = 0; index < list->GetCount(); ++index) {
            const IKRV_JMSummary &summary = *list->GetItem(index);
            // Goes into the text twice, and its first two characters once more as the short form,
            // so the caption needs at least two.
            const QString amount = GetJMFSCaption(summary.JMFS() != ReducesTax);
            if (summary.GetTXZT() != fsFilled)
                gaps += DescribeGap(*summary.GetNsr(), summary.SDXM(),
                                    QStringLiteral("%1和%2附表中的%1不一致").arg(amount, amount.first(2)));
        }
    }
    return gaps;
}

QString TReductionManager::CodeOfItem(const QString &name) const
{
    // Returned in the stored form, so that it can be compared directly with the SDXM of rows and
    // summaries. The import takes an empty result for an unknown name.
    return StoredItemCode(GetSDXMCodeDict()->GetCodeByAnyName(name));
}

QString TReductionManager::DescribeGap(const INsrItem &person, const QString &sdxm, const QString &gap)
{
    return QStringLiteral("证件类型[%1] 证件号码[%2] 姓名[%3] 原因：[%4]所得项目的%5。")
        .arg(GetZZLXCodeDict()->GetNameByCode(person.ZZLX()), person.ZZHM(), person.XM(), ItemName(sdxm), gap);
}

void TReductionManager::GetUnfilledInfo(QString &text)
{
    // Outside Run, so the caller's old text is gone even if the rest fails.
    text.clear();
    Run("GetUnfilledInfo", -1, [&] {
        // Unlike the other queries there is no LoadIfNeeded here: the lists are described as they
        // stand, and empty lists give an empty text.
        ForgetOtherCompany();
        for (const TKRV_JMSummarys *list : {m_reduced.Get(), m_exempt.Get()}) {
            for (int index = 0; index < list->GetCount(); ++index) {
                const IKRV_JMSummary &summary = *list->GetItem(index);
                if (summary.GetTXZT() == fsFilled)
                    continue;
                const INsrItem &person = *summary.GetNsr();
                text += QStringLiteral("【%1:%2】%3【%4】%5。\r\n")
                            .arg(person.XM(), person.ZZHM(), GetJMFSCaption(summary.JMFS() != ReducesTax),
                                 ItemName(summary.SDXM()), GetTXZTCaption(summary.GetTXZT()));
            }
        }
        return 0;
    });
}

bool TReductionManager::ExistInvalidData()
{
    return Run("ExistInvalidData", false, [&] {
        LoadIfNeeded();
        // Counted in the table rather than in the lists; loading beforehand makes sure that
        // m_month is set for the query.
        const Ref<IDBQuery> query =
            Select(QStringLiteral("SELECT COUNT(*) FROM %1 WHERE KJYWRID=? AND SDYF=? AND JMSX=?").arg(m_source.table),
                   {m_month.company, m_month.month, InvalidItem}, ecMessage);
        return query->Record()->Value(0)->AsInteger() > 0;
    });
}

ResultCode TReductionManager::DeleteInvalidData()
{
    return Run("DeleteInvalidData", -1, [&] {
        LoadIfNeeded();
        m_error->Clear();
        RequireOpenMonth();
        // Names neither person nor way, so the rows with this reduction go for everybody in the
        // month, whether they reduce tax or exempt income.
        Execute(QStringLiteral("DELETE FROM %1 WHERE KJYWRID=? AND SDYF=? AND JMSX=?").arg(m_source.table),
                {m_month.company, m_month.month, InvalidItem});
        return 0;
    });
}

ResultCode TAuthorsReductionManager::DeleteInvalidData()
{
    if (TReductionManager::DeleteInvalidData() != 0)
        return -1;
    // Besides the expired reduction, stored items that no income row calls for are removed too.
    // They go through the same saving as other summaries, with a text that OnlyRemoves reads.
    IKRV_JMSummarys *const useless = GetUseLessSummarys();
    const int result = SaveObjects(useless, QStringLiteral("SAVETYPE=DELETE;"), nullptr);
    // ShowStored changes only the two required lists, so this one has to be emptied here, and only
    // when the rows are really gone.
    if (result == 0)
        useless->Clear();
    return result;
}

// Of author's pay 30 % of what is left after costs. Who has more exempt income than that fills in the rest himself.
int TAuthorsReductionManager::GetNeedAutoCreateJMItemsForGCSD(const QString &month, Ref<IKRV_JMSummarys> &summarys)
{
    return Run("GetNeedAutoCreateJMItemsForGCSD", -1, [&] {
        m_error->Clear();
        summarys = NewJMSummarys();
        if (!GlobalSysConfig()->MSEnabled())
            return 0;
        // Company and month come from the current setting and the argument, not from m_month, so
        // the month asked for need not be the loaded one.
        const int company = IncomeMonth::Current().company;
        // Only exempt income for which no exempt item is stored yet. What somebody has entered
        // himself is never proposed again, and once the proposals are stored a second call leaves
        // them out.
        const Ref<IDBQuery> rows =
            Select(QStringLiteral("SELECT r.NSRID,r.SDXM,SUM(r.SRE-r.FY)*1.00,SUM(r.MSSD)*1.00 FROM %1 r WHERE "
                                  "r.KJYWRID=? AND r.SDYF=? AND r.MSSD>0 AND NOT EXISTS (SELECT 1 FROM %2 j WHERE "
                                  "j.KJYWRID=r.KJYWRID AND j.SDYF=r.SDYF AND j.NSRID=r.NSRID AND j.SDXM=r.SDXM AND "
                                  "j.JMFS=1) GROUP BY r.SDXM,r.NSRID")
                       .arg(m_source.incomeRows, m_source.table),
                   {company, month}, ecMessage, QStringLiteral("查询免税收入数据失败。"));
        for (IDBRecord *const row = rows->Record(); !rows->Eof(); rows->Next()) {
            const QString nsrid = row->Value(0)->AsText(), sdxm = row->Value(1)->AsText();
            const auto relief = std::ranges::find_if(StatutoryReliefs, [&](const StatutoryRelief &each) {
                return sdxm.startsWith(QLatin1String(each.items));
            });
            if (relief == std::end(StatutoryReliefs) || nsrid == GetZZLXCodeDict()->GetHzsbSpecialNo())
                continue;
            // Summary and item need the same key; a generic lambda serves both types.
            const auto identify = [&](auto &record) {
                record.SetKJYWRID(company);
                record.SetSDYF(month);
                record.SetNSRID(nsrid);
                record.SetNsr(FindItemPerson(nsrid));
                record.SetSDXM(sdxm);
                record.SetJMFS(ExemptsIncome);
            };
            const Money exempt = row->Value(3)->AsMoney().Rounded();
            // Worked out for each record, but used only for author's pay below.
            const Money ofAuthor = CentsOf(row->Value(2)->AsMoney().Rounded(), TaxLaw::AuthorsPayReduction.In(month));
            const Ref<IKRV_JMSummary> summary = NewJMSummary();
            identify(*summary);
            summary->SetJMJE(exempt);
            const Ref<IKRV_JMItem> item = NewJMItem();
            identify(*item);
            item->SetJMSX(QLatin1String(relief->item));
            item->SetJMXZ(QLatin1String(relief->nature));
            // The first entry of the table is author's pay, the only one with a ceiling. With 1000
            // of income and 200 of costs, 30 % of 800 is 240: of 300 exempt the item takes 240,
            // while the summary still shows 300 and leaves 60 to be explained. Of 200 exempt it
            // takes all 200.
            item->SetJMJE(relief == StatutoryReliefs ? std::min(ofAuthor, exempt) : exempt);
            summary->GetJMItems()->Add(item.Get());
            summarys->Add(summary.Get());
        }
        // Nothing has been stored; the proposals exist only in the caller's list until they are
        // saved.
        return 0;
    });
}
