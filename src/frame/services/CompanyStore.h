#pragma once

#include "frame/Accessor.h"
#include "interfaces/globals/ICompanyStore.h"

inline ICompanyStore *GetCompanyStore()
{
    static Accessor<ICompanyStore> accessor("GetCompanyStore", "创建扣缴义务人存储接口失败！");
    return accessor.Get();
}
