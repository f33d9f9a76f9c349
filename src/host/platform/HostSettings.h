#pragma once

#include <QSettings>

// What the host itself remembers for the user: operator, network, security types.
QSettings &HostSettings();

// A program that was killed while it wrote settings leaves an empty lock beside them, and the next one would wait half a
// minute for it. Only while no other runs.
void RemoveEmptyLocks();
