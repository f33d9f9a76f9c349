#pragma once

#include "income/Export.h"
#include "interfaces/IDBMechanism.h"
#include "interfaces/IErrorInfo.h"

// What a user is told when the database fails; the statement and the reason go to the log.
inline const QString DatabaseFailure = QStringLiteral("执行数据库操作失败，请联系主管税务机关。");

// Statements on the hub's connection that raise Refused when they fail.
INCOME_API Ref<IDBQuery> Select(const QString &sql, std::initializer_list<DBValue> values, int code = ecDatabase);
INCOME_API qint64 Execute(const QString &sql, std::initializer_list<DBValue> values, int code = ecDatabase);
