#pragma once

#include "frame/Accessor.h"
#include "interfaces/withholding/IKRV_YKYJ_CategoryManager.h"
#include "interfaces/withholding/IKRV_YKYJ_DeclareManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManagerHZXM.h"
#include "interfaces/withholding/IYKYJPreviousTaxManager.h"
#include "interfaces/withholding/IYKYJUnevenTaxManager.h"
#include "interfaces/withholding/IYKYJ_KC6WManager.h"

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
