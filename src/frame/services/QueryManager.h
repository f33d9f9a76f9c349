#pragma once

#include "frame/Accessor.h"
#include "interfaces/query/IKRV_QueryManager.h"

// Null when the service can't be had; the reason is in the log.
inline IKRV_QueryManager *GetQueryManager()
{
    static Accessor<IKRV_QueryManager> accessor("KRV_QueryManager", "创建申报查询管理接口失败！");
    return accessor.Find();
}
