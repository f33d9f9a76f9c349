#pragma once

#include "frame/Accessor.h"
#include "interfaces/nonresident/IFJM_GQZRFB_Manager.h"
#include "interfaces/nonresident/IKRV_FJM_CategoryManager.h"
#include "interfaces/nonresident/IKRV_FJM_JMXXManager.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItemManager.h"

// The managers of non-residents' income. Each is null when it can't be made; the log says why.

inline IKRV_FJM_CategoryManager *KRV_FJM_CategoryManager()
{
    static Accessor<IKRV_FJM_CategoryManager> accessor("KRV_FJM_CategoryManager", "创建非居民所得项目管理接口失败！");
    return accessor.Find();
}

inline IKRV_FJM_JMXXManager *KRV_FJM_JMXXManager()
{
    static Accessor<IKRV_FJM_JMXXManager> accessor("KRV_FJM_JMXXManager", "创建减免信息管理接口失败！");
    return accessor.Find();
}

inline IFJM_GQZRFB_Manager *FJM_GQZRFB_Manager()
{
    static Accessor<IFJM_GQZRFB_Manager> accessor("FJM_GQZRFB_Manager", "创建非居民股权转让附表管理接口失败！");
    return accessor.Find();
}

// KRV_FJM_TaxItemManagerLWBC() and so on.
#define ITEM_MANAGER(Name, Failure)                                                                                    \
    inline IKRV_FJM_TaxItemManager##Name *KRV_FJM_TaxItemManager##Name()                                               \
    {                                                                                                                  \
        static Accessor<IKRV_FJM_TaxItemManager##Name> accessor("KRV_FJM_TaxItemManager" #Name, Failure);              \
        return accessor.Find();                                                                                        \
    }
ITEM_MANAGER(WJRZCGZXJ, "创建外籍人正常工资薪金管理接口失败！")
ITEM_MANAGER(WJRYSYJJ, "创建外籍人数月奖金管理接口失败！")
ITEM_MANAGER(QNJ, "创建全年一次性奖金管理接口失败！")
ITEM_MANAGER(JCLDHTYCXBC, "创建解除劳动合同管理接口失败！")
ITEM_MANAGER(GPQQXQSR, "创建股票期权行权管理接口失败！")
ITEM_MANAGER(SSDYXSYYLJ, "创建税收递延型商业养老金管理接口失败！")
ITEM_MANAGER(LWBC, "创建劳务报酬管理接口失败！")
ITEM_MANAGER(GCSD, "创建稿酬所得管理接口失败！")
ITEM_MANAGER(TXQSYFSD, "创建特许权使用费所得管理接口失败！")
ITEM_MANAGER(LGH, "创建利息股息红利管理接口失败！")
ITEM_MANAGER(QTCCZL, "创建其他财产租赁管理接口失败！")
ITEM_MANAGER(CCZRSD, "创建财产转让所得管理接口失败！")
ITEM_MANAGER(ORSD, "创建偶然所得管理接口失败！")
#undef ITEM_MANAGER
