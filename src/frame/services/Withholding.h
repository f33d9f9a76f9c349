#pragma once

#include "frame/Accessor.h"
#include "interfaces/withholding/IKRV_YKYJ_CategoryManager.h"
#include "interfaces/withholding/IKRV_YKYJ_DeclareManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManagerHZXM.h"
#include "interfaces/withholding/IYKYJPreviousTaxManager.h"
#include "interfaces/withholding/IYKYJUnevenTaxManager.h"
#include "interfaces/withholding/IYKYJ_KC6WManager.h"
#include "interfaces/withholding/ScheduleManagers.h"

// The managers of comprehensive income. Each is null when it can't be made; the log says why.

inline IKRV_YKYJ_CategoryManager *GetYKYJCategoryManager()
{
    static Accessor<IKRV_YKYJ_CategoryManager> accessor("KRV_YKYJ_CategoryManager", "创建所得项目管理接口失败！");
    return accessor.Find();
}

inline IYKYJPreviousTaxManager *GetYKYJPreviousTaxManager()
{
    static Accessor<IYKYJPreviousTaxManager> accessor("YKYJPreviousTaxManager",
                                                      "创建预扣预缴往月累计数据下载管理接口失败！");
    return accessor.Find();
}

inline IYKYJUnevenTaxManager *GetYKYJUnevenTaxManager()
{
    static Accessor<IYKYJUnevenTaxManager> accessor("YKYJUnevenTaxManager", "创建预扣预缴累计不平均计税管理接口失败！");
    return accessor.Find();
}

inline IYKYJ_KC6WManager *GetYKYJKC6WManager()
{
    static Accessor<IYKYJ_KC6WManager> accessor("YKYJ_KC6WManager", "创建预扣预缴扣除6W管理接口失败！");
    return accessor.Find();
}

inline IKRV_YKYJ_JMXXManager *KRV_YKYJ_JMXXManager()
{
    static Accessor<IKRV_YKYJ_JMXXManager> accessor("KRV_YKYJ_JMXXManager", "创建减免信息管理接口失败！");
    return accessor.Find();
}

inline IKRV_YKYJ_SYJKBXManager *KRV_YKYJ_SYJKBXManager()
{
    static Accessor<IKRV_YKYJ_SYJKBXManager> accessor("KRV_YKYJ_SYJKBXManager", "创建商业健康保险管理接口失败！");
    return accessor.Find();
}

inline IKRV_YKYJ_SYYLBXManager *KRV_YKYJ_SYYLBXManager()
{
    static Accessor<IKRV_YKYJ_SYYLBXManager> accessor("KRV_YKYJ_SYYLBXManager", "创建税延养老保险管理接口失败！");
    return accessor.Find();
}
