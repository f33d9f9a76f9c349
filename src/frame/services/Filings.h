#pragma once

#include "frame/Accessor.h"
#include "interfaces/filings/IKRV_YHBA_DYBAManager.h"
#include "interfaces/filings/IKRV_YHBA_FQBAManager.h"
#include "interfaces/filings/IKRV_YHBA_GQJLQKBGBManager.h"
#include "interfaces/filings/IKRV_YHBA_KJCGBAManager.h"
#include "interfaces/filings/IKRV_YHBA_KJCGZHXJJLBAManager.h"
#include "interfaces/filings/IKRV_YHBA_PYCJBGBManager.h"

// The managers of preferential filings. Those reached by Find are null when they can't be made, the log says why; the
// others raise.
#define FILING_MANAGER(Getter, Interface, Reach, label, failure)                                                       \
    inline Interface *Getter()                                                                                         \
    {                                                                                                                  \
        static Accessor<Interface> accessor(label, failure);                                                           \
        return accessor.Reach();                                                                                       \
    }

// clang-format off
FILING_MANAGER(GetYHBAFQBADeclareInfoMgr, IKRV_YHBA_FQBADeclareInfoMgr, Find,
               "DataTransManager", "创建分期备案申报信息管理接口失败！")
FILING_MANAGER(GetYHBAFQBAManager, IKRV_YHBA_FQBAManager, Find,
               "DataTransManager", "创建分期备案申报信息管理接口失败！")
FILING_MANAGER(GetYHBADYBAManager, IKRV_YHBA_DYBAManager, Find,
               "KRV_YHBA_DYBAManager", "创建递延备案管理接口失败！")
FILING_MANAGER(GetYHBAKJCGBAManager, IKRV_YHBA_KJCGBAManager, Get,
               "KRV_YHBA_KJCGBAManager", "创建科技成果转化备案管理接口失败！")
FILING_MANAGER(GetYHBAKJCGZHXJJLBAManager, IKRV_YHBA_KJCGZHXJJLBAManager, Get,
               "KRV_YHBA_KJCGZHXJJLBAManager", "创建科技成果转化现金奖励备案管理接口失败！")
FILING_MANAGER(GetYHBAGQJLQKBGBManager, IKRV_YHBA_GQJLQKBGBManager, Get,
               "KRV_YHBA_GQJLQKBGBManager", "创建股权激励情况报告管理接口失败！")
FILING_MANAGER(GetYHBAPYCJBGBManager, IKRV_YHBA_PYCJBGBManager, Get,
               "KRV_YHBA_PYCJBGBManager", "创建派员出境管理接口失败！")
// clang-format on
#undef FILING_MANAGER
