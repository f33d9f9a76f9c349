#pragma once

#include "controls/Export.h"

#include <QString>

// The file dialogs of the desktop, described in the shared picture while they are open. A cancelled dialog
// gives false and leaves the name as it was. The filter is pairs of description and pattern joined by "|".
CONTROLS_API bool ShowOpenFileDialog(QString &fileName, const QString &title, const QString &filter,
                                     const QString &defaultExtension);
CONTROLS_API bool ShowSaveFileDialog(QString &fileName, const QString &title, const QString &filter,
                                     const QString &defaultExtension, bool confirmOverwrite = true);
// Starts in folder, or in the current one when that doesn't exist.
CONTROLS_API bool ShowFolderDialog(QString &folder, const QString &title);
