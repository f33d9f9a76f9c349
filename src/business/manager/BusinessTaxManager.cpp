/*
 * Loads, builds, computes and stores the declaration of a company and its investors for one
 * period. Load fills the rows from the tables, whereas Build and Match work from the authority's
 * assessment; all of them use AttachRecords to bring in what has been declared. ComputeRow keeps a
 * failed computation in the row, and Save refuses to insert such a row. Save removes each row that
 * isn't unchanged and inserts the changed ones afresh. m_form supplies the table names, value
 * tables and report number, and failures inside are raised as a Refusal.
 */
#include "BusinessTaxManager.h"

#include "frame/RowReader.h"
#include "frame/services/Business.h"
#include "frame/services/ScheduleManager.h"
#include "frame/services/TaxNsrManager.h"

#include <QDate>

// A manager answers 0 for success. Anything else becomes a Refusal made from its error info, so
// the reason has to come from the manager that was called.
void Require(int result, const IErrorInfo *reason)
{
    if (result != 0)
        throw Refusal(reason);
}

TBusinessInvestor &TBusinessTaxManager::AsRow(IBusinessInvestor *row)
{
    if (!row)
        throw Refusal(ecNone, {});
    return dynamic_cast<Row &>(*row);
}

// A null list gives an empty vector. The pointers own nothing, so they may be used only while
// something else keeps the rows.
std::vector<TBusinessInvestor *> TBusinessTaxManager::RowsOf(const IItems *rows)
{
    std::vector<Row *> found;
    for (int index = 0; rows && index < rows->GetCount(); ++index)
        found.push_back(rows->At<Row>(index));
    return found;
}

void TBusinessTaxManager::RequirePeriod(const QString &skssqq, const QString &skssqz)
{
    if (skssqq.isEmpty() || skssqz.isEmpty())
        throw Refusal(ecNone, {});
}

// Loading

bool TBusinessTaxManager::ReadCompany(IBusinessCompany &company, const QString &skssqq, const QString &skssqz) const
{
    const Ref<IDBQuery> query = Select(QStringLiteral("SELECT * FROM %1 WHERE KJYWRID=? AND SKSSQQ=? AND SKSSQZ=?")
                                           .arg(QLatin1StringView(m_form.company)),
                                       {GlobalKjywrInfo()->KJYWRID(), skssqq, skssqz}, ecMessage,
                                       QStringLiteral("查询%1企业信息失败。").arg(m_form.name));
    if (query->Eof())
        return false;
    RowReader(query.Get(), m_form.companyValues()).Read(dynamic_cast<TBusinessObject &>(company));
    return true;
}

std::vector<Ref<TBusinessInvestor>> TBusinessTaxManager::ReadRows(const QString &sql,
                                                                  std::initializer_list<DBValue> values) const
{
    const Ref<IDBQuery> query =
        Select(sql, values, ecMessage, QStringLiteral("查询%1投资者信息失败。").arg(m_form.name));
    std::vector<Ref<Row>> rows;
    for (const RowReader reader(query.Get(), m_form.investorValues()); !query->Eof(); query->Next()) {
        const Ref<Row> row = NewRow();
        reader.Read(*row);
        // Set after Read, so that Save passes over the row until something changes it.
        row->SetUPDATESTATUS(rsUnchanged);
        rows.push_back(row);
    }
    return rows;
}

