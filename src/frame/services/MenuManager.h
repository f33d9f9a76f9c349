#pragma once

#include "frame/Accessor.h"
#include "interfaces/host/IMenuManager.h"

// Null when there is no host menu; the reason is in the log.
inline IMenuManager *GetMenuManager()
{
    static Accessor<IMenuManager> accessor("MenuManager", "创建代理版管理接口失败！");
    return accessor.Find();
}
