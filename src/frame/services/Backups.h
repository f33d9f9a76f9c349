#pragma once

#include "frame/Accessor.h"
#include "interfaces/host/IBackups.h"

inline IBackups *GetBackups()
{
    static Accessor<IBackups> accessor("Backups", "创建备份接口失败！", "Default");
    return accessor.Get();
}
