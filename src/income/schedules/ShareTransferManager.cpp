/*
 * Loads, stores and checks the share transfers of a company's month. DoLoad matches the stored
 * records with the income rows of item 0905: matches and blank records for the rest go to
 * m_records, stored ones without an income row to m_invalid. Saving runs through Writer, which
 * replaces a record with its rows inside the caller's transaction. GetCanDeclare checks the loaded
 * records, while CheckZfbjeYzx compares sums straight from the database. Public calls run their
 * body in Run, which turns a Refusal into the result given for failure.
 */
#include "ShareTransferManager.h"

#include "frame/Ask.h"
#include "frame/RowReader.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Statements.h"

namespace {

// Used for the SELECT in DoLoad and for the writer alike, so each name has to be a column of the
// table and also a property in TGQZR_Item::Table(). The same holds for RowColumns and
// TGQZR_MXItem::Table().
const QString RecordColumns = QStringLiteral(
    "KJYWRID,SDYF,NSRID,GQZRWYID,GQZRGRSDSSBLX,BTZQYKJYWRBM,BTZQYMC,BTZQYDJXH,BTZQYZCZB,GQZRSJ,ZRSQYZMJZCJE,SSZB,ZBGJ,"
    "YYGJ,WFPLR,QTZCJE,YYGDZCDQYZRSJZCGYJZ");
const QString RowColumns =
    QStringLiteral("KJYWRID,SDYF,NSRID,GQZRWYID,CRF_ZRHTBH,CRF_GQZRFE,CRF_ZRGQZQYZGFBZ,CRF_GQZRHTXYJG,CRF_GQYZ,"
                   "CRF_XGHLSF,CRF_SFFQDYNS,CRF_BABH,CRF_BZ,SRF_SRFLX,SRF_SZSF,SRF_KJYWRBM,SRF_KJYWRMC,SRF_YGQCRFGX,"
                   "SRF_BZ");

// Both tables are keyed by company, month and income row. A record can therefore stand for its
// rows when they are deleted, as Store does.
RowWriter WriterOf(const QString &table, const QString &columns, const PropertyTable &properties)
{
    return {GlobalDKDJMechanism(), table, columns.split(u','), properties, {"KJYWRID", "SDYF", "GQZRWYID"},
            RowWriter::InCents};
}

} // namespace

// Replaces one record after another with its rows.
class TShareTransferManager::Writer {
public:
    explicit Writer(const ShareTransferSource &source)
        : m_records(WriterOf(source.table, RecordColumns, TGQZR_Item::Table())),
          m_rows(WriterOf(source.rowTable, RowColumns, TGQZR_MXItem::Table()))
    { }

    // Deletes first in either case, so a new record and a changed one take the same path. If an
    // insert fails the old rows are already gone, which is why callers hold a transaction or
    // savepoint around it.
    void Store(IGQZR_Item &record, bool remove)
    {
        const auto &stored = dynamic_cast<const TBusinessObject &>(record);
        Require(m_records.Remove(stored), m_records, ecMessage);
        Require(m_rows.Remove(stored), m_rows, ecMessage);
        if (remove)
            return;
        Require(m_records.Insert(stored), m_records, ecMessage);
        for (int index = 0; index < record.GetMXItems()->GetCount(); ++index) {
            IGQZR_MXItem *const row = record.GetMXItems()->GetItem(index);
            // The keys are taken from the record, whatever the row had. Without them DoLoad would
            // not find the row for its record again, nor would a later Remove.
            row->SetKJYWRID(record.KJYWRID());
            row->SetSDYF(record.SDYF());
            row->SetNSRID(record.NSRID());
            row->SetGQZRWYID(record.GQZRWYID());
            Require(m_rows.Insert(dynamic_cast<const TBusinessObject &>(*row)), m_rows, ecMessage);
        }
    }

private:
    RowWriter m_records;
    RowWriter m_rows;
};

