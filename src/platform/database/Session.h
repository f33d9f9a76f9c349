#pragma once

#include "frame/Error.h"

#include <QMultiHash>

#include <functional>
#include <mutex>

struct sqlite3;
struct sqlite3_stmt;

struct DatabaseAccess {
    QString file;
    QString password; // a file without one is not enciphered
};

// The connection of one thread: the open file and its transaction.
class Session {
public:
    using AccessSource = std::function<DatabaseAccess()>;

    explicit Session(AccessSource access) : m_access(std::move(access)) { }
    ~Session() { Close(); }
    Q_DISABLE_COPY_MOVE(Session)

    // Held by whoever works with the handle, since another thread may close the database.
    std::recursive_mutex mutex;

    sqlite3 *Handle(); // opens a closed file; raises
    void Close(); // an open transaction is lost
    bool IsOpen() const { return m_handle != nullptr; }
    int Openings() const { return m_openings; } // prepared statements last until the next one
    void ChangePassword(const QString &password); // raises
    void Rest();

    // A statement that nobody uses any more stays prepared: most texts come again. Null when there is none.
    sqlite3_stmt *TakeIdle(const QByteArray &sql);
    void KeepIdle(const QByteArray &sql, sqlite3_stmt *statement);

    void Begin();
    bool Commit(); // false: nothing was written, Lost tells why
    void RollBack();
    bool InTransaction() const { return m_depth > 0; }
    void SetSavepoint();
    void ReleaseSavepoint();
    void RollBackToSavepoint();
    QString DataVersion(const QStringList &tables);

    const QString &Lost() const { return m_lost; }
    void CheckMayWrite() const; // raises when the open transaction is lost
    void CheckTransaction(const QString &reason); // a full disk and the like make the engine roll back by itself
    QString LastError() const; // the engine's text
    [[noreturn]] void Fail() const { throw Error(LastError()); }

private:
    void Run(const char *sql);
    void Lose(const QString &reason);
    void InSavepoint(const char *sql);

    AccessSource m_access;
    sqlite3 *m_handle = nullptr;
    int m_openings = 0;
    int m_undone = 0; // transactions, which aren't counted back
    QMultiHash<QByteArray, sqlite3_stmt *> m_idle;
    QHash<QByteArray, qint64> m_written; // rows by table since the file was opened
    int m_depth = 0;
    int m_savepoints = 0;
    QString m_lost; // why the open or last transaction can't be committed
};
