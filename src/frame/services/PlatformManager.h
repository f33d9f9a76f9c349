#pragma once

#include "frame/Accessor.h"
#include "interfaces/host/IPlatformManager.h"

inline IPlatformManager *GetPlatformManager()
{
    static Accessor<IPlatformManager> accessor("PlatformManager", "创建门户代理平台组件接口失败！", "Default");
    return accessor.Get();
}
