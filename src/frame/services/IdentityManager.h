#pragma once

#include "frame/Accessor.h"
#include "interfaces/accounts/IIdentityManager.h"

// Null when the service can't be had; the reason is in the log.
inline IIdentityManager *GetIdentityManager()
{
    static Accessor<IIdentityManager> accessor("DKDJCompanyManager", "创建代扣代缴系统管理接口失败！");
    return accessor.Find();
}
