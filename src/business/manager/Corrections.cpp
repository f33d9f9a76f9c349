/*
 * Starts corrections by copying an investor's stored data to the backup tables and reopening the
 * declaration, and withdraws them by copying everything back. Both directions go through the same
 * list of tables, so what is backed up is also what is restored. CheckCanRollBackGZForTZZItem is
 * the question to ask before RollBackGZ, which doesn't check the state itself. After a withdrawal
 * the whole period is loaded, computed and saved again, because the company's part is shared by
 * its investors.
 */
#include "BusinessTaxManager.h"
#include "frame/FormatSQL.h"
#include "frame/RowReader.h"
#include "frame/services/Business.h"

// Corrections of what was declared: all that belongs to an investor goes to tables of the same names with BG, from
// where it comes back when the correction is withdrawn.

struct TBusinessTaxManager::CorrectedTable {
    QString name;
    QString rows; // which ones are the investor's
    QString kept; // and in the backup
    bool isCompany = false; // stands there once for each investor
};

// Callers take the first three entries by position: the company's table, the investors' and the
// one with the state of the declaration. New tables belong behind these.
std::vector<TBusinessTaxManager::CorrectedTable> TBusinessTaxManager::CorrectedTables(const Row &row) const
{
    const int company = GlobalKjywrInfo()->KJYWRID();
    const QString period =
        FormatSQL(QStringLiteral("KJYWRID=%d AND SKSSQQ=%q AND SKSSQZ=%q"), {company, row.SKSSQQ(), row.SKSSQZ()});
    const QString investor = period + FormatSQL(QStringLiteral(" AND NSRID=%q"), {row.NSRID()});
    const QString ofReport = investor + QStringLiteral(" AND BBLB=%1").arg(m_form.report);
    const QString donations =
        FormatSQL(QStringLiteral("KJYWRID=%d AND MKLX=%d AND SDYF=%q AND NSRID=%q"),
                  {company, static_cast<int>(m_form.donations), row.GetScheduleItem()->SDYF(), row.NSRID()});
    // The company has one row for the period but a copy for each investor in the backup. With two
    // investors under correction there are two copies, told apart by NSRID, and each can be
    // withdrawn on its own.
    std::vector<CorrectedTable> tables = {{QString::fromLatin1(m_form.company), period, investor, true},
                                          {QString::fromLatin1(m_form.investors), investor, investor}};
    for (const char *name :
         {"KRV_SCJY_SBZB", "KRV_SCJY_SYJKBXMXB", "KRV_SCJY_JMSXB", "KRV_SCJY_SYYLBXMXB", "KRV_SCJY_SSXDSXB"})
        tables.push_back({QString::fromLatin1(name), ofReport, ofReport});
    tables.push_back({QStringLiteral("KRV_FLSD_JZMXB"), donations, donations});
    return tables;
}

static const QString DatabaseFault = QStringLiteral("执行数据库操作失败");

// Gives the number of changed rows. A failed statement is logged with its SQL, while the user gets
// the general message.
static qint64 Change(const QString &sql)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    if (command->Execute(sql))
        return command->ChangedRows();
    LogSQLError(sql, command->LastError());
    throw Refusal(ecMessage, DatabaseFault);
}

static QString ColumnsOfTable(const QString &table)
{
    // The condition is never true, so the query gives no rows but still describes the columns.
    // Naming them makes their order in the two tables irrelevant, and leaves out the NSRID that
    // the company has in the backup only. A column added to a table is needed in its backup too,
    // or the copying fails.
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT * FROM %1 WHERE 0").arg(table), {}, ecMessage, DatabaseFault);
    QStringList columns;
    for (int index = 0; index < query->FieldCount(); ++index)
        columns += query->Fields()->At(index)->Name();
    return columns.join(u',');
}

