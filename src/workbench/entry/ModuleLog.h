#pragma once

#include <QString>

// A line in the month's log of how the program started, in GBK for the support's tools.
void WriteModuleLog(const QString &message);
