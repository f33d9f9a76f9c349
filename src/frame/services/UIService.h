#pragma once

#include "frame/Accessor.h"
#include "interfaces/basefuncs/IUIService.h"

// The UI service itself. Forms and managers take GlobalUIService, which can divert database failures.
inline IUIService *GetUIService()
{
    static Accessor<IUIService> accessor("UIService", "创建通用界面管理接口失败！", "Default");
    return accessor.Get();
}
