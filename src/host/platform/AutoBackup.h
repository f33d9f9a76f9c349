#pragma once

#include "interfaces/host/IBackups.h"

// Copies of the database, made whenever the program ends, in a folder that the user chose.
namespace AutoBackup {

// "Enable=1;HintWhenBak=0;BackupPath=folder;AutoDelete=1;SaveLastCnt=10"; false when the folder can't be
// written to.
bool Set(const QString &settings);
QString Settings(); // empty before they were set
QString Folder(); // the one that is proposed, before it was set
QString SpareFolder(); // beside the database, for a copy that has no room there

QList<BackupCopy> Copies(); // of every database and in both folders, the newest first
QString NewName(const QString &database, BackupKind kind); // for a copy made now
// Copies a database that nobody writes to. Gives what went wrong, or nothing.
QString Copy(const QString &database, BackupKind kind);

// Copies a file, compares and only then gives the copy its name. False, maybe with the reason, when it can't be whole.
bool CopyWhole(const QString &file, const QString &copy, QString *reason = nullptr);
void RemoveUnfinished(); // copies that a killed program has left half made

// Whether the database has changed since its last copy; then it wants a check before it is copied.
bool IsDue(const QString &database);

// A running program owes a copy of what is changed in it. One that is ended from outside leaves that to the next start.
void SetOwed(bool owed);
bool IsOwed();

// Call when nobody writes to the database. Gives what went wrong, or nothing. Too many copies go, the
// oldest first, but only those of this database: one that was begun anew doesn't push out those before it.
QString Run(const QString &database);

} // namespace AutoBackup
