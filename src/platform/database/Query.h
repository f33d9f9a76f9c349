/*
 * Declares a query together with the parts it hands out: record, values and fields. The parts are
 * PartOf objects without a count of their own; a reference to one counts for the query, which
 * therefore lives as long as any part is in use. They read the query's rows and cursor through a
 * plain reference back to it.
 */
#pragma once

#include "Mechanism.h"
#include "Rows.h"
#include "Statement.h"

class TDBQuery;

class TDBValue final : public PartOf<IDBValue> {
public:
    TDBValue(const TDBQuery &query, int column);

    Money AsMoney() const override;
    QDateTime AsDateTime() const override;
    double AsFloat() const override;
    qint64 AsInteger() const override;
    QString AsText() const override;
    QByteArray AsBytes() const override;
    bool IsNull() const override;
    QDate AsDate() const override;

    void Forget() { m_textOffset = -1; }

private:
    const Rows::Cell &Cell() const;
    QByteArrayView Text(const Rows::Cell &cell) const;

    const TDBQuery &m_query;
    int m_column;
    // The last text read: a column often has the same one in many rows.
    mutable QString m_text;
    // Offset of the cell that m_text came from; -1 is no real offset and forces a new conversion.
    mutable qsizetype m_textOffset = -1;
};

class TDBRecord final : public PartOf<IDBRecord> {
public:
    explicit TDBRecord(TDBQuery &query);

    int Count() const override;
    IDBValue *Value(int index) override;
    IDBValue *Value(const QString &name) override;

    void Forget(); // the rows have changed

private:
    TDBQuery &m_query;
    std::deque<TDBValue> m_values; // never moves one
};

class TDBField final : public PartOf<IDBField> {
public:
    TDBField(const TDBQuery &query, int column);

    QString Name() const override;

private:
    const TDBQuery &m_query;
    int m_column;
};

class TDBFields final : public PartOf<IDBFields> {
public:
    explicit TDBFields(const TDBQuery &query);

    int Count() const override;
    IDBField *At(int index) override;
    int IndexOf(const QString &name) const override;

private:
    const TDBQuery &m_query;
    std::deque<TDBField> m_fields;
};

class TDBQuery final : public TInterfacedObject, public IDBQuery {
public:
    explicit TDBQuery(TDBMechanism &database);

    QString LastError() const override { return m_error; }
    int RecordCount() const override { return m_rows.Count(); }
    int FieldCount() const override { return static_cast<int>(m_rows.Columns().size()); }
    IDBFields *Fields() override { return &m_fields; }
    IDBRecord *Record() override { return &m_record; }
    // Rows already read stay until the next Open or Close.
    void SetSQL(const QString &sql) override { m_statement.SetText(sql); }
    bool Open() override;
    bool Open(const QString &sql) override;
    bool IsOpen() const override { return m_open; }
    // Also true for a closed or empty query, as both have 0 rows.
    bool Eof() const override { return m_row >= m_rows.Count(); }
    void First() override { m_row = 0; }
    // Stops one past the last row: with 3 rows the cursor goes 0, 1, 2, 3 and stays at 3.
    void Next() override { m_row += Eof() ? 0 : 1; }
    void Close() override;
    IDBParams *Params() override { return &m_statement.Params(); }
    bool Open(const QString &sql, std::initializer_list<DBValue> values) override;

    const Rows &Result() const { return m_rows; }
    int Row() const { return m_row; }

private:
    // Declared before the statement, hence destroyed after it: the database outlives the statement
    // that uses it.
    Ref<TDBMechanism> m_database;
    Statement m_statement;
    Rows m_rows;
    int m_row = 0;
    bool m_open = false;
    QString m_error;
    // Counted through the query, so holding a Ref to them in here would keep the query alive
    // forever.
    TDBFields m_fields;
    TDBRecord m_record;
};