// Rows() is cleared only when the new rows and their parts have been read, so a refusal before
// that leaves the former rows standing. AttachRecords works on Rows() and therefore comes last.
void TBusinessTaxManager::Load(const QString &skssqq, const QString &skssqz)
{
    RequirePeriod(skssqq, skssqz);
    ReadCompany(Company(), skssqq, skssqz);
    // The LEFT JOIN keeps an investor without a record in KRV_SCJY_SBZB, with 0 for SBLX and 1 for
    // SBZT. The placeholder for BBLB stands in the join, ahead of those in WHERE, so m_form.report
    // must be the first value.
    std::vector<Ref<Row>> rows =
        ReadRows(QStringLiteral(
                     "SELECT t.*, IFNULL(s.SBLX,0) AS SBLX, IFNULL(s.SBZT,1) AS SBZT FROM %1 t LEFT JOIN "
                     "KRV_SCJY_SBZB s ON s.KJYWRID=t.KJYWRID AND s.NSRID=t.NSRID AND s.SKSSQQ=t.SKSSQQ AND "
                     "s.SKSSQZ=t.SKSSQZ AND s.BBLB=? WHERE t.KJYWRID=? AND t.SKSSQQ=? AND t.SKSSQZ=? ORDER BY t.ROWID")
                     .arg(QLatin1StringView(m_form.investors)),
                 {m_form.report, GlobalKjywrInfo()->KJYWRID(), skssqq, skssqz});
    // Rows move in the table when they are stored again; here they stay in the register's order.
    const INsrItems &persons = *GetTaxNsrManager()->GetAllNsrItems();
    std::ranges::stable_sort(rows, {}, [&](const Ref<Row> &row) { return persons.IndexOfNSRID(row->NSRID()); });
    LoadParts(rows, skssqq, skssqz);
    Rows().Clear();
    for (const Ref<Row> &row : rows)
        Rows().Add(row.Get());
    AttachRecords();
}

void TBusinessTaxManager::LoadParts(const std::vector<Ref<Row>> &rows, const QString &skssqq,
                                    const QString &skssqz) const
{
    // Each to its investor; what belongs to nobody in the declaration isn't shown.
    const auto share = [&](const IItems &parts, auto listOf) {
        // The first row with the part's NSRID takes it and the search ends, so a part never lands
        // in two lists. With rows for A and B and parts of B, A and B, A's list gets one part and
        // B's gets two, in the order in which they were read.
        for (int index = 0; index < parts.GetCount(); ++index) {
            IAttachedRow *const part = parts.At<IAttachedRow>(index);
            for (const Ref<Row> &row : rows) {
                if (row->NSRID() == part->NSRID()) {
                    listOf(*row)->Add(part);
                    break;
                }
            }
        }
    };
    IJMSXManager &reductions = *GetJMSXManager();
    ISYJKBXManager &policies = *GetSYJKBXManager();
    ISYYLBXManager &accounts = *GetSYYLBXManager();
    Ref<IJMSXItems> reductionRows;
    Require(reductions.LoadJMSXItems(skssqq, skssqz, m_form.report, reductionRows), reductions.GetErrorInfo());
    share(*reductionRows, [](Row &row) { return row.GetJMSXItems(); });
    Ref<ISYJKBXItems> policyRows;
    Require(policies.LoadSYJKBXItems(skssqq, skssqz, m_form.report, policyRows), policies.GetErrorInfo());
    share(*policyRows, [](Row &row) { return row.GetSYJKBXItems(); });
    Ref<ISYYLBXItems> accountRows;
    Require(accounts.LoadSYYLBXItems(skssqq, skssqz, m_form.report, accountRows), accounts.GetErrorInfo());
    share(*accountRows, [](Row &row) { return row.GetSYYLBXItems(); });

    for (const Ref<Row> &row : rows) {
        Ref<ISSXDItem> treaty;
        Require(reductions.LoadSSXDItem(row->NSRID(), skssqq, skssqz, m_form.report, treaty),
                reductions.GetErrorInfo());
        row->GetSSXDItem()->AssignFrom(treaty.Get());
        LoadDonations(*row);
    }
}

// The row must have its NSRID and period by now, since the schedule is looked up by them. The
// period's texts are parsed as ISO dates, yyyy-MM-dd.
void TBusinessTaxManager::LoadDonations(Row &row) const
{
    IKRV_ScheduleManager &schedules = *GetScheduleManager();
    Ref<IDonationSchedule> schedule;
    Require(schedules.Load(schedule, m_form.donations, row.NSRID(), QDate::fromString(row.SKSSQQ(), Qt::ISODate),
                           QDate::fromString(row.SKSSQZ(), Qt::ISODate)),
            schedules.GetErrorInfo());
    row.GetScheduleItem()->AssignFrom(schedule.Get());
}

// Records of what was declared

