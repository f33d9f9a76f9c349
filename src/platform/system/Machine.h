#pragma once

#include "interfaces/frame/Export.h"

#include <QStringList>

// What the machine is doing: its keyboard, its processes and who holds its files.
namespace Machine {

enum class Lock { Caps, Num, Scroll };

TELQUIN_API bool IsLockOn(Lock lock); // false on a machine without such a key
TELQUIN_API bool IsFileInUse(const QString &file); // another program works on it or locks it

// How long the machine runs, sleep included; setting the clock changes nothing. Another start has another name.
TELQUIN_API qint64 SecondsSinceStart();
TELQUIN_API QString StartName();

// By the name of the program's file, in any letter case; ".exe" at its end makes no difference.
TELQUIN_API int FindProcess(const QString &program); // 0 when none runs
// Ends it at once and waits for that; 0 or the system's error code.
TELQUIN_API int EndProcess(int id, int milliseconds);

// This process goes on as another program, whose file comes first; returns only when that can't be started.
TELQUIN_API void Become(const QStringList &command);

// Long work leaves much free memory behind, which the system can use.
TELQUIN_API void GiveBackMemory();

// From now on only the user can read what this program writes.
TELQUIN_API void KeepFilesPrivate();

} // namespace Machine
