#pragma once

#include "Params.h"
#include "Session.h"

#include <memory>
#include <vector>

class Rows;
class TDBMechanism;

// The text of a query or command, one statement or several, prepared once and run again and again.
class Statement {
public:
    // The parameters belong to the query or command that holds the statement.
    Statement(TDBMechanism &database, const IInterface &owner) : m_database(database), m_params(owner) { }
    ~Statement() { Unprepare(); }
    Q_DISABLE_COPY_MOVE(Statement)

    void SetText(const QString &sql);
    TDBParams &Params(); // known as far as the text can be prepared before it runs
    void SetValues(std::initializer_list<DBValue> values) { m_params.SetValues(values); }
    void ClearValues() { m_params.ClearValues(); }
    void Prepare(); // raises
    void Unprepare();
    // Gives the number of changed rows; raises. The rows are those of the last statement that has any.
    qint64 Run(Rows *rows = nullptr);

private:
    struct Prepared {
        sqlite3_stmt *handle;
        std::vector<int> params;
    };

    bool PrepareNext(); // false at the end of the text
    void RunOne(const Prepared &prepared, Rows *rows);

    TDBMechanism &m_database;
    TDBParams m_params;
    QString m_sql;
    QByteArray m_text;
    const char *m_rest = nullptr; // what of the text is not prepared yet
    std::vector<Prepared> m_prepared;
    std::shared_ptr<Session> m_session;
    int m_opening = 0;
};
