/*
 * Carries out what can be done with the restricted-share rows of the current month: list, verify,
 * save, delete, import, export and collect confirmations. The operations pass through Run, which
 * clears the last error, gets the rows manager ready and lets the body refuse by throwing. Saving
 * first checks the whole batch and only then writes, and whatever changes rows goes through Store
 * inside ChangeMonth, so that it happens completely or not at all. BeginChecks has to come before
 * the checks of a batch, since it fills the index of transfers they are compared with.
 */
#include "SharesExport.h"
#include "SharesRows.h"
#include "frame/CommonObjects.h"
#include "frame/ErrorInfo.h"
#include "frame/Items.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NoticeManager.h"
#include "frame/services/RestrictedShares.h"
#include "income/ResultFile.h"
#include "income/Statements.h"
#include "income/declare/Confirmations.h"
#include "income/rows/RowLoader.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IMonthRows.h"

#include <QFile>
#include <QSet>

namespace {

// Also the answer when a row or a request belongs to another month than the current one.
const QString Gone = QStringLiteral("记录已不存在，请重新查询。");
const QString NothingGiven = QStringLiteral("没有可处理的数据！");

// Copies the row number and the message, so it stays valid when the list of faulty rows is
// released at the end of an import.
class Failure final : public TInterfacedObject, public IKRV_FLSD_XSGFailure {
public:
    // The row number becomes 0 when the parameter is missing or isn't a number.
    explicit Failure(const IIncomeRow &row)
        : m_row(row.GetRowParam(QStringLiteral("EXCEL_ROW")).toInt()), m_message(row.GetFirstVerifyMsg().trimmed())
    { }
    int RowNumber() const override { return m_row; }
    QString Message() const override { return m_message; }

private:
    int m_row;
    QString m_message;
};

class Failures final : public TItems, public IKRV_FLSD_XSGFailures { };

// A thin face of the rows.
class TKRV_FLSD_XSGMgr final : public TInterfacedObject, public IKRV_FLSD_XSGMgr, public IMonthRows {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    // LoadObjects reads the wanted page from this same object, so a caller sets the range here
    // before it loads. It may be asked for before any operation has run, hence the attempt to
    // initialise.
    IPageInfo *GetPageInfo() override
    {
        if (!m_rows->GetInited())
            (void)m_rows->Init(); // the next operation tells why it failed
        return m_rows->GetPageInfo();
    }
    int SBRS() override { return m_rows->GetCurrentRS(); }
    Money SRE() override { return m_rows->GetCurrentSRE(); }
    Money YKJSE() override { return m_rows->GetCurrentYKJSE(); }
    Money YNSE() override { return m_rows->GetCurrentYNSE(); }
    QString SDYF() override { return IncomeMonth::Current().month; }
    QString TemplateName() const override { return m_rows->GetItemCaption(); }
    QString KJYF() override { return GlobalSystemBusinessInfo()->KJYF(); }
    QString SDXM() const override { return m_rows->GetSDXM(); }

    ResultCode LoadObjects(IKRV_FLSD_XSGQueryCondition *condition, IKRV_FLSD_XSGItems *items,
                           IKRV_FLSD_XSGItems *errorItems, IProgressView *progress) override;
    ResultCode VerifyObject(IKRV_FLSD_XSGItem *item, QString &caption, int reserved, IProgressView *progress) override;
    ResultCode SaveObjects(IKRV_FLSD_XSGItems *items, const QString &params, IProgressView *progress) override;
    ResultCode DeleteObjects(const QStringList &ids, IProgressView *progress) override;
    ResultCode ImportObjects(const QString &fileName, int &successCount, int &failCount,
                             IKRV_FLSD_XSGFailures *failures, int reserved, IProgressView *progress) override;
    ResultCode ExportObjects(const QString &fileName, const QString &option, const QStringList &ids, int reserved,
                             IProgressView *progress) override;

    Ref<IKRV_FLSD_XSGItems> NewItems() override { return MakeRef<TKRV_FLSD_XSGItems>(); }
    Ref<IKRV_FLSD_XSGItem> NewItem() override;
    Ref<IKRV_FLSD_XSGQueryCondition> NewQueryCondition() override { return MakeRef<TKRV_FLSD_XSGQueryCondition>(); }
    Ref<IKRV_FLSD_XSGFailures> NewFailures() override { return MakeRef<Failures>(); }
    IKRV_ExportMgr *ExportMgr() override { return m_exports.Get(); }

    ResultCode LoadConfirmations(const QString &month, IProgressView *progress) override;
    IDeclareConfirmationItems *Confirmations() override { return m_confirmations.Get(); }

