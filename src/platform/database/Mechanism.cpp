/*
 * Gives each thread its own SQLite session for one connection string and passes transactions,
 * savepoints and schema questions on to the calling thread's session. Sessions are made on first
 * use and owned by a map local to the thread; the mechanism keeps weak pointers to them, so it can
 * close them all when the file or password changes. A transaction begun on one thread therefore
 * has to be ended on that thread, unless ReadBeside lends the session.
 */
#include "Mechanism.h"

#include "Command.h"
#include "DataKeeper.h"
#include "Query.h"
#include "frame/Painting.h"

#include <QRegularExpression>

#include <atomic>
#include <unordered_map>

#include <sqlite3.h>

namespace {

// Numbers are counted up from 1 and not reused. An address could come back for a later object and
// would then find the old session in a thread's map.
std::atomic<quint64> connections = 0;

// The calling thread's sessions by connection; they close when the thread ends.
thread_local std::unordered_map<quint64, std::shared_ptr<Session>> sessions;

// One value of "Provider=...;Data Source=...;Username=;Password=...;". Quotes around it keep a semicolon inside.
QString Setting(const QString &connectionString, QLatin1String name)
{
    // Group 1 is the name, group 2 a quoted value and group 3 a plain one. In Data
    // Source="a;b.db";Password=x the quotes keep the first value whole as a;b.db, and the second
    // is x. A doubled quote inside quotes stands for one.
    static const QRegularExpression pairs(QStringLiteral("([^=;]*)=(?:\"((?:[^\"]|\"\")*)\"(?=;|$)|([^;]*))"));
    for (const QRegularExpressionMatch &pair : pairs.globalMatch(connectionString)) {
        if (pair.captured(1).trimmed().compare(name, Qt::CaseInsensitive) != 0)
            continue;
        return pair.hasCaptured(2) ? pair.captured(2).replace(QStringLiteral("\"\""), QStringLiteral("\""))
                                   : pair.captured(3);
    }
    return {};
}

} // namespace

TDBMechanism::TDBMechanism(const QString &connectionString) : m_id(++connections), m_connectionString(connectionString)
{ }

TDBMechanism::~TDBMechanism()
{
    // Entries for this connection remain in the maps of other threads, so their sessions are
    // closed here and not left open until those threads end.
    CloseAll();
}

QString TDBMechanism::ConnectionString() const
{
    const std::lock_guard lock(m_mutex);
    return m_connectionString;
}

void TDBMechanism::SetConnectionString(const QString &text)
{
    // The access is read before and after the change, outside the lock, because reading it takes
    // the same lock. A change to other settings leaves the open sessions alone.
    const DatabaseAccess before = Access();
    {
        const std::lock_guard lock(m_mutex);
        m_connectionString = text;
    }
    const DatabaseAccess after = Access();
    if (after.file != before.file || after.password != before.password)
        CloseAll();
}

DatabaseAccess TDBMechanism::Access() const
{
    const QString text = ConnectionString();
    return {Setting(text, QLatin1String("Data Source")), Setting(text, QLatin1String("Password"))};
}

std::shared_ptr<Session> TDBMechanism::CurrentSession() const
{
    std::shared_ptr<Session> &session = sessions[m_id];
    if (!session) {
        // The session gets a function and not the values, so a call of it after a change sees the
        // new file and password.
        session = std::make_shared<Session>([this] { return Access(); });
        const std::lock_guard lock(m_mutex);
        // Sessions of ended threads leave empty weak pointers behind; they are dropped whenever a
        // new session is added.
        std::erase_if(m_sessions, [](const auto &other) { return other.expired(); });
        m_sessions.push_back(session);
    }
    return session;
}

void TDBMechanism::ReadBeside(const std::function<void()> &read)
{
    // The map is local to each thread. The caller's session is captured here and entered in the
    // map of the thread that runs the read, or CurrentSession would make a second one there.
    PaintDuring([&, session = CurrentSession()] {
        sessions[m_id] = session;
        read();
    });
}

void ReadBeside(IDBMechanism *database, const std::function<void()> &read)
{
    // The cast to a reference throws for any other implementation of the interface.
    dynamic_cast<TDBMechanism &>(*database).ReadBeside(read);
}

void TDBMechanism::CloseAll()
{
    std::vector<std::weak_ptr<Session>> all;
    {
        const std::lock_guard lock(m_mutex);
        // The list is copied, so the lock is not held while sessions close.
        all = m_sessions;
    }
    for (const auto &one : all) {
        if (const std::shared_ptr<Session> session = one.lock())
            session->Close();
    }
}

Ref<IDBQuery> TDBMechanism::NewQuery()
{
    return MakeRef<TDBQuery>(*this);
}

Ref<IDBCommand> TDBMechanism::NewCommand()
{
    return MakeRef<TDBCommand>(*this);
}

bool TDBMechanism::HasTable(const QString &table)
{
    // An empty field is passed to SQLite as a null column name, and it then checks for the table
    // alone.
    return HasField(table, {});
}

bool TDBMechanism::HasField(const QString &table, const QString &field)
{
    const std::shared_ptr<Session> session = CurrentSession();
    const std::lock_guard lock(session->mutex);
    return sqlite3_table_column_metadata(session->Handle(), nullptr, table.toUtf8().constData(),
                                         field.isEmpty() ? nullptr : field.toUtf8().constData(), nullptr, nullptr,
                                         nullptr, nullptr, nullptr)
        == SQLITE_OK;
}

void TDBMechanism::BeginTransaction()
{
    CurrentSession()->Begin();
}

bool TDBMechanism::Commit()
{
    return CurrentSession()->Commit();
}

void TDBMechanism::RollBack()
{
    CurrentSession()->RollBack();
}

bool TDBMechanism::InTransaction() const
{
    return CurrentSession()->InTransaction();
}

QString TDBMechanism::LastError() const
{
    return CurrentSession()->Lost();
}

void TDBMechanism::SetSavepoint()
{
    CurrentSession()->SetSavepoint();
}

void TDBMechanism::ReleaseSavepoint()
{
    CurrentSession()->ReleaseSavepoint();
}

void TDBMechanism::RollBackToSavepoint()
{
    CurrentSession()->RollBackToSavepoint();
}

QString TDBMechanism::DataVersion(const QStringList &tables)
{
    return CurrentSession()->DataVersion(tables);
}

void TDBMechanism::SetOpen(bool open)
{
    if (!open)
        return CloseAll();
    const std::shared_ptr<Session> session = CurrentSession();
    const std::lock_guard lock(session->mutex);
    // Asking for the handle is what opens the file, and this concerns just the calling thread;
    // closing concerns all of them.
    session->Handle();
}

void TDBMechanism::ChangePassword(const QString &password)
{
    CloseAll(); // the other threads read the file with the old key
    CurrentSession()->ChangePassword(password);
    // The text is changed directly, since SetConnectionString would notice the new password and
    // close the sessions again.
    const std::lock_guard lock(m_mutex);
    const QString old = QStringLiteral("Password=") + Setting(m_connectionString, QLatin1String("Password"));
    m_connectionString.replace(old, QStringLiteral("Password=") + password);
}