Ref<ISCJYDeclareInfos> TBusinessTaxManager::RecordsOf(const Row &row) const
{
    ISCJYDecFeedManager &manager = *GetSCJYDecFeedManager();
    const Ref<ISCJYDeclareCondition> condition = manager.NewCondition();
    condition->SetBBLB(m_form.report);
    condition->SetSKSSQQ(row.SKSSQQ());
    condition->SetSKSSQZ(row.SKSSQZ());
    Ref<ISCJYDeclareInfos> records;
    Require(manager.QueryDeclareInfos(records, condition.Get()), manager.GetErrorInfo());
    return records;
}

// One query by the first row's period serves all rows, so they have to share that period. A row
// without a record keeps its SBZT and SBLX and is given null as its declare info.
void TBusinessTaxManager::AttachRecords()
{
    const std::vector<Row *> rows = RowsOf(&Rows());
    if (rows.empty())
        return;
    const Ref<ISCJYDeclareInfos> records = RecordsOf(*rows.front());
    for (Row *row : rows) {
        ISCJYDeclareInfo *const record = records->FindByNSRID(row->NSRID());
        if (record) {
            row->SetSBZT(record->SBZT());
            row->SetSBLX(record->SBLX());
        }
        row->SetDeclareInfo(record);
    }
}

// The rows mustn't be empty, since the first one gives the period; Save checks that. A deleted row
// with a record has it deleted, and a changed row without one gets a new open record. A changed
// row whose record is known adds nothing here.
void TBusinessTaxManager::SaveRecords(const std::vector<Row *> &rows) const
{
    ISCJYDecFeedManager &manager = *GetSCJYDecFeedManager();
    const Ref<ISCJYDeclareInfos> records = RecordsOf(*rows.front()), made = manager.NewDeclareInfos(),
                                 gone = manager.NewDeclareInfos();
    for (Row *row : rows) {
        ISCJYDeclareInfo *const known = records->FindByNSRID(row->NSRID());
        if (known && row->HasBeen(rsDeleted))
            gone->Add(known);
        if (known || !row->HasBeen(rsChanged))
            continue;
        const Ref<ISCJYDeclareInfo> record = manager.NewDeclareInfo();
        record->SetBBLB(m_form.report);
        record->SetNSRID(row->NSRID());
        record->SetSKSSQQ(row->SKSSQQ());
        record->SetSKSSQZ(row->SKSSQZ());
        record->SetSBLX(row->SBLX());
        record->SetSBZT(bsOpen);
        row->SetDeclareInfo(record.Get());
        made->Add(record.Get());
    }
    Require(manager.SaveDeclareInfos(made.Get()), manager.GetErrorInfo());
    Require(manager.DeleteDeclareInfos(gone.Get()), manager.GetErrorInfo());
}

// Saving

static RowWriter Writer(const char *table, const PropertyTable &values, const QStringList &without,
                        const QStringList &key)
{
    // KJYWRID leads both the columns and the key and is set once on the writer, so what is written
    // or removed through it is tied to the current KJYWRID, whatever the row holds.
    RowWriter writer(GlobalDKDJMechanism(), QString::fromLatin1(table),
                     QStringList{"KJYWRID"} + ColumnsOf(values, without), values, QStringList{"KJYWRID"} + key,
                     RowWriter::InCents);
    writer.SetValue(QStringLiteral("KJYWRID"), GlobalKjywrInfo()->KJYWRID());
    return writer;
}

void TBusinessTaxManager::SaveCompany() const
{
    RowWriter writer = Writer(m_form.company, m_form.companyValues(), m_form.derived, {"SKSSQQ", "SKSSQZ"});
    RequireStored(writer.Replace(dynamic_cast<const TBusinessObject &>(Company())), writer,
                  QStringLiteral("保存预缴申报企业信息失败。"));
}

// SBZT and SBLX are left out because they are kept with the declare record, from which Load joins
// them in. UPDATESTATUS is set anew after each reading, so it isn't stored either.
static RowWriter InvestorWriter(const BusinessForm &form)
{
    return Writer(form.investors, form.investorValues(), {"SBZT", "SBLX", "UPDATESTATUS"},
                  {"NSRID", "SKSSQQ", "SKSSQZ"});
}