TShareTransferManager::TShareTransferManager(ShareTransferSource source)
    : TMonthScheduleManager(source.manager), m_source(std::move(source))
{ }

// Month 0 stands for the current month.
bool TShareTransferManager::Init(int month, IProgressView *progress)
{
    return Run("Init", false, [&] {
        const Progress shown(progress, QStringLiteral("正在初始化，请稍候..."));
        Load(month ? QString::number(month) : IncomeMonth::Current().month, true);
        return true;
    });
}

// For example, with income rows A, B and C and stored records B and D, m_records gets B, then
// blank records for A and C, and m_invalid gets D. The blank ones are only in memory until they
// are saved.
void TShareTransferManager::DoLoad(IProgressView *)
{
    const auto ofMonth = [this](const QString &columns, const QString &table) {
        return Select(QStringLiteral("SELECT %1 FROM %2 WHERE KJYWRID=? AND SDYF=? ORDER BY ROWID").arg(columns, table),
                      {m_month.company, m_month.month}, ecMessage);
    };

    // The income rows that need a record, by their id.
    struct Source {
        QString id;
        QString nsrid;
        bool recorded = false;
    };
    std::vector<Source> sources;
    QHash<QString, int> positions;
    ITaxNsrManager *const reg = GetTaxNsrManager();
    const Ref<IDBQuery> income =
        Select(QStringLiteral("SELECT WYID,NSRID FROM %1 WHERE KJYWRID=? AND SDYF=? AND SDXM=? ORDER BY ROWID")
                   .arg(m_source.incomeTable),
               {m_month.company, m_month.month, GetSDXMCodeDict()->GetCode0905()}, ecMessage);
    for (IDBRecord *const row = income->Record(); !income->Eof(); income->Next()) {
        // An income row whose person is not in the register asks for no record. A record stored
        // for it ends up in m_invalid.
        const QString nsrid = row->Value(1)->AsText();
        if (!reg || !reg->FindNsrByID(nsrid)) // who has left since keeps what was transferred
            continue;
        // Inserted before the push_back, so the size is still the index that the new entry will
        // have: 0 for the first.
        positions.insert(row->Value(0)->AsText(), static_cast<int>(sources.size()));
        sources.push_back({row->Value(0)->AsText(), nsrid});
    }

    // Contract rows are read before the records, so that each record can take its whole list at
    // once.
    QHash<QString, Ref<TGQZR_MXItems>> rowsOfId;
    const Ref<IDBQuery> rows = ofMonth(RowColumns, m_source.rowTable);
    for (const RowReader reader(rows.Get(), TGQZR_MXItem::Table()); !rows->Eof(); rows->Next()) {
        const auto row = MakeRef<TGQZR_MXItem>();
        reader.Read(*row);
        Ref<TGQZR_MXItems> &list = rowsOfId[row->GQZRWYID()];
        if (!list)
            list = MakeRef<TGQZR_MXItems>();
        list->Add(row.Get());
    }

    const Ref<IDBQuery> records = ofMonth(RecordColumns, m_source.table);
    for (const RowReader reader(records.Get(), TGQZR_Item::Table()); !records->Eof(); records->Next()) {
        const auto record = MakeRef<TGQZR_Item>();
        reader.Read(*record);
        // The tag is the position of the income row in sources, or -1 when none asks for this
        // record.
        record->SetTag(positions.value(record->GQZRWYID(), -1));
        if (record->Tag() < 0) {
            m_invalid->Add(record.Get());
            continue;
        }
        // A record without stored rows gives null here, which SetMXItems turns into an empty list.
        record->SetMXItems(rowsOfId.value(record->GQZRWYID()).Get());
        sources[static_cast<size_t>(record->Tag())].recorded = true;
        m_records->Add(record.Get());
    }

    // The constructor has set the company already; month, income row and person are what remains
    // to identify the record.
    for (const Source &source : sources) {
        if (source.recorded)
            continue;
        const auto record = MakeRef<TGQZR_Item>();
        record->SetSDYF(m_month.month);
        record->SetGQZRWYID(source.id);
        record->SetNSRID(source.nsrid);
        m_records->Add(record.Get());
    }
}

