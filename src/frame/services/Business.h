#pragma once

#include "frame/Accessor.h"
#include "interfaces/business/ICYQYXTZQKBGManager.h"
#include "interfaces/business/IJMSXManager.h"
#include "interfaces/business/INDSBManager.h"
#include "interfaces/business/IYJSBManager.h"

// The managers of business income. Each getter is null when the manager can't be made; the log says why.
#define BUSINESS_MANAGER(Getter, Interface, label, failure)                                                            \
    inline Interface *Getter()                                                                                         \
    {                                                                                                                  \
        static Accessor<Interface> accessor(label, failure);                                                           \
        return accessor.Find();                                                                                        \
    }

// clang-format off
BUSINESS_MANAGER(GetHDXXManager, IHDXXManager, "HDXXManager", "创建核定信息系统管理接口失败！")
BUSINESS_MANAGER(GetSCJYDecFeedManager, ISCJYDecFeedManager, "SCJYDecFeedManager", "创建生产经营申报反馈接口失败！")
BUSINESS_MANAGER(GetYJSBManager, IYJSBManager, "YJSBManager", "创建生产经营预缴申报接口失败！")
BUSINESS_MANAGER(GetNDSBManager, INDSBManager, "NDSBManager", "创建生产经营年度申报接口失败！")
BUSINESS_MANAGER(GetJMSXManager, IJMSXManager, "JMSXManager", "创建生产经营减免事项接口失败！")
BUSINESS_MANAGER(GetSYJKBXManager, ISYJKBXManager, "SYJKBXManager", "创建生产经营商业健康保险接口失败！")
BUSINESS_MANAGER(GetSYYLBXManager, ISYYLBXManager, "SYYLBXManager", "创建生产经营税延养老保险接口失败！")
BUSINESS_MANAGER(GetCYQYXTZQKBGManager, ICYQYXTZQKBGManager, "CYQYXTZQKBGManager",
                 "创建持有权益性投资情况报告接口失败！")
// clang-format on
#undef BUSINESS_MANAGER
