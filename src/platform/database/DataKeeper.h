#pragma once

#include "interfaces/database/IDBService.h"
#include "interfaces/frame/Export.h"

#include <functional>

// The database library of the process.
TELQUIN_API Ref<IDBService> NewDBService();

// Brings the tables up to date: runs every step of the folder that is newer than the version kept in CSB, and
// all of them on a new file. data/schema/README.md tells how a step looks. Raises when a step fails; the steps
// before it stay done.
TELQUIN_API void UpdateSchema(IDBMechanism *database, const QString &folder);
// Raises when a newer program has written the database: this one would lose what it doesn't know.
TELQUIN_API void RequireKnownVersion(IDBMechanism *database, const QString &folder);

// Reads beside the windows, which paint meanwhile. It works on the calling thread's own connection, so that nothing is
// opened and an open transaction is seen. What asks the database in between waits.
TELQUIN_API void ReadBeside(IDBMechanism *database, const std::function<void()> &read);

// What keeps a database from being used, in words for the user; empty for a text that tells no such thing.
struct DatabaseFault {
    QString reason;
    bool isDamaged = false; // only another copy helps
};
TELQUIN_API DatabaseFault ExplainFault(const QString &error);