ResultCode TShareTransferManager::SaveObject(IGQZR_Item *record, bool remove)
{
    return Run("SaveObject", -1, [&] {
        if (!record)
            throw Refusal(ecMessage, QStringLiteral("待保存数据不能为空。"));
        // Checked before the transaction is begun, so a closed month touches nothing.
        RequireOpenMonth();
        Transaction transaction(GlobalDKDJMechanism());
        Writer(m_source).Store(*record, remove);
        Commit(transaction);
        return 0;
    });
}

// Gives 0 when all were stored, 1 when some were and -1 when none was. What succeeded is kept even
// if others failed.
ResultCode TShareTransferManager::SaveObjects(IGQZR_Items *records, bool remove, IProgressView *progress)
{
    constexpr int someFailed = 1;
    return Run("SaveObjects", -1, [&] {
        const int count = records ? records->GetCount() : 0;
        if (count == 0)
            throw Refusal(ecMessage, QStringLiteral("待保存数据不能为空。"));
        RequireOpenMonth();
        Progress shown(progress, QStringLiteral("正在保存数据，请稍候..."));
        Transaction transaction(GlobalDKDJMechanism());
        Writer writer(m_source);
        int saved = 0;
        for (int index = 0; index < count; ++index) {
            // In percent: the fourth of 8 records shows 37.
            shown.MoveTo(100 * index / count);
            // The inner Run keeps a failure to its own record: it adds 0 and the loop goes on with
            // the next one.
            saved += Run("DoSave", 0, [&] {
                Savepoint record(GlobalDKDJMechanism()); // stored with all its rows or not at all
                writer.Store(*records->GetItem(index), remove);
                record.Keep();
                return 1;
            });
        }
        // Left without Commit, as there is nothing to keep.
        if (saved == 0)
            return -1;
        Commit(transaction);
        if (saved == count)
            return 0;
        // Replaces the error of the single record with the totals, such as 10 handled and 7 of
        // them stored.
        m_error->SetError(ecMessage, QStringLiteral("共处理【%1】条数据，其中成功【%2】。").arg(count).arg(saved));
        return someFailed;
    });
}

// Gathers the problems of all persons in one text instead of stopping at the first. Verify gets no
// CHECK=ALL, though, so each record contributes only its first fault.
bool TShareTransferManager::GetCanDeclare()
{
    return Run("GetCanDeclare", false, [&] {
        Load(IncomeMonth::Current().month, false);
        const QString end = QStringLiteral("\r\n");
        QString problems;
        for (int index = 0; index < m_records->GetCount(); ++index) {
            const IGQZR_Item &record = *m_records->GetItem(index);
            QString fault;
            // Asked before Verify, which would otherwise answer with a fault of the head or its
            // own wording for missing rows.
            if (record.GetMXItems()->GetCount() == 0)
                fault = QStringLiteral("个人股东股权转让信息表未填写完整，请补充完整后再进行申报。");
            else if (!record.Verify({}, fault))
                fault += QStringLiteral("。");
            if (!fault.isEmpty())
                problems += DescribePerson(record.GetNsrItem()) + fault + end;
        }
        if (!problems.isEmpty())
            problems.prepend(QStringLiteral("以下人员待填写或数据校验不通过：\r\n"));

        QStringList unneeded;
        for (int index = 0; index < m_invalid->GetCount(); ++index) {
            // A superfluous record stands in the way only while its person is in the register; for
            // those who have left nothing is said.
            if (const INsrItem *const person = m_invalid->GetItem(index)->GetNsrItem())
                unneeded.append(DescribePerson(person));
        }
        if (!unneeded.isEmpty())
            problems += QStringLiteral("以下人员数据无需填写：\r\n") + unneeded.join(end);
        m_error->SetError(ecMessage, problems);
        return problems.isEmpty();
    });
}

