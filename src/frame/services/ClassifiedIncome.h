#pragma once

#include "frame/Accessor.h"
#include "interfaces/classified/IFLSD_GQZRFB_Manager.h"
#include "interfaces/classified/IKRV_FLSD_CategoryManager.h"
#include "interfaces/classified/IKRV_FLSD_JMXXManager.h"
#include "interfaces/classified/IKRV_FLSD_JZXXManager.h"
#include "interfaces/classified/IKRV_FLSD_TaxItemManager.h"
#include "interfaces/income/IKRV_DeclareManager.h"

// The managers of classified income. Each is null when it can't be made; the log says why.

inline IKRV_FLSD_CategoryManager *CategoryManager()
{
    static Accessor<IKRV_FLSD_CategoryManager> accessor("CategoryManager", "创建填写报表模式管理接口失败！");
    return accessor.Find();
}

inline IKRV_FLSD_TaxItemManagerLGH *KRV_FLSD_TaxItemManagerLGH()
{
    static Accessor<IKRV_FLSD_TaxItemManagerLGH> accessor("KRV_FLSD_TaxItemManagerLGH",
                                                          "创建利息股息红利管理接口失败！");
    return accessor.Find();
}

inline IKRV_FLSD_TaxItemManagerCCZL *KRV_FLSD_TaxItemManagerCCZL()
{
    static Accessor<IKRV_FLSD_TaxItemManagerCCZL> accessor("KRV_FLSD_TaxItemManagerCCZL", "创建财产租赁管理接口失败！");
    return accessor.Find();
}

inline IKRV_FLSD_TaxItemManagerCCZRSD *KRV_FLSD_TaxItemManagerCCZRSD()
{
    static Accessor<IKRV_FLSD_TaxItemManagerCCZRSD> accessor("KRV_FLSD_TaxItemManagerCCZRSD",
                                                             "创建财产转让管理接口失败！");
    return accessor.Find();
}

inline IKRV_FLSD_TaxItemManagerORSD *KRV_FLSD_TaxItemManagerORSD()
{
    static Accessor<IKRV_FLSD_TaxItemManagerORSD> accessor("KRV_FLSD_TaxItemManagerORSD", "创建偶然所得管理接口失败！");
    return accessor.Find();
}

inline IKRV_FLSD_JMXXManager *KRV_FLSD_JMXXManager()
{
    static Accessor<IKRV_FLSD_JMXXManager> accessor("KRV_FLSD_JMXXManager", "创建减免信息管理接口失败！");
    return accessor.Find();
}

inline IKRV_FLSD_JZXXManager *KRV_FLSD_JZXXManager()
{
    static Accessor<IKRV_FLSD_JZXXManager> accessor("KRV_FLSD_JZXXManager", "创建捐赠信息管理接口失败！");
    return accessor.Find();
}

inline IFLSD_GQZRFB_Manager *FLSD_GQZRFB_Manager()
{
    static Accessor<IFLSD_GQZRFB_Manager> accessor("FLSD_GQZRFB_Manager", "创建分类所得股权转让附表管理接口失败！");
    return accessor.Find();
}
