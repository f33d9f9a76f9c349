#pragma once

#include <QString>

// Lowers the script version of the database by one step, so that the next start runs its scripts again. The source
// says who asked for it. False when nothing was changed.
bool RunCSBUpdate(const QString &source);

// The version before this one; empty when it is none. Those from before the present tax law count as its first.
QString PreviousVersion(const QString &version);

// Asks whether to try the repair, does it and starts the program anew.
void OfferDatabaseRepair(const QString &source);

// In place of the message that a database operation has failed.
void ShowDBErrorInterceptor(QString &text, int code);