    ResultCode ReSet() override;

private:
    // The body reports failure by throwing; if it returns, the operation has succeeded with 0.
    // Rows() is called within the guard, so a failing initialisation is reported like any other
    // refusal.
    template <class Body>
    int Run(const char *operation, Body &&body)
    {
        return GuardedOrRefused(QByteArray("TKRV_FLSD_XSGMgr.") + operation, m_error.Get(), -1, [&]() -> int {
            m_error->Clear();
            body(Rows());
            return 0;
        });
    }
    // Initialises on first use, and tries again with each operation for as long as GetInited says
    // no.
    SharesRows &Rows()
    {
        if (!m_rows->GetInited() && m_rows->Init() != 0)
            throw Refusal(m_rows->GetErrorInfo());
        return *m_rows;
    }
    QString StoredMonth(const QString &id) const;
    void Prepare(TKRV_FLSD_XSGItem &row);
    void Store(const std::vector<IIncomeRow *> &rows, const char *action, IProgressView *progress);

    Ref<SharesRows> m_rows = MakeRef<SharesRows>();
    Ref<IErrorInfo> m_error = CreateErrorInfo();
    Ref<IKRV_ExportMgr> m_exports = NewSharesExport();
    // Null until LoadConfirmations has created it, and again after ReSet, so Confirmations() can
    // return null.
    Ref<IDeclareConfirmationItems> m_confirmations;
};

// Only company, month and rows of the month change the outcome, so the rest can wait.
ResultCode TKRV_FLSD_XSGMgr::ReSet()
{
    // The list of confirmations is released too, so a pointer taken from Confirmations() earlier
    // must be fetched anew.
    m_rows->ResetObjects();
    m_confirmations = nullptr;
    return 0;
}

Ref<IKRV_FLSD_XSGItem> TKRV_FLSD_XSGMgr::NewItem()
{
    Ref<IIncomeRow> row;
    (void)m_rows->NewTaxItem(row); // what it could not set is set before the row is saved
    return As<IKRV_FLSD_XSGItem>(row);
}

ResultCode TKRV_FLSD_XSGMgr::LoadObjects(IKRV_FLSD_XSGQueryCondition *condition, IKRV_FLSD_XSGItems *items,
                                         IKRV_FLSD_XSGItems *errorItems, IProgressView *progress)
{
    return Run("LoadObjects", [&](SharesRows &rows) {
        IPageInfo &pages = *rows.GetPageInfo();
        int page = 0;
        int size = 0;
        // The range is read before loading and before the guard below sets the page size back to
        // its default.
        pages.GetRange(page, size);
        // A list that was shown once would keep the size that was asked for then.
        const auto restore = qScopeGuard([&] { pages.SetPageSize(ItemPageSize()); });
        Ref<IIncomeRows> found(rows.GetQueryItems());
        if (rows.LoadObjects(found, true, true, condition, progress, errorItems) != 0)
            throw Refusal(rows.GetErrorInfo());
        // All matching rows are loaded and the page is cut from them here. With 120 rows, page 2
        // and size 50, first is 50 and end is 100, so the rows at 50 to 99 are handed over. A page
        // below 1 counts as 1, a size of 0 or less means all rows, and a page past the end yields
        // none. The 64-bit arithmetic keeps a large page times size from overflowing.
        const qint64 count = found->GetCount();
        const qint64 first = size > 0 ? qint64(std::max(page, 1) - 1) * size : 0;
        const qint64 end = size > 0 ? std::min(count, first + size) : count;
        for (qint64 index = first; index < end; ++index)
            items->AddTaxItem(found->GetTaxItem(static_cast<int>(index)));
        // The number of all matches and not of the rows on this page, so that the pages can be
        // counted.
        pages.SetTotalCount(static_cast<int>(count));
    });
}

// The month of a stored row; empty when there is none.
QString TKRV_FLSD_XSGMgr::StoredMonth(const QString &id) const
{
    // The month is not part of the condition, so that callers can tell a row that is gone (empty)
    // from one that belongs to another month.
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT SDYF FROM %1 WHERE KJYWRID=? AND WYID=?").arg(m_rows->GetTableName()),
               {IncomeMonth::Current().company, id});
    return query->Eof() ? QString() : query->Record()->Value(0)->AsText();
}

