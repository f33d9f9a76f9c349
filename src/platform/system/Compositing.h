#pragma once

#include "interfaces/frame/Export.h"

// Whether the desktop blends see-through windows; without it their clear parts would show black.
TELQUIN_API bool DesktopBlendsWindows();
