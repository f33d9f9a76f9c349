#pragma once

#include "Refusal.h"
#include "frame/RowWriter.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"

// What a user is told when the database fails; the statement and the reason go to the log.
inline const QString DatabaseFailure = QStringLiteral("执行数据库操作失败，请联系主管税务机关。");

// The same, unless the user can mend the reason himself, as when the disk is full.
INCOME_API QString DescribeFailure(const QString &reason, const QString &otherwise = DatabaseFailure);

// Statements on the hub's connection. All of these raise a Refusal when they fail.
INCOME_API Ref<IDBQuery> Select(const QString &sql, std::initializer_list<DBValue> values, int code = ecDatabase,
                                const QString &message = DatabaseFailure);
INCOME_API void Execute(const QString &sql, std::initializer_list<DBValue> values);
// With a command that is kept, the same statement isn't prepared again.
INCOME_API void Execute(IDBCommand *command, const QString &sql, std::initializer_list<DBValue> values,
                        int code = ecDatabase);
// Looks at what a writer answers.
INCOME_API void Require(bool isWritten, const RowWriter &writer, int code = ecDatabase);
INCOME_API void Commit(Transaction &transaction);

// All or nothing, also inside a transaction that goes on after a failure.
template <class Work>
void AsOne(Work &&work)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    if (database->InTransaction()) {
        Savepoint savepoint(database);
        work();
        savepoint.Keep();
    } else {
        Transaction transaction(database);
        work();
        Commit(transaction);
    }
}
