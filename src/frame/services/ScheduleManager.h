#pragma once

#include "frame/Accessor.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

inline IKRV_ScheduleManager *GetScheduleManager()
{
    static Accessor<IKRV_ScheduleManager> accessor("KRV_ScheduleManager", "创建附表管理接口失败！");
    return accessor.Find();
}
