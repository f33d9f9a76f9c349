#pragma once

#include "interfaces/frame/Interface.h"

#include <functional>

struct IBaseFuncs;
struct IBusinFuncs;
struct IDBMechanism;
struct IDBQuery;
struct IErrorInfo;
struct IExcelService;
struct IHttpClient;
struct IKjywrInfo;
struct IKjywrInfos;
struct INetManager;
struct IPlatformManager;
struct ISubAppInfo;
struct ISysConfig;
struct ISystemBusinessInfo;
struct ITextService;
struct IUIService;
struct IUserConfig;
struct IUserDBConfig;

// The one place through which every module reaches shared state and shared services. What a getter
// hands out is made at its first call and kept; a getter that can't make it raises.
// frame/services/GlobalVars.h has a short way to each.
struct IGlobalVars : virtual IInterface {
    static constexpr char Guid[] = "{5C139B2E-E55D-406F-918F-31B4A9740291}";
    // Shown in place of a message box when a database statement fails.
    using DBErrorHandler = void (*)(QString &text, int code);

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual QString GetStartType() = 0;
    virtual IDBMechanism *GetDKDJMechanism() = 0; // the connection to the local database
    virtual IDBMechanism *GetCurAppMechanism() = 0; // the same while the withholding application runs; opens nothing
    virtual IUIService *GetUIService() = 0;
    virtual IExcelService *GetExcelService() = 0;
    virtual ITextService *GetTextService() = 0;
    virtual IBaseFuncs *GetBaseFuncs() = 0;
    virtual IBusinFuncs *GetBusinFuncs() = 0;
    virtual IPlatformManager *GetPlatformManager() = 0;
    virtual IKjywrInfo *GetKjywrInfo() = 0; // the current company; never null, BZ "UnLocalInit" until one is set
    virtual ISubAppInfo *GetDKDJSubAppInfo() = 0;
    virtual ISubAppInfo *GetSubAppInfo14() = 0;
    virtual ISubAppInfo *GetSubAppInfo83() = 0;
    virtual ISubAppInfo *GetSubAppInfo13() = 0;
    virtual ISubAppInfo *GetSubAppInfo95() = 0;
    virtual ISubAppInfo *GetCurSubAppInfo() = 0;
    virtual ISysConfig *GetSysConfig() = 0;
    virtual IUserConfig *GetUserConfig() = 0;
    virtual INetManager *GetNetManager() = 0;
    virtual INetManager *GetNetManager2() = 0;
    virtual IHttpClient *GetHttpClient() = 0;
    virtual ISystemBusinessInfo *GetSystemBusinessInfo() = 0; // the current periods
    virtual bool GetInited() = 0;
    virtual bool GetIniting() = 0;
    virtual void SetKjywrInfo(IKjywrInfo *company) = 0;
    virtual ResultCode Init(const QString &parameters) = 0; // 0, or -1 with the reason in the error info
    virtual ResultCode DoCheckDKDJReged(const QString &taxpayerNumber) = 0; // 0 registered, 3 not registered, -1 failed
    virtual void WriteDKDJLog(const QString &text) = 0;
    virtual Ref<IKjywrInfo> NewKjywrInfo() = 0;
    virtual QString GetDBConfigKey() = 0;
    virtual QString GetFileCryptKey() = 0;
    virtual ISubAppInfo *GetSubAppInfoB2() = 0;
    virtual QString GetTicketFlag() = 0; // "1" or "0"
    virtual IHttpClient *GetJsonHttpClient() = 0;
    virtual INetManager *GetNetManagerJson() = 0;
    virtual IUserDBConfig *GetUserDBConfig() = 0;
    virtual void OpenDKDJMechanismByConfig(const QString &baseFolder, const QString &configFile) = 0;
    virtual quint8 GetRunFlag() = 0;
    virtual void SetRunFlag(quint8 flag) = 0;
    virtual QString GetRunText() = 0;
    virtual void SetRunText(const QString &text) = 0;
    virtual Ref<IKjywrInfos> NewKjywrInfos() = 0;
    virtual IHttpClient *GetSxfwHttpClient() = 0;
    virtual INetManager *GetNetManagerSxfw() = 0;
    virtual IDBQuery *GetSharedQuery() = 0; // one query for all: read it out before anyone else is called
    virtual bool HallToolExists() = 0;
    virtual QString GetCryptKey() = 0;
    virtual IHttpClient *GetCloudHttpClient() = 0;
    virtual INetManager *GetNetManagerCloud() = 0; // the request service of the business modules
    virtual IHttpClient *GetLogHttpClient() = 0;
    virtual INetManager *GetNetManagerLog() = 0;
    virtual void SetDBErrorHandler(DBErrorHandler handler) = 0;
    virtual DBErrorHandler GetDBErrorHandler() = 0;
    // For work on another thread: runs it with the company, month and login of now, whatever becomes of them.
    virtual std::function<void(const std::function<void()> &work)> BindToNow() = 0;
};
