#include "Statements.h"

#include "frame/services/GlobalVars.h"

Ref<IDBQuery> Select(const QString &sql, std::initializer_list<DBValue> values, int code, const QString &message)
{
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    if (!query->Open(sql, values)) {
        LogSQLError(sql, query->LastError());
        throw Refusal(code, message);
    }
    return query;
}

void Execute(const QString &sql, std::initializer_list<DBValue> values)
{
    Execute(GlobalDKDJMechanism()->NewCommand().Get(), sql, values);
}

void Execute(IDBCommand *command, const QString &sql, std::initializer_list<DBValue> values, int code)
{
    if (command->Execute(sql, values))
        return;
    LogSQLError(sql, command->LastError());
    throw Refusal(code, DatabaseFailure);
}

void Require(bool isWritten, const RowWriter &writer, int code)
{
    if (isWritten)
        return;
    LogSQLError(writer.Table(), writer.LastError());
    throw Refusal(code, DatabaseFailure);
}

void Commit(Transaction &transaction)
{
    if (!transaction.Commit())
        throw Refusal(ecDatabase, DatabaseFailure);
}

qint64 StoredChanges()
{
    return Select(QStringLiteral("SELECT total_changes()"), {})->Record()->Value(0)->AsInteger();
}