void TBusinessTaxManager::Backup(Row &row) const
{
    row.GiveKey(m_form.report);
    AsOne([&] {
        for (const CorrectedTable &table : CorrectedTables(row)) {
            const QString columns = ColumnsOfTable(table.name);
            const QString investor = table.isCompany ? QStringLiteral(",NSRID") : QString();
            const QString value = table.isCompany ? u',' + QuoteSQL(row.NSRID()) : QString();
            // A copy left from an earlier correction goes first, so that there is one state to
            // come back to.
            Change(QStringLiteral("DELETE FROM %1BG WHERE %2").arg(table.name, table.kept));
            // All texts go in with a single call of arg, so a percent sign in a key isn't taken
            // for a placeholder.
            Change(QStringLiteral("INSERT INTO %1BG(%2%3) SELECT %2%4 FROM %1 WHERE %5")
                       .arg(table.name, columns, investor, value, table.rows));
        }
        const QString record = CorrectedTables(row)[2].rows;
        // Comes after the copying, so that the backup keeps the state and count from before the
        // correction. Anything but exactly one changed row is a failure.
        if (Change(QStringLiteral("UPDATE KRV_SCJY_SBZB SET SBZT=1, SBLX=1, SBCS=SBCS+1 WHERE ") + record) != 1)
            throw Refusal(ecMessage, DatabaseFault);
    });
    // The row in memory follows once the database has been changed; a failure above leaves it as
    // it was.
    row.SetSBZT(bsOpen);
    row.SetSBLX(1);
    if (ISCJYDeclareInfo *const record = row.GetDeclareInfo()) {
        record->SetSBZT(bsOpen);
        record->SetSBLX(1);
        record->SetSBCS(record->SBCS() + 1);
    }
}

void TBusinessTaxManager::Restore(Row &row) const
{
    row.GiveKey(m_form.report);
    AsOne([&] {
        const std::vector<CorrectedTable> tables = CorrectedTables(row);
        const auto isKept = [](const CorrectedTable &table) {
            return !Select(QStringLiteral("SELECT 1 FROM %1BG WHERE %2").arg(table.name, table.kept), {}, ecMessage,
                           DatabaseFault)
                        ->Eof();
        };
        const CorrectedTable &company = tables[0], &investor = tables[1], &record = tables[2];
        // The state of the declaration is copied by each Backup, so its absence means that there
        // is nothing to restore. This has to be known before anything is deleted.
        if (!isKept(record))
            throw Refusal(ecMessage, QStringLiteral("没有找到启动更正前的数据。"));
        // What was declared on another computer had no figures here: those of the correction go, and the company's part
        // stays for as long as somebody has a row with it.
        const bool hadCompany = isKept(company);
        for (const CorrectedTable &table : tables) {
            if (table.isCompany && !hadCompany)
                continue;
            const QString columns = ColumnsOfTable(table.name);
            // The correction's rows are deleted before the copy comes in, since both answer to the
            // same condition. The backup goes last, when it has been read.
            Change(QStringLiteral("DELETE FROM %1 WHERE %2").arg(table.name, table.rows));
            Change(
                QStringLiteral("INSERT INTO %1(%2) SELECT %2 FROM %1BG WHERE %3").arg(table.name, columns, table.kept));
            Change(QStringLiteral("DELETE FROM %1BG WHERE %2").arg(table.name, table.kept));
        }
        // By now the investor's own row is gone unless the backup had one. The company's part is
        // deleted when no investor has a row in the period any more.
        if (!hadCompany)
            Change(QStringLiteral("DELETE FROM %1 WHERE %2 AND NOT EXISTS (SELECT 1 FROM %3 WHERE %2)")
                       .arg(company.name, company.rows, investor.name));
    });
}

// Each investor on his own: one that fails doesn't hold up the others. Gives a line for each that failed.
template <class Body>
static QString ForEach(const std::vector<TBusinessInvestor *> &rows, const QString &what, IProgressView *view,
                       const QString &prompt, Body body)
{
    if (rows.empty())
        throw Refusal(ecNone, {});
    Progress progress(view, prompt);
    int position = 0;
    QString failures;
    for (TBusinessInvestor *row : rows) {
        // Ten per row and no more than 100: with twelve rows the bar is full from the tenth on.
        progress.MoveTo(position = std::min(position + 10, 100));
        try {
            body(*row);
        } catch (const Error &error) {
            failures += QStringLiteral("\n\r%1 %2失败，原因为：%3").arg(NameOf(*row), what, error.Message());
        }
    }
    return failures;
}

