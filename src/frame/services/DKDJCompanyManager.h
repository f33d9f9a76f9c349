#pragma once

#include "frame/Accessor.h"
#include "interfaces/accounts/IDKDJCompanyManager.h"

// Null when the service can't be had; the reason is in the log.
inline IDKDJCompanyManager *GetDKDJCompanyManager()
{
    static Accessor<IDKDJCompanyManager> accessor("DKDJCompanyManager", "创建代扣代缴系统管理接口失败！");
    return accessor.Find();
}