// Compares income, cost and deductible taxes of each person in the income table with the sums of
// the contract rows. Both sides are read from the database, so changes not yet saved do not count.
bool TShareTransferManager::CheckZfbjeYzx()
{
    struct Pair {
        const char *income;
        const char *schedule;
    };
    // The order is that of the three sums in both SELECTs, as amounts are compared by index. Each
    // name ends with a separator, so that several can be strung together.
    static constexpr Pair pairs[] = {
        {"收入合计值、", "股权转让合同（协议）价格合计值、"},
        {"财产原值合计值、", "股权原值合计值、"},
        {"允许扣除的税费合计值、", "相关合理税费合计值、"},
    };
    using Sums = std::array<Money, std::size(pairs)>;
    const auto read = [](IDBRecord *row) {
        return Sums{row->Value(1)->AsMoney(), row->Value(2)->AsMoney(), row->Value(3)->AsMoney()};
    };

    return Run("CheckZfbjeYzx", false, [&] {
        const IncomeMonth month = IncomeMonth::Current();
        const Ref<IDBQuery> income = Select(
            QStringLiteral("SELECT NSRID,SUM(SRE)*1.00,SUM(CCYZ)*1.00,SUM(YXKCSF)*1.00 FROM %1 WHERE "
                           "KJYWRID=? AND SDYF=? AND SDXM=? AND NSRID<>? GROUP BY NSRID")
                .arg(m_source.incomeTable),
            {month.company, month.month, GetSDXMCodeDict()->GetCode0905(), GetZZLXCodeDict()->GetHzsbSpecialNo()},
            ecMessage);
        // Without such income there is nothing to compare, whatever the schedule has.
        if (income->Eof())
            return true;
        const Ref<IDBQuery> schedule = Select(
            QStringLiteral("SELECT NSRID,SUM(CRF_GQZRHTXYJG)*1.00,SUM(CRF_GQYZ)*1.00,SUM(CRF_XGHLSF)*1.00 FROM %1 "
                           "WHERE KJYWRID=? AND SDYF=? GROUP BY NSRID")
                .arg(m_source.rowTable),
            {month.company, month.month}, ecMessage);
        // The sums of the schedule by person, so that the income rows can be walked once.
        QHash<QString, Sums> scheduled;
        for (; !schedule->Eof(); schedule->Next())
            scheduled.insert(schedule->Record()->Value(0)->AsText(), read(schedule->Record()));

        QString differences;
        for (; !income->Eof(); income->Next()) {
            const QString nsrid = income->Record()->Value(0)->AsText();
            const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(nsrid);
            if (!person)
                continue;
            const Sums wanted = read(income->Record());
            // A person without contract rows gets default amounts, and is compared with those like
            // anybody else.
            const Sums found = scheduled.value(nsrid);
            QString ofIncome;
            QString ofSchedule;
            for (size_t index = 0; index < std::size(pairs); ++index) {
                if (wanted[index] == found[index])
                    continue;
                ofIncome += QString::fromUtf8(pairs[index].income);
                ofSchedule += QString::fromUtf8(pairs[index].schedule);
            }
            if (ofIncome.isEmpty())
                continue;
            // Drops the separator after the last name. Both texts have one, since they grow
            // together.
            ofIncome.chop(1);
            ofSchedule.chop(1);
            differences += DescribePerson(person)
                + QStringLiteral("申报表中股权转让所得%1，不等于【个人股东股权转让信息表】中%2，请确认是否申报。\r\n")
                      .arg(ofIncome, ofSchedule);
        }
        // The differences of all persons leave as one Refusal, which makes the result false.
        if (!differences.isEmpty())
            throw Refusal(ecMessage, differences);
        return true;
    });
}