// An empty list is refused, but one in which every row is unchanged still stores the company's
// part. Removing and inserting happen within AsOne, so a failure at any step can't leave a row
// removed and not stored again.
void TBusinessTaxManager::Save(const IItems *rows)
{
    const std::vector<Row *> all = RowsOf(rows);
    if (all.empty())
        throw Refusal(ecNone, {});
    std::vector<Row *> changed;
    std::ranges::copy_if(all, std::back_inserter(changed), [](Row *row) { return !row->HasBeen(rsUnchanged); });
    AsOne([&] {
        SaveCompany();
        for (Row *row : changed) {
            // Comes first, because RemoveRow and StoreRow reach the stored data by the row's key.
            row->GiveKey(m_form.report);
            RemoveRow(*row);
            if (row->HasBeen(rsChanged))
                StoreRow(*row);
        }
        if (!changed.empty())
            SaveRecords(changed);
    });
    // Reached only when AsOne has gone through, so a failed save leaves the treaties in memory as
    // they were.
    for (const Row *row : changed) { // a treaty that is deleted now reduces nothing any more
        if (row->GetSSXDItem()->UPDATESTATUS() == rsDeleted)
            row->GetSSXDItem()->AssignFrom(MakeRef<TSSXDItem>().Get());
    }
}

void TBusinessTaxManager::RemoveRow(Row &row) const
{
    RowWriter writer = InvestorWriter(m_form);
    RequireStored(writer.Remove(row), writer, QStringLiteral("删除投资者信息失败。"));
    const QString from = row.SKSSQQ(), to = row.SKSSQZ(), nsrid = row.NSRID();
    IJMSXManager &reductions = *GetJMSXManager();
    Require(reductions.DeleteJMSX(from, to, m_form.report, nsrid), reductions.GetErrorInfo());
    Require(GetSYJKBXManager()->DeleteSYJKBX(from, to, m_form.report, nsrid), GetSYJKBXManager()->GetErrorInfo());
    Require(GetSYYLBXManager()->DeleteSYYLBX(from, to, m_form.report, nsrid), GetSYYLBXManager()->GetErrorInfo());
    // A row that was built anew has no treaty: what is stored belonged to the one before.
    if (row.HasBeen(rsDeleted) || row.GetSSXDItem()->NSRID().isEmpty())
        Require(reductions.DeleteSSXD(from, to, m_form.report, nsrid), reductions.GetErrorInfo());
    // A row that stays goes on to StoreRow, which saves its own schedule. Only a deleted one needs
    // an empty schedule saved in its place, and without an NSRID there is nobody to save it for.
    if (!row.HasBeen(rsDeleted) || nsrid.isEmpty())
        return;
    const Ref<IDonationSchedule> none = GetScheduleManager()->NewSchedule(); // the row keeps its own, should this fail
    none->SetNSRID(nsrid);
    none->SetPeriod(QDate::fromString(from, Qt::ISODate), QDate::fromString(to, Qt::ISODate));
    Require(GetScheduleManager()->Save(none.Get(), m_form.donations), GetScheduleManager()->GetErrorInfo());
}

void TBusinessTaxManager::StoreRow(Row &row) const
{
    // RemoveRow has already run for this row. The Refusal leaves AsOne, so that removal doesn't
    // stand.
    if (!row.failure.isEmpty())
        throw Refusal(ecMessage, QStringLiteral("%1 计算税款失败，原因为：%2").arg(NameOf(row), row.failure));
    RowWriter writer = InvestorWriter(m_form);
    RequireStored(writer.Insert(row), writer, QStringLiteral("保存投资者信息失败。"));
    // The attached lists, the treaty and the schedule belong to an NSRID, so a row without one is
    // done here.
    if (row.NSRID().isEmpty())
        return;
    IJMSXManager &reductions = *GetJMSXManager();
    Require(reductions.SaveJMSX(row.GetJMSXItems()), reductions.GetErrorInfo());
    Require(GetSYJKBXManager()->SaveSYJKBX(row.GetSYJKBXItems()), GetSYJKBXManager()->GetErrorInfo());
    Require(GetSYYLBXManager()->SaveSYYLBX(row.GetSYYLBXItems()), GetSYYLBXManager()->GetErrorInfo());
    Require(reductions.SaveSSXD(row.GetSSXDItem()), reductions.GetErrorInfo());
    Require(GetScheduleManager()->Save(row.GetScheduleItem(), m_form.donations), GetScheduleManager()->GetErrorInfo());
}

