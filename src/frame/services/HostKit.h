#pragma once

#include "frame/Accessor.h"
#include "interfaces/host/IHostKit.h"

inline IHostKit *HostKit()
{
    static Accessor<IHostKit> accessor("HostKit", "创建主程序接口失败！", "Default");
    return accessor.Get();
}
