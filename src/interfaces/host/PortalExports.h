#pragma once

#include "interfaces/frame/Export.h"

#include <QString>

extern "C" {

// Opens the view of a function for the portal (the first argument). Gives its id, -1 when there is nothing to show, or
// 0 after a failure, with the reason under DKDJERR in the parameters.
TELQUIN_API int DKDJViewCenter(void *manager, int application, const QString &code, QString &parameters);
}

// What the portal exports for the host's pages. All do the same: the function code in the parameters decides which view
// opens ("FuncCode=M9300-22-00-00-00;").
using PortalEntry = void (*)(int application, int frame, QString &parameters);
