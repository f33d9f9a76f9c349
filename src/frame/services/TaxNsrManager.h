#pragma once

#include "frame/Accessor.h"
#include "interfaces/taxpayer/ITaxNsrManager.h"

// Null when the service can't be had; the reason is in the log.
inline ITaxNsrManager *GetTaxNsrManager()
{
    static Accessor<ITaxNsrManager> accessor("TaxNsrManager", "创建纳税人管理接口失败！");
    return accessor.Find();
}