// Makes a row that came from outside one of the month: with its keys, its person and its tax. Raises what is wrong.
void TKRV_FLSD_XSGMgr::Prepare(TKRV_FLSD_XSGItem &row)
{
    // Keys and month are overwritten whatever the row said, so SaveObjects has to compare the
    // row's month before it calls this. They also have to be set before CalcTax, because the tax
    // calculation picks the law by SDYF.
    const IncomeMonth month = IncomeMonth::Current();
    row.SetKJYWRID(month.company);
    row.SetSDYF(month.month);
    row.SetKJYF(GetXSGZRDeclareManager()->GetDeclareInfo()->KJYF());
    row.SetSDXM(SDXM());
    // A person already known is found by NSRID. Otherwise the key is made of document type and
    // number: type A with number 123 gives "A_123".
    const bool isKnown = !row.NSRID().isEmpty();
    const QString key = isKnown ? row.NSRID() : row.ZZLX() + u'_' + row.ZZHM();
    // The tax is worked out only once the person has been found; the sums that came with the row
    // are replaced by calculated ones.
    if (m_rows->UpdateNsrInfo(key, &row, isKnown, -1) != 0 || row.CalcTax({}) != 0)
        throw Refusal(row.GetErrorInfo());
}

ResultCode TKRV_FLSD_XSGMgr::VerifyObject(IKRV_FLSD_XSGItem *item, QString &caption, int, IProgressView *)
{
    // Done outside Run, so the caption is empty even when the operation is refused before the row
    // is looked at.
    caption.clear();
    return Run("VerifyObject", [&](SharesRows &rows) {
        auto &row = dynamic_cast<TKRV_FLSD_XSGItem &>(*item);
        // The stored version of this row is left out of the index, as it is about to be replaced
        // and must not count against another row.
        rows.BeginChecks({row.WYID()});
        // Person and sums have to be in place before the check, which judges the calculated values
        // and compares transfers by NSRID.
        Prepare(row);
        if (rows.VerifyObject(&row, caption, {}) != 0)
            throw Refusal(rows.GetErrorInfo());
    });
}

// All of the rows; to be called in a transaction that a failure rolls back.
void TKRV_FLSD_XSGMgr::Store(const std::vector<IIncomeRow *> &rows, const char *action, IProgressView *progress)
{
    // Usual when a save holds only new or only changed rows, or when a sheet has no good ones.
    if (rows.empty())
        return;
    const Ref<IIncomeRows> list = m_rows->NewTaxItems();
    for (IIncomeRow *row : rows)
        list->AddTaxItem(row);
    // Uses m_rows directly, because the callers are already inside Run, which has made sure that
    // it is initialised.
    const int result =
        m_rows->SaveObjects(list.Get(), QStringLiteral("SAVETYPE=%1;").arg(QLatin1String(action)), progress);
    // With ecResultFile the message is the name of a report file and no verdict on the rows, so
    // the result code isn't judged in that case; the loop below decides row by row.
    const IErrorInfo &outcome = *m_rows->GetErrorInfo();
    if (outcome.GetCode() == ecResultFile)
        QFile::remove(outcome.GetMessage()); // the report on each row: here only all of them count
    else if (result != 0)
        throw Refusal(&outcome);
    // One row that isn't marked as saved is enough to throw, which takes the other rows of the
    // transaction back with it.
    for (const IIncomeRow *row : rows) {
        if (row->GetRowParam(QStringLiteral("SAVERESULT")) != QLatin1String("1"))
            throw Refusal(ecMessage, QStringLiteral("【%1】的数据保存失败，请重新查询后再试。").arg(row->XM()));
    }
}

// Runs the work as a whole. After a failure what is kept of the month may hold sums that were never stored.
template <class Work>
void ChangeMonth(Work &&work)
{
    // Set before the work and dismissed only after AsOne has returned, so any exception that
    // leaves AsOne clears the kept declaration data.
    auto forget = qScopeGuard([] { GetXSGZRDeclareManager()->ClearDeclareInfo(); });
    AsOne(work);
    forget.dismiss();
}

