#pragma once

#include "frame/Accessor.h"
#include "interfaces/classified/IKRV_FLSD_XSGMgr.h"
#include "interfaces/income/IKRV_XSGZR_DeclareManager.h"

// The managers of restricted shares. Both raise when the manager can't be made.

inline IKRV_XSGZR_DeclareManager *GetXSGZRDeclareManager()
{
    static Accessor<IKRV_XSGZR_DeclareManager> accessor("KRV_XSGZR_DeclareManager", "创建全局访问接口失败！");
    return accessor.Get();
}

inline IKRV_FLSD_XSGMgr *GetFLSDXSGMgr()
{
    static Accessor<IKRV_FLSD_XSGMgr> accessor("KRV_FLSD_XSGMgr", "创建限售股管理接口失败！");
    return accessor.Get();
}
