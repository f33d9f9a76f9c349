#pragma once

#include "frame/Accessor.h"
#include "interfaces/deductions/IKRV_ZXFJKC_CategoryManager.h"
#include "interfaces/deductions/IKRV_ZXFJKC_Manager.h"
#include "interfaces/deductions/IKRV_ZXFJKC_ZrrXXManager.h"

// The managers of the special additional deductions. Each is null when it can't be made; the log says why.
#define DEDUCTION_MANAGER(Getter, Interface, label, failure)                                                           \
    inline Interface *Getter()                                                                                         \
    {                                                                                                                  \
        static Accessor<Interface> accessor(label, failure);                                                           \
        return accessor.Find();                                                                                        \
    }

// clang-format off
DEDUCTION_MANAGER(GetZXFJKCCategoryManager, IKRV_ZXFJKC_CategoryManager,
                  "KRV_ZXFJKC_CategoryManager", "创建专项附加扣除综合管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCZrrXXManager, IKRV_ZXFJKC_ZrrXXManager,
                  "KRV_ZXFJKC_ZrrXXManager", "创建纳税人专项附加扣除管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCJTCYManager, IKRV_ZXFJKC_JTCYManger,
                  "IKRV_ZXFJKC_JTCYManger", "创建家庭成员管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCZNJYManager, IKRV_ZXFJKC_ZNJYManager,
                  "IKRV_ZXFJKC_ZNJYManager", "创建子女教育支出管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCYYZHManager, IKRV_ZXFJKC_YYZHManager,
                  "KRV_ZXFJKC_YYZHManager", "创建3岁以下婴幼儿照护支出管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCZFZJZCManager, IKRV_ZXFJKC_ZFZJZCManager,
                  "KRV_ZXFJKC_ZFZJZCManager", "创建住房租金支出信息管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCZFDKZCManager, IKRV_ZXFJKC_ZFDKZCManager,
                  "KRV_ZXFJKC_ZFDKZCManager", "创建住房贷款支出信息管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCSYLRManager, IKRV_ZXFJKC_SYLRManager,
                  "KRV_ZXFJKC_SYLRManager", "创建赡养老人信息管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCJXJYManager, IKRV_ZXFJKC_JXJYManager,
                  "KRV_ZXFJKC_JXJYManager", "创建继续教育信息管理接口失败！")
DEDUCTION_MANAGER(GetZXFJKCDBYLManager, IKRV_ZXFJKC_DBYLManager,
                  "IKRV_ZXFJKC_DBYLManager", "创建大病医疗信息管理接口失败！")
// clang-format on
#undef DEDUCTION_MANAGER