// The authority's assessment

TBusinessTaxManager::Assessment TBusinessTaxManager::Ask(const QString &skssqq, const QString &skssqz)
{
    IHDXXManager &manager = *GetHDXXManager();
    Assessment assessment;
    Require(manager.QueryEnterpriseHDXX(skssqq, skssqz, GlobalKjywrInfo()->KJYWRID(), assessment.company),
            manager.GetErrorInfo());
    Require(QueryInvestors(skssqq, skssqz, assessment.investors), manager.GetErrorInfo());
    return assessment;
}

Ref<TBusinessInvestor> TBusinessTaxManager::NewRowOf(const QString &skssqq, const QString &skssqz,
                                                     IHDXXTZZItem *investor) const
{
    const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(investor->NSRID());
    // Somebody who isn't in the register gives an empty Ref, and both callers then skip the
    // investor.
    if (!person)
        return {};
    const Ref<Row> row = NewRow();
    row->SetNSRID(person->NSRID());
    row->SetSKSSQQ(skssqq);
    row->SetSKSSQZ(skssqz);
    row->SetFPBL(investor->FPBL());
    row->GetHDXXTZZItem()->AssignFrom(investor);
    row->SetSBZT(bsOpen);
    LoadDonations(*row);
    return row;
}

// The assessment, the new rows and the earlier shares are fetched before Begin, so a refusal up to
// there leaves the declaration in memory as it was. Only then are the old rows dropped.
void TBusinessTaxManager::Build(const QString &skssqq, const QString &skssqz)
{
    RequirePeriod(skssqq, skssqz);
    const Assessment assessment = Ask(skssqq, skssqz);
    std::vector<Ref<Row>> rows;
    for (int index = 0; index < assessment.investors->GetCount(); ++index) {
        if (const Ref<Row> row = NewRowOf(skssqq, skssqz, assessment.investors->GetItem(index)))
            rows.push_back(row);
    }
    if (assessment.company->QYLX() == 3) { // they go on sharing as they did
        Ref<IYJSBTZZItems> last;
        if (!GetYJSBManager()->GetLastFilledYJSBTZZItems(last))
            throw Refusal(GetYJSBManager()->GetErrorInfo());
        for (const Ref<Row> &row : rows) {
            // An investor missing from the last filled list keeps the FPBL of the assessment.
            // Where the assessment has 40 and the earlier list 50, the row ends with 50.
            if (const IYJSBTZZItem *const before = last->FindByNSRID(row->NSRID()))
                row->SetFPBL(before->FPBL());
        }
    }
    Begin(*assessment.company);
    Company().SetSKSSQQ(skssqq);
    Company().SetSKSSQZ(skssqz);
    Company().SetQYLX(assessment.company->QYLX());
    Rows().Clear();
    for (const Ref<Row> &row : rows)
        Rows().Add(row.Get());
    // Comes before the loop, which asks SBLock, because it gives the rows their record, SBZT and
    // SBLX. An Error in one row's computation is kept in that row, so the others are still
    // computed.
    AttachRecords();
    for (const Ref<Row> &row : rows) {
        if (!row->SBLock())
            ComputeRow(*row);
        row->SetUPDATESTATUS(row->SBLock() ? rsUnchanged : rsChanged); // what was declared stays as it is stored
    }
}

void TBusinessTaxManager::AddInvestors(const QString &skssqq, const QString &skssqz, const IHDXXTZZItems &investors)
{
    for (int index = 0; index < investors.GetCount(); ++index) {
        IHDXXTZZItem *const investor = investors.GetItem(index);
        // Read afresh in each round, so that an investor whom the list names twice is found the
        // second time and not added again.
        const std::vector<Row *> rows = RowsOf(&Rows());
        // A blank NSRID matches no row, else two investors without one would end up in the same
        // row. A row that is known takes over only the assessment's item; its FPBL and figures
        // stay.
        const auto known = std::ranges::find_if(
            rows, [&](const Row *row) { return !investor->NSRID().isEmpty() && row->NSRID() == investor->NSRID(); });
        if (known != rows.end()) {
            (*known)->GetHDXXTZZItem()->AssignFrom(investor);
        } else if (const Ref<Row> row = NewRowOf(skssqq, skssqz, investor)) {
            ComputeRow(*row);
            row->SetUPDATESTATUS(rsChanged);
            Rows().Add(row.Get());
        }
    }
}

