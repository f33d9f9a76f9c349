#pragma once

#include "frame/Accessor.h"
#include "interfaces/globals/IColumnSetManager.h"

// Null when there is none; the reason is in the log.
inline IColumnSetManager *GetColumnSetManager()
{
    static Accessor<IColumnSetManager> accessor("ColumnSetManager", "创建列设置管理接口失败！");
    return accessor.Find();
}
