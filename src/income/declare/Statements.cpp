#include "Statements.h"

#include "DeclareManager.h"
#include "frame/services/GlobalVars.h"

Ref<IDBQuery> Select(const QString &sql, std::initializer_list<DBValue> values, int code)
{
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    if (!query->Open(sql, values)) {
        LogSQLError(sql, query->LastError());
        throw Refused(code, DatabaseFailure);
    }
    return query;
}

qint64 Execute(const QString &sql, std::initializer_list<DBValue> values, int code)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    if (!command->Execute(sql, values)) {
        LogSQLError(sql, command->LastError());
        throw Refused(code, DatabaseFailure);
    }
    return command->ChangedRows();
}