// Checks the declaration in memory against a fresh assessment. The answer is 0 if Holds accepts
// the company. Otherwise the declaration is built anew when no row was locked, and when one was,
// the rows are kept and AnswerChange gives the answer.
int TBusinessTaxManager::Match(const QString &skssqq, const QString &skssqz,
                               const std::function<void(const IHDXXTZZItems &)> &look)
{
    RequirePeriod(skssqq, skssqz);
    Assessment assessment;
    try {
        assessment = Ask(skssqq, skssqz);
    } catch (const Refusal &refusal) {
        throw Refusal(ecMessage, QStringLiteral("查询核定信息失败，失败原因【%1】").arg(refusal.Message()));
    }
    if (look)
        look(*assessment.investors);
    // Asked before AddInvestors, so that it concerns the rows as they stood before the assessment
    // was merged in.
    const bool anyLocked = AnyLocked();
    AddInvestors(skssqq, skssqz, *assessment.investors);
    if (Holds(*assessment.company)) {
        AttachRecords();
        return 0;
    }
    if (!anyLocked) {
        // Build asks for the assessment again and replaces all rows, including those that
        // AddInvestors has just added.
        Build(skssqq, skssqz);
        return Say(1, QStringLiteral("由于核定信息发生变化，需要重新填写当前属期的报表。"));
    }
    AttachRecords();
    return AnswerChange(skssqz);
}

int TBusinessTaxManager::AnswerChange(const QString &)
{
    return Say(
        1, QStringLiteral("当前税款所属期核定信息发生变化，若需要采用新的核定信息，请先启动更正并重新进入当前菜单。"));
}

bool TBusinessTaxManager::AnyLocked() const
{
    return std::ranges::any_of(RowsOf(&Rows()), [](const Row *row) { return row->SBLock(); });
}

ResultCode TBusinessTaxManager::InitByHDXX(const QString &skssqq, const QString &skssqz)
{
    return Do("InitByHDXX", [&] {
        Build(skssqq, skssqz);
        return 0;
    });
}

// Tax

void TBusinessTaxManager::ComputeRow(Row &row)
{
    const auto figures = [&row] {
        QStringList texts;
        for (int index = 0; index < row.GetPropCount(); ++index)
            texts += row.GetPropValue(index);
        return texts;
    };
    // Taken before GiveKey and Compute and compared as text at the end, so a change in any
    // property counts, while a computation that gives the same values doesn't mark the row.
    const QStringList before = figures();
    row.GiveKey(m_form.report);
    row.failure.clear();
    try {
        Compute(row);
    } catch (const Error &error) {
        // Kept for the callers to judge: CalculateTax collects the failures,
        // CalculateTaxForTZZItem refuses at once, and StoreRow won't insert the row.
        row.failure = error.Message();
    }
    if (figures() != before) // else what is stored wouldn't fit the company's part
        row.MarkChanged();
}

ResultCode TBusinessTaxManager::CalculateTaxForTZZItem(IBusinessInvestor *row)
{
    return Do("CalculateTaxForTZZItem", [&] {
        Row &computed = AsRow(row);
        ComputeRow(computed);
        if (!computed.failure.isEmpty())
            throw Refusal(ecMessage, computed.failure);
        return 0;
    });
}

ResultCode TBusinessTaxManager::CalculateTax()
{
    return Do("CalculateTax", [&] {
        ComputeCompany();
        QString failures;
        // All unlocked rows are computed before anything is refused, so one message names every
        // failure. A deleted row is computed too, but its failure isn't reported.
        for (Row *row : RowsOf(&Rows())) {
            if (row->SBLock())
                continue;
            ComputeRow(*row);
            if (!row->failure.isEmpty() && !row->HasBeen(rsDeleted))
                failures += QStringLiteral("\n\r%1 计算税款失败，原因为：%2").arg(NameOf(*row), row->failure);
        }
        if (!failures.isEmpty())
            throw Refusal(ecMessage, failures);
        return 0;
    });
}

