#pragma once

#include "frame/Accessor.h"
#include "interfaces/spreadsheet/IExcelService.h"

inline IExcelService *GetExcelService()
{
    static Accessor<IExcelService> accessor("GetExcelService", "创建Excel管理组件接口失败！", "Default");
    return accessor.Get();
}
