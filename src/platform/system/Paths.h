#pragma once

#include "interfaces/frame/Export.h"

#include <QString>

// The folders of the program, without a slash at the end; those that are written to exist.
namespace Paths {

TELQUIN_API QString Installation(); // TELQUIN_INSTALL, or the folder of the program
TELQUIN_API QString Modules(); // the libraries that the host loads
TELQUIN_API QString Data(); // what ships with the program; never written to
TELQUIN_API QString User(); // TELQUIN_HOME, or the user's own data folder for the program
TELQUIN_API QString Backups(); // in TELQUIN_HOME, or among the user's documents; made by the first backup
TELQUIN_API QString Temporary(); // belongs to this process and goes with it

} // namespace Paths
