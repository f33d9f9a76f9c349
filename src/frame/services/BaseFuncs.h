#pragma once

#include "frame/Accessor.h"
#include "interfaces/basefuncs/IBaseFuncs.h"

inline IBaseFuncs *GetBaseFuncs()
{
    static Accessor<IBaseFuncs> accessor("GetBaseFuncs", "创建公共函数集组件接口失败！", "Default");
    return accessor.Get();
}
