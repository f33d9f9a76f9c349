#pragma once

#include <QString>

// Tells the service how taxes are paid. The event is that of withheld tax unless another is named.
void startHotTrack(const QString &kzzd, const QString &kzzd1,
                   const QString &event = QStringLiteral("TELQUINP132010000007"));
