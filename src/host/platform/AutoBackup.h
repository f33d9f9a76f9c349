#pragma once

#include <QString>

// Copies of the database, made whenever the program ends, in a folder that the user chose.
namespace AutoBackup {

// "Enable=1;HintWhenBak=0;BackupPath=folder;AutoDelete=1;SaveLastCnt=10"; false when the folder can't be
// written to.
bool Set(const QString &settings);

// Call when nothing has the database open any more. Gives what went wrong, or nothing.
QString Run(const QString &database);

} // namespace AutoBackup
