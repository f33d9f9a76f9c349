#pragma once

#include "frame/Accessor.h"
#include "interfaces/accounts/ICZYManager.h"

// Null when the service can't be had; the reason is in the log.
inline ICZYManager *GetCZYManager()
{
    static Accessor<ICZYManager> accessor("CZYManager", "创建操作员信息管理单元出错。");
    return accessor.Find();
}
