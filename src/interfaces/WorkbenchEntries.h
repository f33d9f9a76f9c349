#pragma once

#include "Export.h"

#include <QString>

// What the host calls of the workbench module, in this order. No exception leaves them.
extern "C" {

TELQUIN_API bool InitSubApp(); // after all modules are loaded; false ends the program
// Logs the user in and writes ExecuteRet=True or ExecuteRet=False into the parameters.
TELQUIN_API void ExtraInit(QString &parameters);
TELQUIN_API bool ShowFrmView(int mainWindow, const QString &parameters); // the home page, through HostKit
TELQUIN_API bool CloseCustomDBConn();
TELQUIN_API bool FreeDLLProc(); // the user wants to leave; false keeps the program open
}
