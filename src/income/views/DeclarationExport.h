#pragma once

#include <QString>

inline const QString StandardExport = QStringLiteral("export_standard_form");
inline const QString HallExport = QStringLiteral("export_hall_form");

// Asks where to and exports the month's declaration in one of these forms. A month that isn't accepted yet has to be
// complete. True when it was exported.
bool ExportDeclaration(const QString &form);
