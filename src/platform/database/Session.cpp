#include "Session.h"

#include "DataKeeper.h"
#include "platform/system/Machine.h"

#include <sqlite3.h>

namespace {

constexpr int BusyMilliseconds = 10000;
constexpr int MostIdle = 200;
constexpr int LongestIdle = 4000; // characters: lists of ids are longer, and never the same

// Deleted pages need no overwriting in an enciphered file. A journal that goes with each commit leaves nothing
// beside the file that a copy could miss; EXTRA makes that survive a power cut. The cache holds a large save, so
// that other threads can read until it is committed.
constexpr char Settings[] = "PRAGMA synchronous=EXTRA; PRAGMA cache_size=-65536; PRAGMA secure_delete=OFF;"
                            "PRAGMA temp_store=MEMORY;";

} // namespace

sqlite3 *Session::Handle()
{
    if (m_handle)
        return m_handle;
    const DatabaseAccess access = m_access();
    ++m_openings;
    const int result = sqlite3_open_v2(access.file.toUtf8().constData(), &m_handle,
                                       SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    try {
        if (result != SQLITE_OK)
            Fail();
        sqlite3_busy_timeout(m_handle, BusyMilliseconds);
        if (!access.password.isEmpty()) {
            const QByteArray key = access.password.toUtf8();
            sqlite3_key(m_handle, key.constData(), static_cast<int>(key.size()));
            Run("PRAGMA cipher_page_size=4096");
        }
        Run("SELECT count(*) FROM sqlite_master"); // the first read tells whether the password is right
        Run(Settings);
        sqlite3_update_hook(
            m_handle,
            [](void *session, int, const char *, const char *table, sqlite3_int64) {
                QHash<QByteArray, qint64> &written = static_cast<Session *>(session)->m_written;
                const auto known = written.find(QByteArray::fromRawData(table, qstrlen(table)));
                known != written.end() ? ++*known : ++written[table];
            },
            this);
    } catch (...) {
        Close();
        throw;
    }
    return m_handle;
}

void Session::Close()
{
    const std::lock_guard lock(mutex);
    if (!m_handle)
        return;
    if (m_depth > 0 && m_lost.isEmpty())
        m_lost = QStringLiteral("数据库已关闭，事务已回滚。");
    m_idle.clear();
    m_written.clear();
    while (sqlite3_stmt *statement = sqlite3_next_stmt(m_handle, nullptr))
        sqlite3_finalize(statement);
    sqlite3_close(m_handle);
    m_handle = nullptr;
}

sqlite3_stmt *Session::TakeIdle(const QByteArray &sql)
{
    return m_idle.take(sql);
}

void Session::KeepIdle(const QByteArray &sql, sqlite3_stmt *statement)
{
    if (sql.size() > LongestIdle)
        return void(sqlite3_finalize(statement));
    if (m_idle.size() >= MostIdle) {
        for (sqlite3_stmt *const idle : std::as_const(m_idle))
            sqlite3_finalize(idle);
        m_idle.clear();
    }
    sqlite3_clear_bindings(statement);
    m_idle.insert(sql, statement);
}

void Session::ChangePassword(const QString &password)
{
    const std::lock_guard lock(mutex);
    const QByteArray key = password.toUtf8();
    if (sqlite3_rekey(Handle(), key.constData(), static_cast<int>(key.size())) != SQLITE_OK)
        Fail();
}

void Session::Rest()
{
    const std::lock_guard lock(mutex);
    if (m_handle)
        sqlite3_db_release_memory(m_handle);
}

void Session::Begin()
{
    const std::lock_guard lock(mutex);
    if (m_depth++ > 0)
        return;
    m_savepoints = 0;
    m_lost.clear();
    try {
        // Taking the write lock at once avoids two threads that wait for each other later on.
        Handle();
        Run("BEGIN IMMEDIATE");
    } catch (const Error &error) {
        m_lost = error.Message();
    }
}

bool Session::Commit()
{
    const std::lock_guard lock(mutex);
    if (m_depth == 0) {
        m_lost = QStringLiteral("没有可提交的事务。");
        return false;
    }
    if (--m_depth == 0 && m_lost.isEmpty()) {
        try {
            Run("COMMIT");
        } catch (const Error &failure) {
            Lose(failure.Message());
        }
    }
    return m_lost.isEmpty();
}

void Session::RollBack()
{
    const std::lock_guard lock(mutex);
    if (m_depth == 0)
        return;
    --m_depth;
    if (m_lost.isEmpty())
        Lose(QStringLiteral("事务已回滚。"));
}

void Session::SetSavepoint()
{
    if (m_depth == 0)
        throw Error(QStringLiteral("保存点只能在事务中设置。"));
    ++m_savepoints;
    InSavepoint("SAVEPOINT record");
}

void Session::ReleaseSavepoint()
{
    if (m_savepoints == 0)
        return;
    --m_savepoints;
    InSavepoint("RELEASE record");
}

void Session::RollBackToSavepoint()
{
    if (m_savepoints == 0)
        return;
    --m_savepoints;
    InSavepoint("ROLLBACK TO record; RELEASE record");
}

void Session::InSavepoint(const char *sql)
{
    const std::lock_guard lock(mutex);
    if (m_depth == 0 || !m_lost.isEmpty())
        return;
    try {
        Run(sql);
    } catch (const Error &error) {
        Lose(error.Message());
    }
}

// The engine counts the rows that this connection changed, and tells when another one has changed any.
QString Session::DataVersion(const QStringList &tables)
{
    const std::lock_guard lock(mutex);
    sqlite3 *const handle = Handle();
    sqlite3_stmt *statement = nullptr;
    if (sqlite3_prepare_v2(handle, "PRAGMA data_version", -1, &statement, nullptr) != SQLITE_OK)
        Fail();
    const bool hasVersion = sqlite3_step(statement) == SQLITE_ROW;
    const int others = sqlite3_column_int(statement, 0);
    sqlite3_finalize(statement);
    if (!hasVersion)
        Fail();
    // Rows that went with their whole table have no name: they count for all. Those of a statement that failed have a
    // name only, so the two are told apart.
    qint64 unnamed = sqlite3_total_changes(handle), named = 0;
    if (!tables.isEmpty()) {
        for (const qint64 rows : std::as_const(m_written))
            unnamed -= rows;
        for (const QString &table : tables)
            named += m_written.value(table.toUtf8());
    }
    return QStringLiteral("%1/%2/%3/%4/%5").arg(m_openings).arg(unnamed).arg(named).arg(others).arg(m_undone);
}

void Session::CheckMayWrite() const
{
    if (m_depth > 0 && !m_lost.isEmpty())
        throw Error(m_lost);
}

void Session::CheckTransaction(const QString &reason)
{
    if (m_depth > 0 && m_lost.isEmpty() && m_handle && sqlite3_get_autocommit(m_handle))
        m_lost = reason;
}

void Session::Lose(const QString &reason)
{
    m_lost = reason;
    if (m_handle && !sqlite3_get_autocommit(m_handle))
        sqlite3_exec(m_handle, "ROLLBACK", nullptr, nullptr, nullptr);
    ++m_undone;
}

void Session::Run(const char *sql)
{
    if (sqlite3_exec(m_handle, sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        Fail();
}

// Whoever shows it shows what the user can do about it.
QString Session::LastError() const
{
    const QString error = QString::fromUtf8(sqlite3_errmsg(m_handle));
    const DatabaseFault fault = ExplainFault(error);
    return fault.reason.isEmpty() || fault.isDamaged ? error : QStringLiteral("%1（%2）").arg(fault.reason, error);
}
