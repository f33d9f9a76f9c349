/*
 * Stands for one SQLite database that several threads may share. The object is both the mechanism
 * and its database, so Database() hands out the same object under its other interface. Work goes
 * through CurrentSession, which gives the calling thread its session, while the connection string
 * and the list of sessions are common to all threads and sit behind m_mutex.
 */
#pragma once

#include "Session.h"
#include "frame/InterfacedObject.h"
#include "interfaces/database/IDBMechanism.h"

#include <memory>
#include <vector>

class TDBMechanism final : public TInterfacedObject, public IDBMechanism, public IDBDatabase {
public:
    explicit TDBMechanism(const QString &connectionString);
    ~TDBMechanism() override;

    QString Kind() const override { return QStringLiteral("SQLITE"); }
    IDBDatabase *Database() override { return this; }
    QString ConnectionString() const override;
    void SetConnectionString(const QString &text) override;
    Ref<IDBQuery> NewQuery() override;
    Ref<IDBCommand> NewCommand() override;
    bool HasTable(const QString &table) override;
    bool HasField(const QString &table, const QString &field) override;
    void BeginTransaction() override;
    bool Commit() override;
    void RollBack() override;
    bool InTransaction() const override;
    QString LastError() const override;
    void SetSavepoint() override;
    void ReleaseSavepoint() override;
    void RollBackToSavepoint() override;
    QString DataVersion(const QStringList &tables) override;

    void SetOpen(bool open) override;
    void ChangePassword(const QString &password) override;
    void Rest() override { CurrentSession()->Rest(); }

    std::shared_ptr<Session> CurrentSession() const; // the calling thread's
    void ReadBeside(const std::function<void()> &read);

private:
    DatabaseAccess Access() const;
    void CloseAll();

    const quint64 m_id; // an address may come back, this doesn't
    mutable std::mutex m_mutex; // guards what follows
    QString m_connectionString;
    // Weak, so this list keeps no session alive: lock an entry and expect null when its session is
    // gone.
    mutable std::vector<std::weak_ptr<Session>> m_sessions;
};
