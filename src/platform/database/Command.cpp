/*
 * Runs one SQL statement and turns an exception from it into false and a stored error text, so
 * that callers test the result and then read LastError.
 */
#include "Command.h"

template <class Action>
bool TDBCommand::Try(Action action)
{
    // Cleared first, so a failed run reports 0 rows and not the count before it.
    m_changed = 0;
    m_error.clear();
    try {
        action();
    } catch (const std::exception &exception) {
        m_error = QString::fromUtf8(exception.what());
        return false;
    }
    return true;
}

void TDBCommand::Reset()
{
    m_statement.ClearValues();
    m_error.clear();
}

bool TDBCommand::Execute()
{
    return Try([&] { m_changed = m_statement.Run(); });
}

bool TDBCommand::Execute(const QString &sql)
{
    m_statement.SetText(sql);
    return Execute();
}

bool TDBCommand::Execute(const QString &sql, std::initializer_list<DBValue> values)
{
    m_statement.SetText(sql);
    m_statement.SetValues(values);
    return Execute();
}

bool TDBCommand::Prepare()
{
    return Try([&] { m_statement.Prepare(); });
}