ResultCode TBusinessTaxManager::RunGZ(IItems *rows, IProgressView *progress)
{
    return Do("RunGZ", [&] {
        const QString failures = ForEach(RowsOf(rows), QStringLiteral("启动更正"), progress,
                                         QStringLiteral("正在启动更正"), [&](Row &row) { Backup(row); });
        // Those that succeeded stay under correction even when others are reported as failed.
        if (!failures.isEmpty())
            throw Refusal(ecMessage, failures);
        return 0;
    });
}

// Answers 0 when the correction can be withdrawn at once and 1 when the user has to agree first,
// because the company's part has changed. Where it isn't possible, a Refusal gives the reason.
ResultCode TBusinessTaxManager::CheckCanRollBackGZForTZZItem(IBusinessInvestor *row)
{
    return Do("CheckCanRollBackGZForTZZItem", [&] {
        const Row &asked = AsRow(row);
        const auto refuse = [&](const QString &reason) { throw Refusal(ecMessage, NameOf(asked) + u' ' + reason); };
        if (asked.SBLX() != 1)
            refuse(QStringLiteral("未启动更正，无需撤销更正。"));
        if (asked.SBZT() == bsSent)
            refuse(QStringLiteral("申报待反馈，请先获取反馈后再撤销更正。"));
        if (asked.SBZT() == bsDeclared)
            refuse(QStringLiteral("申报成功，不能撤销更正。"));
        const Ref<IBusinessCompany> before = NewCompany();
        const CorrectedTable company = CorrectedTables(asked).front();
        const Ref<IDBQuery> kept = Select(QStringLiteral("SELECT * FROM %1BG WHERE %2").arg(company.name, company.kept),
                                          {}, ecMessage, QStringLiteral("查询%1企业信息失败。").arg(m_form.name));
        if (kept->Eof())
            return 0; // declared on another computer: the company's part stays as it is
        RowReader(kept.Get(), m_form.companyValues()).Read(dynamic_cast<TBusinessObject &>(*before));
        const Ref<IBusinessCompany> now = NewCompany();
        // A copy is compared, so that completing it doesn't touch the manager's own company. Both
        // sides are completed alike; otherwise values that aren't stored would count as changes.
        now->AssignFrom(&Company());
        Complete(*before);
        Complete(*now);
        if (before->Equals(now.Get()))
            return 0;
        const QString changed = QStringLiteral("公共部分信息已被修改，");
        // Somebody was declared with the changed company's part, which restoring the old one would
        // contradict.
        if (AnyLocked())
            refuse(changed + QStringLiteral("且存在修改公共信息后申报成功或待反馈的记录，不可撤销更正。"));
        return Say(
            1,
            NameOf(asked) + u' ' + changed
                + QStringLiteral("若继续撤销更正，则当前税款所属期内的所有记录都将恢复到启动更正前，是否继续？"));
    });
}

ResultCode TBusinessTaxManager::RollBackGZ(IItems *rows, IProgressView *progress)
{
    return Do("RollBackGZ", [&] {
        const std::vector<Row *> all = RowsOf(rows);
        // An empty list is refused in here, so there is a first row to take the period from below.
        const QString failures = ForEach(all, QStringLiteral("撤销更正"), progress, QStringLiteral("正在撤销更正"),
                                         [&](Row &row) { Restore(row); });
        // The period is read again, which may be the end of these rows.
        const QString from = all.front()->SKSSQQ(), to = all.front()->SKSSQZ();
        dynamic_cast<TBusinessObject &>(Company()).Clear();
        try {
            // Of the answers of Init, just -1 is a failure; others may carry a message and still
            // let the work go on. From CalculateTax, anything but 0 stops it.
            Require(Init(from, to) == -1, GetErrorInfo());
            Require(CalculateTax(), GetErrorInfo());
            if (Rows().GetCount() > 0) // there are none of what was declared on another computer
                Save(&Rows());
        } catch (const Refusal &refusal) {
            // What failed row by row is put in front, or this later failure would hide it.
            throw Refusal(ecMessage, failures + refusal.Message());
        }
        if (!failures.isEmpty())
            throw Refusal(ecMessage, failures);
        // An accepted answer of Init can have left its message, which doesn't belong to a success.
        m_error->Clear();
        return 0;
    });
}
