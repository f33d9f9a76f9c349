#pragma once

#include "frame/Accessor.h"
#include "interfaces/pension/IKRV_GryljManager.h"

// Null when the service can't be had; the reason is in the log.
inline IKRV_GryljManager *GetGryljManager()
{
    static Accessor<IKRV_GryljManager> accessor("KRV_GryljManager", "创建纳税人个人养老金管理接口失败！");
    return accessor.Find();
}
