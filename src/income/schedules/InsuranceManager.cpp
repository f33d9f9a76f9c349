/*
 * Matches the insurance deductions in a month's income rows with the stored policies behind them.
 * DoLoad sums up what each person deducts and puts the person into m_required, while those who
 * have policies but no deduction go into m_invalid. Check holds the rules that CheckSummary
 * applies to one person and GetCanDeclare to all, and Save writes policies and brings the loaded
 * lists up to date. m_policiesOf notes which month and table version m_policies was read for, so
 * that LoadPolicies can spare a read.
 */
#include "InsuranceManager.h"

#include "frame/Painting.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "income/ResultFile.h"
#include "income/Steps.h"
#include "platform/database/DataKeeper.h"

// The base is initialised first and still needs source, which is moved into m_source only
// afterwards.
TInsuranceManager::TInsuranceManager(InsuranceSource source)
    : TMonthScheduleManager(source.manager,
                            source.incomeTables + QStringList{source.table, QStringLiteral("KRV_NSRJCXXZB")}),
      m_source(std::move(source))
{ }

ResultCode TInsuranceManager::LoadObjects(const QString &month, bool force)
{
    return Run("LoadObjects", -1, [&] {
        Load(month, force);
        return 0;
    });
}

// Leaves m_policies alone: LoadPolicies decides by month and version whether they can still be
// used.
void TInsuranceManager::DoClear()
{
    m_required->Clear();
    m_invalid->Clear();
}

void TInsuranceManager::DoLoad(IProgressView *)
{
    Ref<IDBQuery> rows;
    // The month is copied into the capture, so the reading doesn't depend on m_month staying as it
    // is.
    ReadBeside(GlobalDKDJMechanism(), [&, month = m_month] {
        rows = Select(
            QStringLiteral("SELECT NSRID,SUM(%1),SUM(SRE) FROM %2 WHERE KJYWRID=? AND SDYF=? AND %1<>0 GROUP BY NSRID")
                .arg(m_source.deduction, m_source.incomeRows),
            {month.company, month.month});
    });
    LoadPolicies();
    PaintNowAndThen();
    DoClear(); // what is painted may have asked for them already
    const auto add = [this](TInsuranceSummarys &list, const QString &nsrid) {
        const auto summary = MakeRef<TInsuranceSummary>();
        summary->SetPerson(m_month.company, m_month.month, nsrid);
        list.Add(summary.Get());
        return summary.Get();
    };
    QSet<QString> required;
    for (IDBRecord *const row = rows->Record(); !rows->Eof(); rows->Next()) {
        // Rows of 100 and -100 pass the filter of the query but add up to zero. Such a person
        // needs no policies, and any stored ones end up in m_invalid.
        const Money amount = row->Value(1)->AsMoney().Rounded();
        if (amount.IsZero())
            continue;
        const QString nsrid = row->Value(0)->AsText();
        TInsuranceSummary *const summary = add(*m_required, nsrid);
        summary->SetRequired(amount, row->Value(2)->AsMoney().Rounded());
        // A person without stored policies gets an empty list, so that the summary has something
        // to fill in.
        Ref<TInsuranceItems> &policies = m_policies[nsrid];
        if (!policies)
            policies = MakeRef<TInsuranceItems>();
        summary->SetItems(policies);
        required += nsrid;
    }
    for (auto policies = m_policies.cbegin(); policies != m_policies.cend(); ++policies) {
        // An empty list can be left from an earlier load in which income still asked for the
        // person. It holds nothing to remove, so it is passed over.
        if (policies.value()->GetCount() > 0 && !required.contains(policies.key()))
            add(*m_invalid, policies.key())->SetItems(policies.value());
    }
}

// Equal results mean the same month and no change of the policy table in between.
std::pair<IncomeMonth, QString> TInsuranceManager::PoliciesNow() const
{
    return {m_month, GlobalDKDJMechanism()->DataVersion({m_source.table})};
}

