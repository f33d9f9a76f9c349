#pragma once

#include "PartOf.h"
#include "interfaces/database/IDBQuery.h"

#include <deque>

struct sqlite3_stmt;

class TDBParam final : public PartOf<IDBParam> {
public:
    using PartOf::PartOf;

    QString Name() const override { return m_name; }
    TDBDataType DataType() const override { return m_type; }
    void SetDataType(TDBDataType type) override { m_type = type; }
    const DBValue &Value() const override { return m_value; }
    void SetValue(const DBValue &value) override { m_value = value; }

    void SetName(const QString &name) { m_name = name; }
    void Bind(sqlite3_stmt *statement, int position); // raises when the value doesn't suit the type

private:
    void BindText(sqlite3_stmt *statement, int position, const QString &text);

    QString m_name;
    TDBDataType m_type = dbtUnknown;
    DBValue m_value;
    QByteArray m_text; // the engine reads it while the statement runs
};

class TDBParams final : public PartOf<IDBParams> {
public:
    using PartOf::PartOf;

    int Count() const override { return m_count; }
    IDBParam *At(int index) override { return index >= 0 && index < m_count ? &m_params[index] : nullptr; }
    IDBParam *Find(const QString &name) override;
    void SetValues(std::initializer_list<DBValue> values) override;

    void Forget(); // another text
    void Restart() { m_count = 0; } // the same text is prepared again: names come back in the same order
    int Discover(const char *name); // the index of a parameter of the text; null for "?"
    TDBParam &operator[](int index) { return m_params[index]; }
    void ClearValues();
    void CheckGiven(bool complete) const; // raises when SetValues gave fewer or more values than the text takes

private:
    int IndexOf(const QString &name) const;
    TDBParam &Make(int index);

    std::deque<TDBParam> m_params; // never moves one
    int m_count = 0;
    int m_given = -1; // values in one go
};
