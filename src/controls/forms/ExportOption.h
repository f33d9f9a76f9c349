#pragma once

#include "controls/Export.h"
#include "interfaces/frame/IExportInfo.h"

// Asks whether a list is exported in the layout of the import template or of the authority's form, and to
// which file. 0 with file name and export kind (0 or 1) in the export info, which is made when it is empty;
// -1 when cancelled.
CONTROLS_API int ShowExportFBOption(const QString &title, Ref<IExportInfo> &exportInfo, const QString &filter);