ResultCode TKRV_FLSD_XSGMgr::SaveObjects(IKRV_FLSD_XSGItems *items, const QString &params, IProgressView *progress)
{
    return Run("SaveObjects", [&](SharesRows &rows) {
        // A null list is treated like an empty one.
        const int count = items ? items->GetCount() : 0;
        if (count == 0)
            throw Refusal(ecMessage, NothingGiven);
        RequireUndeclared(GetXSGZRDeclareManager());
        // Case doesn't matter. An empty type lets each row be sorted by whether it is stored
        // already.
        const QString type = GetBaseFuncs()->GetValue(params, QStringLiteral("SAVETYPE")).toUpper();
        if (!type.isEmpty() && type != u"INSERT" && type != u"UPDATE")
            throw Refusal(ecMessage, QStringLiteral("不支持的保存类型[%1]！").arg(type));

        // Rows to be replaced are left out of the index together. Otherwise two rows that swap
        // their transfers would be refused, the first for matching the old state of the second.
        // With INSERT nothing stored is replaced, so the list stays empty.
        QStringList ids;
        for (int index = 0; index < count && type != u"INSERT"; ++index)
            ids.append(items->GetTaxItem(index)->WYID());
        rows.BeginChecks(ids);
        std::vector<IIncomeRow *> changed;
        std::vector<IIncomeRow *> added;
        // The ids used so far in this batch, to catch one record handed in twice.
        QSet<QString> seen;
        for (int index = 0; index < count; ++index) {
            auto &row = dynamic_cast<TKRV_FLSD_XSGItem &>(*items->GetTaxItem(index));
            try {
                const QString month = IncomeMonth::Current().month;
                const QString stored = row.WYID().isEmpty() ? QString() : StoredMonth(row.WYID());
                // With no type given, a row whose id is stored is changed and one with an empty or
                // unknown id is added. UPDATE with an unknown id leaves stored empty, which
                // differs from the month, and so ends in the refusal below.
                const bool isNew = type == u"INSERT" || (type.isEmpty() && stored.isEmpty());
                // A page that was left open still shows the rows of its month.
                if ((!row.SDYF().isEmpty() && row.SDYF() != month) || (!isNew && stored != month))
                    throw Refusal(ecMessage, Gone);
                // A new row whose id is missing, stored already or used earlier in the batch gets
                // a fresh one, so that it can't collide. The id is set on the caller's own item.
                if (isNew && (!stored.isEmpty() || row.WYID().isEmpty() || seen.contains(row.WYID())))
                    row.SetWYID(GetBaseFuncs()->NewGUIDStr());
                // Reached only by rows to be changed, as a new one has just been given another id.
                // Of two versions of one record it would be unclear which should win.
                if (seen.contains(row.WYID()))
                    throw Refusal(ecMessage, QStringLiteral("同一条记录重复提交，请重新查询。"));
                seen.insert(row.WYID());
                Prepare(row);
                QString caption;
                if (rows.VerifyObject(&row, caption, {}) != 0)
                    throw Refusal(rows.GetErrorInfo());
                (isNew ? added : changed).push_back(&row);
            } catch (const Refusal &reason) {
                // Adds the place in the list, counted from 1, and the person's name. The first
                // refused row ends the whole save, and nothing has been written at this point.
                // Exceptions of other kinds pass through unchanged.
                throw Refusal(
                    ecMessage,
                    QStringLiteral("第%1行【%2】：%3").arg(QString::number(index + 1), row.XM(), reason.Message()));
            }
        }
        // Both kinds share one ChangeMonth, so a failure to add takes back the changes made just
        // before.
        ChangeMonth([&] {
            Store(changed, "UPDATE", progress);
            Store(added, "INSERT", progress);
        });
    });
}

ResultCode TKRV_FLSD_XSGMgr::DeleteObjects(const QStringList &ids, IProgressView *progress)
{
    return Run("DeleteObjects", [&](SharesRows &) {
        if (ids.isEmpty())
            throw Refusal(ecMessage, NothingGiven);
        RequireUndeclared(GetXSGZRDeclareManager());
        const IncomeMonth month = IncomeMonth::Current();
        std::vector<Ref<IIncomeRow>> rows; // keeps them until they are deleted
        // Plain pointers for Store. They stay valid while the vector above grows, as only the
        // references move and not the rows.
        std::vector<IIncomeRow *> deleted;
        // The set drops ids given twice, so that a row isn't deleted a second time.
        for (const QString &id : QSet<QString>(ids.begin(), ids.end())) {
            const QString stored = StoredMonth(id);
            if (stored.isEmpty())
                continue; // has gone already
            // Thrown before anything is deleted, so one row of another month stops the whole
            // request.
            if (stored != month.month)
                throw Refusal(ecMessage, Gone);
            // Deleting needs no stored values, only a row object that carries the id.
            rows.emplace_back(NewItem());
            rows.back()->SetWYID(id);
            deleted.push_back(rows.back().Get());
        }
        // When all the ids had gone already the list is empty, Store returns at once and the
        // operation succeeds.
        ChangeMonth([&] { Store(deleted, "DELETE", progress); });
    });
}

