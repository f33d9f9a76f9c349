#pragma once

#include <QString>

// The picture's own log: one file a day in the user's folder, kept for a week.
void WriteShareLog(const QString &message);
