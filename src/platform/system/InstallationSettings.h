#pragma once

#include "interfaces/frame/Export.h"

#include <QString>

// Keys, passwords and addresses of this installation, from data/installation.ini:
//
//   InstallationSetting("Keys/StringCipher")
//
// Raises an Error that names file and key when there is no such value.
TELQUIN_API QString InstallationSetting(const QString &name);
TELQUIN_API QString InstallationSetting(const QString &name, const QString &fallback);
