#pragma once

#include "frame/Accessor.h"
#include "interfaces/globals/IGlobalVars.h"

inline IGlobalVars *GetGlobalVars()
{
    static Accessor<IGlobalVars> accessor("GetGlobalVars", "创建全局访问接口失败！");
    return accessor.Get();
}

// Short ways to what the hub hands out; include the interface's own header to use it.
// clang-format off
inline IDBMechanism *GlobalDKDJMechanism() { return GetGlobalVars()->GetDKDJMechanism(); }
inline IUIService *GlobalUIService() { return GetGlobalVars()->GetUIService(); }
inline IExcelService *GlobalExcelService() { return GetGlobalVars()->GetExcelService(); }
inline ITextService *GlobalTextService() { return GetGlobalVars()->GetTextService(); }
inline IBaseFuncs *GlobalBaseFuncs() { return GetGlobalVars()->GetBaseFuncs(); }
inline IBusinFuncs *GlobalBusinFuncs() { return GetGlobalVars()->GetBusinFuncs(); }
inline IPlatformManager *GlobalPlatformManager() { return GetGlobalVars()->GetPlatformManager(); }
inline ISubAppInfo *GlobalDKDJSubAppInfo() { return GetGlobalVars()->GetDKDJSubAppInfo(); }
inline ISubAppInfo *GlobalSubAppInfo95() { return GetGlobalVars()->GetSubAppInfo95(); }
inline ISysConfig *GlobalSysConfig() { return GetGlobalVars()->GetSysConfig(); }
inline IUserConfig *GlobalUserConfig() { return GetGlobalVars()->GetUserConfig(); }
inline ISystemBusinessInfo *GlobalSystemBusinessInfo() { return GetGlobalVars()->GetSystemBusinessInfo(); }
inline IHttpClient *GlobalJsonHttpClient() { return GetGlobalVars()->GetJsonHttpClient(); }
inline INetManager *GlobalNetManagerJson() { return GetGlobalVars()->GetNetManagerJson(); }
inline IUserDBConfig *GlobalUserDBConfig() { return GetGlobalVars()->GetUserDBConfig(); }
inline IHttpClient *GlobalSxfwHttpClient() { return GetGlobalVars()->GetSxfwHttpClient(); }
inline IDBQuery *GlobalSharedQuery() { return GetGlobalVars()->GetSharedQuery(); }
inline IHttpClient *GlobalCloudHttpClient() { return GetGlobalVars()->GetCloudHttpClient(); }
inline INetManager *GlobalNetManagerCloud() { return GetGlobalVars()->GetNetManagerCloud(); }
inline IHttpClient *GlobalLogHttpClient() { return GetGlobalVars()->GetLogHttpClient(); }
inline INetManager *GlobalNetManagerLog() { return GetGlobalVars()->GetNetManagerLog(); }
// clang-format on

// The current company, or null when the hub can't give one.
inline IKjywrInfo *GlobalKjywrInfo()
{
    try {
        return GetGlobalVars()->GetKjywrInfo();
    } catch (...) {
        return nullptr;
    }
}
