#pragma once

#include "frame/Accessor.h"
#include "interfaces/payment/IHdTfSxfManager.h"
#include "interfaces/payment/ISCJYTaxPayManager.h"
#include "interfaces/payment/ITaxPayG3Manager.h"
#include "interfaces/payment/ITaxPayThirdManager.h"
#include "interfaces/payment/ITaxPayYLManager.h"

// The managers of payments. Each is null when it can't be made; the log says why.

inline ITaxPayG3Manager *GetTaxPayG3Manager()
{
    static Accessor<ITaxPayG3Manager> accessor("TaxPayG3Manager", "创建税款缴纳管理接口失败！");
    return accessor.Find();
}

inline ITaxPayThirdManager *GetTaxPayThirdManager()
{
    static Accessor<ITaxPayThirdManager> accessor("TaxPayThirdManager", "创建第三方支付管理接口失败！");
    return accessor.Find();
}

inline ITaxPayYLManager *GetTaxPayYLManager()
{
    static Accessor<ITaxPayYLManager> accessor("TaxPayYLManager", "创建银联缴款管理接口失败！");
    return accessor.Find();
}

inline ISCJYTaxPayManager *GetSCJYTaxPayManager()
{
    static Accessor<ISCJYTaxPayManager> accessor("SCJYTaxPayManager", "创建生产经营网上缴款接口失败！");
    return accessor.Find();
}

inline IHdTfSxfManager *GetHdTfSxfManager()
{
    static Accessor<IHdTfSxfManager> accessor("HdTfSxfManager", "创建退付手续费管理接口失败！");
    return accessor.Find();
}
