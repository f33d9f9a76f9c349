#pragma once

#include "frame/Accessor.h"
#include "interfaces/accounts/ISBMMManager.h"

// Null when the service can't be had; the reason is in the log.
inline ISBMMManager *GetSBMMManager()
{
    static Accessor<ISBMMManager> accessor("SBMMManager", "创建申报密码管理接口失败！");
    return accessor.Find();
}
