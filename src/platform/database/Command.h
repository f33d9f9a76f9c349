/*
 * Declares the command that ties one statement to a database connection and keeps the outcome of
 * its last run.
 */
#pragma once

#include "Mechanism.h"
#include "Statement.h"

class TDBCommand final : public TInterfacedObject, public IDBCommand {
public:
    explicit TDBCommand(TDBMechanism &database) : m_database(&database), m_statement(database, *this) { }

    QString LastError() const override { return m_error; }
    void SetSQL(const QString &sql) override { m_statement.SetText(sql); }
    void Reset() override;
    bool Execute() override;
    bool Execute(const QString &sql) override;
    IDBParams *Params() override { return &m_statement.Params(); }
    bool Prepare() override;
    void Unprepare() override { m_statement.Unprepare(); }
    qint64 ChangedRows() const override { return m_changed; }
    bool Execute(const QString &sql, std::initializer_list<DBValue> values) override;

private:
    template <class Action>
    bool Try(Action action);

    /* Keeps the database alive as long as the command. It is declared before the statement and so
       released after it. */
    Ref<TDBMechanism> m_database;
    Statement m_statement;
    QString m_error;
    /* Stays 0 after a failure and after Prepare. */
    qint64 m_changed = 0;
};
