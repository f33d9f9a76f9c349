#include "Statement.h"

#include "Mechanism.h"
#include "Rows.h"
#include "frame/Transaction.h"

#include <sqlite3.h>

void Statement::SetText(const QString &sql)
{
    if (sql == m_sql)
        return;
    Unprepare();
    m_params.Forget();
    m_sql = sql;
    m_text = sql.toUtf8();
}

TDBParams &Statement::Params()
{
    try {
        Prepare();
    } catch (const Error &) {
        // Running it tells the reason.
    }
    return m_params;
}

void Statement::Prepare()
{
    const std::shared_ptr<Session> session = m_database.CurrentSession();
    const std::lock_guard lock(session->mutex);
    session->Handle();
    if (m_session != session || m_opening != session->Openings()) {
        Unprepare();
        m_params.Restart();
        m_session = session;
        m_opening = session->Openings();
        m_rest = m_text.constData();
    }
    while (PrepareNext()) { }
    if (m_prepared.empty())
        throw Error(QStringLiteral("SQL语句不能为空！"));
}

void Statement::Unprepare()
{
    if (!m_session)
        return;
    const std::lock_guard lock(m_session->mutex);
    if (m_session->IsOpen() && m_opening == m_session->Openings()) {
        const bool isWhole = m_prepared.size() == 1 && m_rest == m_text.constData() + m_text.size();
        for (const Prepared &prepared : m_prepared)
            isWhole ? m_session->KeepIdle(m_text, prepared.handle) : void(sqlite3_finalize(prepared.handle));
    }
    m_prepared.clear();
    m_session.reset();
}

bool Statement::PrepareNext()
{
    const char *const end = m_text.constData() + m_text.size();
    while (m_rest < end) {
        sqlite3_stmt *handle = m_rest == m_text.constData() ? m_session->TakeIdle(m_text) : nullptr;
        const char *tail = end;
        if (!handle
            && sqlite3_prepare_v2(m_session->Handle(), m_rest, static_cast<int>(end - m_rest), &handle, &tail)
                != SQLITE_OK)
            m_session->Fail();
        m_rest = tail;
        if (!handle)
            continue; // only blanks or a comment
        Prepared prepared{handle, {}};
        for (int position = 1; position <= sqlite3_bind_parameter_count(handle); ++position)
            prepared.params.push_back(m_params.Discover(sqlite3_bind_parameter_name(handle, position)));
        m_prepared.push_back(std::move(prepared));
        return true;
    }
    return false;
}

qint64 Statement::Run(Rows *rows)
{
    const std::shared_ptr<Session> session = m_database.CurrentSession();
    const std::lock_guard lock(session->mutex);
    session->Handle();
    try {
        Prepare();
    } catch (const Error &) {
        if (m_prepared.empty())
            throw;
        // What runs first may make the table that a later statement misses.
    }

    // Several statements stand or fall together.
    std::optional<Transaction> transaction;
    std::optional<Savepoint> savepoint;
    const bool unknown = m_rest < m_text.constData() + m_text.size();
    const bool writes = std::any_of(m_prepared.begin(), m_prepared.end(),
                                    [](const Prepared &prepared) { return !sqlite3_stmt_readonly(prepared.handle); });
    if (unknown || (writes && m_prepared.size() > 1)) {
        if (session->InTransaction())
            savepoint.emplace(&m_database);
        else
            transaction.emplace(&m_database);
    }

    const int before = sqlite3_total_changes(session->Handle());
    for (size_t index = 0; index < m_prepared.size() || PrepareNext(); ++index)
        RunOne(m_prepared[index], rows);
    const int changed = sqlite3_total_changes(session->Handle()) - before;
    if (savepoint)
        savepoint->Keep();
    if (transaction && !transaction->Commit())
        throw Error(m_database.LastError());
    return changed;
}

void Statement::RunOne(const Prepared &prepared, Rows *rows)
{
    if (!sqlite3_stmt_readonly(prepared.handle))
        m_session->CheckMayWrite();
    m_params.CheckGiven(m_rest == m_text.constData() + m_text.size());
    for (size_t index = 0; index < prepared.params.size(); ++index)
        m_params[prepared.params[index]].Bind(prepared.handle, static_cast<int>(index) + 1);

    const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_reset)> reset(prepared.handle, sqlite3_reset);
    int result = sqlite3_step(prepared.handle);
    if (rows && sqlite3_column_count(prepared.handle) > 0)
        rows->Start(prepared.handle);
    for (; result == SQLITE_ROW; result = sqlite3_step(prepared.handle)) {
        if (rows)
            rows->Add(prepared.handle);
    }
    if (result != SQLITE_DONE) {
        const QString reason = m_session->LastError();
        m_session->CheckTransaction(reason);
        throw Error(reason);
    }
}