void TBusinessTaxManager::TakeRate(Row &row) const
{
    // A negative YNSSDE becomes zero before the rate is looked up. The tax is rounded to cents
    // once, at the end: 100000 at a rate of 0.1 with 1500 to subtract gives 10000 - 1500 = 8500.
    row.SetYNSSDE(std::max(Money(), row.YNSSDE()));
    const auto rate = TSLXXManager::GetSLAndSSKCSByYNSSDE(row.YNSSDE(), MonthOf(row.SKSSQZ()));
    row.SetSL(rate.sl);
    row.SetSSKCS(rate.sskcs);
    row.SetYNSE(ToCents(Exact(row.YNSSDE()) * Exact(rate.sl) - Exact(rate.sskcs)));
}

void TBusinessTaxManager::TakeReductions(Row &row) const
{
    // The list's total is taken after CalcGtgshGbzs, which is handed the same list and answers -1
    // when it fails. With 300 in the list and 200 from the treaty, JMSE becomes 500.
    const Money treaty = row.GetSSXDItem()->JMSE();
    if (GetJMSXManager()->CalcGtgshGbzs(row.GetJMSXItems(), row.YNSSDE(), treaty) == -1)
        throw Refusal(GetJMSXManager()->GetErrorInfo());
    row.SetJMSE(row.GetJMSXItems()->GetTotal() + treaty);
}

Money TBusinessTaxManager::DonationBase(const Row &row) const
{
    // Rounded to four places and then kept from falling below zero. A share of 50000 with 20000
    // deducted gives 30000; with 60000 deducted it gives 0.
    const Unrounded left = ProfitShare(row) - Exact(row.Deducted());
    return std::max(Money(), Money::FromDouble(RoundTo(4, static_cast<double>(left))));
}

void TBusinessTaxManager::Credit(Row &row) const
{
    // These three figures decide whether the row has to be stored again. A deleted row keeps its
    // status even if they differ, so that Save still removes it.
    const auto figures = [&] { return std::tuple(row.SJYuJ(), row.SJYJ(), row.GetPropValueByName("HXZGYJSE")); };
    const auto before = figures();
    const auto credit =
        TYJXXManager::CalculateYYJSE(row.SBLX(), *row.GetYJXXItem(), row.YNSE(), row.JMSE(), row.FPBL());
    row.SetSJYJ(credit.sjyj);
    row.SetSJYuJ(credit.sjyuj);
    row.SetYYJSE(credit.yyjse);
    row.SetPropValueByName("HXZGYJSE", row.GetYJXXItem()->HXZGYJSE().ToText()); // which only one of the forms has
    if (figures() != before && !row.HasBeen(rsDeleted))
        row.SetUPDATESTATUS(rsChanged);
}

ResultCode TBusinessTaxManager::DownloadYJXX(const QString &skssqq, const QString &skssqz, IItems *rows,
                                             IProgressView *progress)
{
    return Do("DownloadYJXX", [&] {
        RequirePeriod(skssqq, skssqz);
        const std::vector<Row *> all = RowsOf(rows);
        if (all.empty())
            throw Refusal(ecNone, {});
        // Pointers to the rows' own items, so the rows must stay alive during the download. The
        // loop after it reads the status from these same items.
        std::vector<IYJXXItem *> wanted;
        for (Row *row : all) {
            if (row->SBLock())
                continue;
            IYJXXItem *const item = row->GetYJXXItem();
            item->SetNSRID(row->NSRID());
            item->SetSKSSQQ(row->SKSSQQ());
            item->SetSKSSQZ(row->SKSSQZ());
            wanted.push_back(item);
        }
        if (!wanted.empty())
            TYJXXManager::DownLoadYJXX(skssqq, skssqz, wanted, m_form.ywlxDm, progress);
        for (Row *row : all) {
            // The tax itself isn't computed again: Credit takes YNSE and JMSE as the row has them,
            // so they must be up to date beforehand.
            if (row->GetYJXXItem()->UPDATESTATUS() == rsChanged)
                Credit(*row);
        }
        return 0;
    });
}