void TInsuranceManager::LoadPolicies()
{
    // Taken before the query. If the table changes during the read, the older version is noted and
    // the next call reads again.
    const auto wanted = PoliciesNow();
    if (m_policiesOf == wanted)
        return;
    m_policies.clear();
    // Reset before the read and set again only at the end, so a read that fails halfway isn't
    // taken for a complete one.
    m_policiesOf = {};
    const Ref<IDBQuery> stored =
        Select(QStringLiteral("SELECT * FROM %1 WHERE KJYWRID=? AND SDYF=? ORDER BY ROWID").arg(m_source.table),
               {m_month.company, m_month.month});
    for (const RowReader reader(stored.Get(), TInsuranceItem::Table()); !stored->Eof(); stored->Next()) {
        const auto item = MakeRef<TInsuranceItem>();
        reader.Read(*item);
        Ref<TInsuranceItems> &policies = m_policies[item->NSRID()];
        if (!policies)
            policies = MakeRef<TInsuranceItems>();
        policies->Add(item.Get());
    }
    m_policiesOf = wanted;
}

// Policies of this month that no income asks for any more are about to be removed: somebody else can have them.
bool TInsuranceManager::IsLeftOver(const QString &nsrid, const QString &month) const
{
    // Rows of another month count as in use, because m_required knows only the loaded month.
    return month == m_month.month && !m_required->Find(nsrid);
}

// Runs a query for each policy, which suits the check of a single person. The function uses this
// manager, which has to outlive it.
TInsuranceManager::OtherUser TInsuranceManager::AskForEach() const
{
    return [this](const QString &key, const QString &nsrid) {
        const Ref<IDBQuery> users =
            Select(QStringLiteral("SELECT NSRID,SDYF FROM %1 WHERE KJYWRID=? AND %2=? AND NSRID<>?")
                       .arg(m_source.table, QLatin1String(m_source.kind.columns.first())),
                   {m_month.company, key, nsrid});
        // Goes on past users whose policies are left over, as a later row may belong to someone
        // who really uses the key.
        for (; !users->Eof(); users->Next()) {
            if (const QString user = users->Record()->Value(0)->AsText();
                !IsLeftOver(user, users->Record()->Value(1)->AsText()))
                return user;
        }
        return QString();
    };
}

// Reads the users of all keys at once, so that checking a whole month doesn't need a query for
// each policy. The answer is a snapshot and doesn't see later writes.
TInsuranceManager::OtherUser TInsuranceManager::ReadAll() const
{
    QMultiHash<QString, QString> users;
    // Every month but the loaded one becomes NULL, which lets DISTINCT merge them: a person with
    // the same key in twelve months gives two rows at most.
    const Ref<IDBQuery> stored =
        Select(QStringLiteral("SELECT DISTINCT %2,NSRID,CASE SDYF WHEN ?2 THEN SDYF END FROM %1 WHERE KJYWRID=?1")
                   .arg(m_source.table, QLatin1String(m_source.kind.columns.first())),
               {m_month.company, m_month.month});
    for (IDBRecord *const row = stored->Record(); !stored->Eof(); stored->Next()) {
        if (const QString user = row->Value(1)->AsText(); !IsLeftOver(user, row->Value(2)->AsText()))
            users.insert(row->Value(0)->AsText(), user);
    }
    return [users](const QString &key, const QString &nsrid) {
        // Entries with the same key lie next to each other in a QMultiHash, so the loop can stop
        // at the first other key.
        for (auto user = users.constFind(key); user != users.cend() && user.key() == key; ++user) {
            if (*user != nsrid)
                return *user;
        }
        return QString();
    };
}

// Returns the first fault found. Within a row, the fields are checked before the owner, and the
// owner before a repeat, so otherUser isn't asked about a row that is already faulty.
std::optional<InsuranceFault> TInsuranceManager::CheckRows(const TInsuranceSummary &summary, const OtherUser &otherUser,
                                                           const QList<int> &lines) const
{
    const InsuranceKind &kind = m_source.kind;
    const QDate lastDay = GetBaseFuncs()->PeriodLastDay(summary.SDYF());
    QSet<QString> keys;
    for (int index = 0; index < summary.GetItems()->GetCount(); ++index) {
        const IInsuranceItem &item = *summary.GetItems()->GetItem(index);
        const QString key = kind.keyOf(item);
        std::optional<InsuranceFault> fault = kind.findFault(item, lastDay);
        if (!fault && kind.hasOwner) {
            if (const QString other = otherUser(key, summary.NSRID()); !other.isEmpty()) {
                const INsrItem *const person = FindItemPerson(other);
                fault = {QString::fromLatin1(kind.columns.first()),
                         QStringLiteral("税优识别码[%1]已经被 [%2] 使用，请检查。")
                             .arg(key, person ? person->XM() : QString())};
            }
        }
        if (!fault && keys.contains(key))
            fault = {QString::fromLatin1(kind.columns.first()), kind.repeated(item)};
        if (fault)
            return InsuranceFault{fault->field,
                                  QStringLiteral("第%1行").arg(lines.value(index, index + 1)) + fault->message};
        keys.insert(key);
    }
    return std::nullopt;
}

