#pragma once

#include "IDBCommand.h"

// The database behind a connection.
struct IDBDatabase : virtual IInterface {
    // Raises when the database can't be opened. A closed one opens by itself at the next statement.
    virtual void SetOpen(bool open) = 0;
    virtual void ChangePassword(const QString &password) = 0; // raises on failure, the old password then holds
    virtual void Rest() = 0; // gives back the memory of what the calling thread has read, which takes a moment
};

// A connection. Every thread that uses it works on a connection of its own to the same database, with
// transactions of its own; a query or command belongs to one thread at a time.
//
// Transactions nest: only the outermost commit writes, and a roll back at any level discards everything since
// the outermost begin. After an inner roll back no statement changes data until the outermost level has ended,
// and its commit fails. frame/Transaction.h has the guards that every caller should use.
struct IDBMechanism : virtual IInterface {
    static constexpr char Guid[] = "{0A375635-B6CB-4859-8E08-AD839F88BF38}";

    virtual QString Kind() const = 0; // "SQLITE"
    virtual IDBDatabase *Database() = 0;
    virtual QString ConnectionString() const = 0;
    virtual void SetConnectionString(const QString &text) = 0;
    virtual Ref<IDBQuery> NewQuery() = 0;
    virtual Ref<IDBCommand> NewCommand() = 0;
    virtual bool HasTable(const QString &table) = 0;
    virtual bool HasField(const QString &table, const QString &field) = 0;
    virtual void BeginTransaction() = 0;
    [[nodiscard]] virtual bool Commit() = 0; // false: nothing was written, the reason is in LastError
    virtual void RollBack() = 0; // no harm when nothing is open
    virtual bool InTransaction() const = 0;
    virtual QString LastError() const = 0; // of the last commit, or of a begin that failed

    // Savepoints undo one record's statements inside a transaction, and nothing else. They nest.
    virtual void SetSavepoint() = 0;
    virtual void ReleaseSavepoint() = 0;
    virtual void RollBackToSavepoint() = 0; // and releases it

    // Stays the same for a thread as long as nobody has changed the data, here or in another program; with names, as
    // long as this thread has left those tables alone and nobody else has written. What is asked for in a transaction
    // holds once that is committed.
    virtual QString DataVersion(const QStringList &tables = {}) = 0;
};
