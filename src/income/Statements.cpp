#include "Statements.h"

#include "frame/services/GlobalVars.h"
#include "platform/database/DataKeeper.h"

QString DescribeFailure(const QString &reason, const QString &otherwise)
{
    const DatabaseFault fault = ExplainFault(reason);
    return fault.reason.isEmpty() || fault.isDamaged ? otherwise : fault.reason;
}

Ref<IDBQuery> Select(const QString &sql, std::initializer_list<DBValue> values, int code, const QString &message)
{
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    if (!query->Open(sql, values)) {
        const QString reason = query->LastError();
        LogSQLError(sql, reason);
        throw Refusal(code, DescribeFailure(reason, message));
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
    const QString reason = command->LastError();
    LogSQLError(sql, reason);
    throw Refusal(code, DescribeFailure(reason));
}

void Require(bool isWritten, const RowWriter &writer, int code)
{
    if (isWritten)
        return;
    LogSQLError(writer.Table(), writer.LastError());
    throw Refusal(code, DescribeFailure(writer.LastError()));
}

void Commit(Transaction &transaction)
{
    if (!transaction.Commit())
        throw Refusal(ecDatabase, DescribeFailure(GlobalDKDJMechanism()->LastError()));
}