ResultCode TKRV_FLSD_XSGMgr::ImportObjects(const QString &fileName, int &successCount, int &failCount,
                                           IKRV_FLSD_XSGFailures *failures, int, IProgressView *progress)
{
    // Set before Run, so both counts are 0 whenever the import is refused.
    successCount = failCount = 0;
    return Run("ImportObjects", [&](SharesRows &rows) {
        // Asked before the sheet is read, since a declared month can't take the rows anyway.
        RequireUndeclared(GetXSGZRDeclareManager());
        const Ref<IIncomeRows> good = rows.NewTaxItems();
        const Ref<IIncomeRows> faulty = rows.NewTaxItems();
        rows.ReadSheet(fileName, *good, *faulty, progress);
        // A sheet with only faulty rows isn't empty: it goes on, stores nothing and reports the
        // faults.
        if (good->GetCount() + faulty->GetCount() == 0)
            throw Refusal(ecMessage, NothingGiven);
        std::vector<IIncomeRow *> added;
        // The pointers are borrowed from the good list, which has to outlive the storing.
        for (int index = 0; index < good->GetCount(); ++index)
            added.push_back(good->GetTaxItem(index));
        // Faulty rows don't hold back the good ones, but the good ones are stored together or not
        // at all. Of 10 rows with 3 faulty, 7 are stored, failCount is 3 and the result is still
        // 0.
        ChangeMonth([&] { Store(added, "INSERT", progress); });
        // Counted only after the storing has succeeded; a failure leaves the zeros from the start.
        successCount = good->GetCount();
        failCount = faulty->GetCount();
        // A caller that doesn't want the details may pass null for failures.
        for (int index = 0; failures && index < failCount; ++index)
            failures->Add(MakeRef<Failure>(*faulty->GetTaxItem(index)).Get());
    });
}

ResultCode TKRV_FLSD_XSGMgr::ExportObjects(const QString &fileName, const QString &option, const QStringList &ids, int,
                                           IProgressView *progress)
{
    const int result = Run("ExportObjects", [&](SharesRows &rows) {
        Ref<IIncomeRows> all = rows.NewTaxItems();
        // Loaded without a condition, so a filter in the caller's list has no effect on what is
        // exported.
        if (rows.LoadObjects(all, true, false, nullptr, progress, nullptr) != 0)
            throw Refusal(rows.GetErrorInfo());
        const Ref<IExportInfo> info = rows.NewExportInfo();
        IItems &chosen = *info->Data();
        // The ids count only with the option LISTS. Then ids that aren't found are passed over and
        // an empty list chooses nothing; with other options every loaded row is taken. The rows
        // keep the order in which they were loaded, not that of the ids.
        const bool isList = option.compare(QLatin1String("LISTS"), Qt::CaseInsensitive) == 0;
        const QSet<QString> wanted(ids.begin(), ids.end());
        for (int index = 0; index < all->GetCount(); ++index) {
            IIncomeRow *const row = all->GetTaxItem(index);
            if (!isList || wanted.contains(row->WYID()))
                chosen.Add(row);
        }
        info->SetFileName(fileName);
        info->SetExportOption(1);
        if (rows.ExportObjects(info.Get(), progress) != 0)
            throw Refusal(rows.GetErrorInfo());
    });
    // Run has emptied m_error at its start, so the outcome of a successful export has to be copied
    // over for the caller to see it.
    if (result == 0)
        m_error->Assign(m_rows->GetErrorInfo()); // the number of rows
    return result;
}

ResultCode TKRV_FLSD_XSGMgr::LoadConfirmations(const QString &month, IProgressView *progress)
{
    return Run("LoadConfirmations", [&](SharesRows &) {
        INoticeManager *const notices = GetNoticeManager();
        if (!notices)
            throw Refusal(ecMessage, QStringLiteral("创建消息中心管理接口失败！"));
        // The same list is filled again by later loads, so a pointer from Confirmations() lasts
        // until ReSet.
        if (!m_confirmations)
            m_confirmations = notices->NewDeclareConfirmationItems();
        // Cleared before the month is compared, so a refusal leaves an empty list and not the
        // entries of an earlier load.
        m_confirmations->Clear();
        if (month != SDYF())
            throw Refusal(ecMessage, Gone);
        CollectConfirmations(*GetXSGZRDeclareManager(), m_confirmations, progress);
    });
}

// Constructed when the program or library is loaded. The class is hidden in the unnamed namespace,
// so this is what ties it to its interface.
const ServiceRegistration<IKRV_FLSD_XSGMgr, TKRV_FLSD_XSGMgr> registration;

} // namespace
