#pragma once

#include "interfaces/database/IDBMechanism.h"

// Rolls back at the end of the scope unless committed:
//
//   Transaction transaction(GlobalDKDJMechanism());
//   return Store(rows) && transaction.Commit();
class Transaction {
public:
    explicit Transaction(IDBMechanism *database) : m_database(database) { m_database->BeginTransaction(); }
    ~Transaction()
    {
        if (m_open)
            m_database->RollBack();
    }
    Q_DISABLE_COPY_MOVE(Transaction)

    [[nodiscard]] bool Commit()
    {
        m_open = false;
        return m_database->Commit();
    }

private:
    IDBMechanism *m_database;
    bool m_open = true;
};

// One record of many inside a transaction: its statements are undone at the end of the scope unless kept.
class Savepoint {
public:
    explicit Savepoint(IDBMechanism *database) : m_database(database) { m_database->SetSavepoint(); }
    ~Savepoint()
    {
        if (m_open)
            m_database->RollBackToSavepoint();
    }
    Q_DISABLE_COPY_MOVE(Savepoint)

    void Keep()
    {
        m_open = false;
        m_database->ReleaseSavepoint();
    }

private:
    IDBMechanism *m_database;
    bool m_open = true;
};
