#pragma once

#include "frame/services/GlobalVars.h"
#include "frame/services/PlatformManager.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "platform/system/LoadedModule.h"
#include "platform/system/Paths.h"

// Which part of the desktop this library belongs to. A library of the host's own folder belongs to the withholding
// part.

inline QString GetOwnModuleFileName()
{
    static const int own = 0;
    return LoadedModule(&own).file;
}

inline QString GetOwnSubAppCode()
{
    return GetOwnModuleFileName().startsWith(Paths::Modules() + u'/') ? QStringLiteral("M9")
                                                                      : GetPlatformManager()->CurrentSubApp();
}

inline QString GetOwnSubAppPath()
{
    return GetPlatformManager()->SubAppPath(GetOwnSubAppCode());
}

inline ISubAppInfo *GetOwnSubAppInfo()
{
    return GlobalDKDJSubAppInfo();
}

inline int GetOwnSubAppValue()
{
    return 0; // the host keeps none
}