std::optional<TInsuranceManager::Finding>
TInsuranceManager::Check(const TInsuranceSummary &summary, const OtherUser &otherUser, const QList<int> &lines) const
{
    if (const auto fault = CheckRows(summary, otherUser, lines))
        return Finding{*fault};
    const Money total = summary.GetTotal();
    // The total has to match the income rows exactly before any limit is looked at.
    if (total != summary.Amount()) {
        return Finding{{{},
                        QStringLiteral("本期扣除金额合计【%1】元与申报表中的扣除金额【%2】元不一致，请修改。")
                            .arg(total.ToText(), summary.Amount().ToText())}};
    }
    // The kind is recognised by its address, so m_source.kind has to refer to
    // InsuranceKind::Health itself, not to a copy.
    if (&m_source.kind == &InsuranceKind::Health) {
        const Money limit = GetZHCSCodeDict()->GetSYJKBXKCSX();
        if (total > limit) {
            // Marked as a warning: CheckSummary returns 1 for it, and GetCanDeclare lets it pass.
            return Finding{{{},
                            QStringLiteral("您当前所得月份填写的商业健康保险费为【%1】，已超上限【%2】，请注意。")
                                .arg(total.ToText(), limit.ToText())},
                           true};
        }
        return std::nullopt;
    }
    Money premiums;
    for (int index = 0; index < summary.GetItems()->GetCount(); ++index)
        premiums += summary.GetItems()->GetItem(index)->NDBF();
    // This limit depends on the person's income and on the sum of NDBF over all policies, so it
    // can't be checked row by row.
    const Money limit = PensionInsuranceLimit(summary.Income(), premiums);
    if (total <= limit)
        return std::nullopt;
    return Finding{
        {{}, QStringLiteral("本月税延养老保险扣除上限为%1，您填写的值已超上限，请注意。").arg(limit.ToText())}};
}

// Gives 0 when all is well, 1 for a warning and -1 for a fault. The field stays empty when the
// finding concerns the total and not a single column.
ResultCode TInsuranceManager::CheckSummary(IInsuranceSummary *summary, QString &field)
{
    return Run("CheckSummary", -1, [&] {
        field.clear();
        m_error->Clear();
        const auto finding = Check(dynamic_cast<const TInsuranceSummary &>(Given(summary)), AskForEach());
        if (!finding)
            return 0;
        field = finding->fault.field;
        m_error->SetError(ecMessage, finding->fault.message);
        return finding->isWarning ? 1 : -1;
    });
}

bool TInsuranceManager::GetCanDeclare()
{
    return Run("GetCanDeclare", false, [&] {
        LoadIfNeeded();
        m_error->Clear();
        PaintNowAndThen();
        // The empty function is never called, because without required persons the loop below
        // doesn't run.
        const OtherUser otherUser = m_required->GetCount() > 0 ? ReadAll() : OtherUser();
        QStringList faults;
        for (int index = 0; index < m_required->GetCount(); ++index) {
            const auto &summary = *m_required->At<TInsuranceSummary>(index);
            const INsrItem *const person = summary.GetNsr();
            QString fault;
            // A person without any entries gets this plain message in place of one about totals
            // that don't match.
            if (summary.GetTXZT() == fsUnfilled)
                fault = m_source.name + QStringLiteral("附表未填写。");
            else if (const auto finding = Check(summary, otherUser); finding && !finding->isWarning)
                fault = finding->fault.message;
            if (!fault.isEmpty())
                faults += QStringLiteral("【%1:%2】%3")
                              .arg(person ? person->XM() : summary.NSRID(), person ? person->ZZHM() : QString(), fault);
            PaintNowAndThen(); // behind the last use of the row, which may be loaded anew meanwhile
        }
        if (faults.isEmpty())
            return true;
        // The faults of all persons are collected first, so the user sees them together and not
        // one at a time.
        GiveResultFile(faults.join(QStringLiteral("\r\n")), m_error.Get());
        return false;
    });
}

