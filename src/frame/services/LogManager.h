#pragma once

#include "frame/Accessor.h"
#include "interfaces/accounts/ILogManager.h"

// Null when the service can't be had; the reason is in the log.
inline ILogManager *GetLogManager()
{
    static Accessor<ILogManager> accessor("LogManager", "创建热点采集管理接口失败！");
    return accessor.Find();
}
