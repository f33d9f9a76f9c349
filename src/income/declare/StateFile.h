#pragma once

#include "interfaces/income/IKRV_DeclareInfo.h"

// Other programs of the desktop follow accepted declarations by a file and an event.

// Whether the record's row, as it is stored still, tells them something else. What can't be read is no news.
bool HasNews(const QString &table, const IKRV_DeclareInfo &record);
// Adds an entry and sets the event; a failure is only logged.
void WriteStateFile(const IKRV_DeclareInfo &record, const QString &fileKind);