void TInsuranceManager::Save(IInsuranceSummarys &summarys, bool onlyRemove, IProgressView *progress)
{
    constexpr int quietCount = 100;
    RequireOpenMonth();
    m_error->Clear();
    const int count = summarys.GetCount();
    // Up to 100 summaries are saved without showing progress.
    Steps steps(count > quietCount ? progress : nullptr, QStringLiteral("正在保存[%1/%2]"), count);
    const Ref<IDBCommand> remove = GlobalDKDJMechanism()->NewCommand();
    const QByteArrayList own = m_source.kind.columns + QByteArrayList{"NDBF", "YDBF", "BQKCJE"};
    QStringList columns{QStringLiteral("KJYWRID"), QStringLiteral("SDYF"), QStringLiteral("NSRID")};
    for (const QByteArray &column : own)
        columns += QString::fromLatin1(column);
    RowWriter items(GlobalDKDJMechanism(), m_source.table, columns, TInsuranceItem::Table(), {}, RowWriter::InCents);
    // Asked before the write, which changes the version itself. It tells whether m_policies was up
    // to date until now.
    bool knowsPolicies = m_policiesOf == PoliciesNow();
    AsOne([&] {
        for (int index = 0; index < count; ++index) {
            steps.MoveTo(index);
            const IInsuranceSummary &summary = *summarys.GetItem(index);
            // The old policies go first, so saving a summary without items leaves the person with
            // none.
            Execute(remove.Get(),
                    QStringLiteral("DELETE FROM %1 WHERE KJYWRID=? AND SDYF=? AND NSRID=?").arg(m_source.table),
                    {summary.KJYWRID(), summary.SDYF(), summary.NSRID()});
            for (int row = 0; !onlyRemove && row < summary.GetItems()->GetCount(); ++row) {
                auto &item = dynamic_cast<TInsuranceItem &>(*summary.GetItems()->GetItem(row));
                // Items take company, month and person from their summary, so those entered anew
                // or copied from elsewhere land under the right key.
                item.SetKJYWRID(summary.KJYWRID());
                item.SetSDYF(summary.SDYF());
                item.SetNSRID(summary.NSRID());
                Require(items.Insert(item), items);
            }
        }
    });
    // Runs only after the writes have gone through, so a failed save leaves the loaded lists as
    // they were.
    for (int index = 0; index < count; ++index) {
        IInsuranceSummary &summary = *summarys.GetItem(index);
        if (IncomeMonth{summary.KJYWRID(), summary.SDYF()} != m_month)
            continue;
        TInsuranceSummary *const shown = m_required->Find(summary.NSRID());
        // The policies of a person who isn't shown are not updated here, so after such a save they
        // have to be read again.
        knowsPolicies = knowsPolicies && shown;
        if (onlyRemove && shown)
            shown->GetItems()->Clear();
        else if (shown && shown != &summary)
            shown->AssignFrom(&summary);
    }
    // Notes the version that this write produced. Otherwise the next load would read back what is
    // already known.
    if (knowsPolicies)
        m_policiesOf = PoliciesNow();
    KeepLoaded();
}

ResultCode TInsuranceManager::SaveObject(IInsuranceSummary *summary, IProgressView *progress)
{
    return Run("SaveObject", -1, [&] {
        const auto one = MakeRef<TInsuranceSummarys>();
        one->Add(&Given(summary));
        Save(*one, false, progress);
        return 0;
    });
}

ResultCode TInsuranceManager::SaveObjects(IInsuranceSummarys *summarys, const QString &params, IProgressView *progress)
{
    return Run("SaveObjects", -1, [&] {
        Save(Given(summarys), OnlyRemoves(params), progress);
        return 0;
    });
}

ResultCode TInsuranceManager::DeleteInvalidData()
{
    return Run("DeleteInvalidData", -1, [&] {
        LoadIfNeeded();
        Save(*m_invalid, true, nullptr);
        // Cleared only now, since Save walks through this very list.
        m_invalid->Clear();
        return 0;
    });
}
