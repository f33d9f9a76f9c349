/*
 * Declares the object behind IGlobalVars, the one place where the program's parts get their shared
 * services, settings and current company. Getters return bare pointers while the members hold the
 * references, so a pointer lasts only as long as its member keeps the object. Most members are
 * empty until their getter is first called. The flags and the run text tell how far the start has
 * come.
 */
#pragma once

#include "database/LocalDatabase.h"
#include "frame/BusinessObject.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IBusinFuncs.h"
#include "interfaces/globals/IGlobalVars.h"
#include "interfaces/globals/IKjywrInfos.h"
#include "interfaces/globals/INetManager.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/globals/IUserDBConfig.h"
#include "interfaces/transport/IHttpClient.h"

class TGlobalVars final : public TBusinessObject, public IGlobalVars {
public:
    TGlobalVars();

    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    QString GetStartType() override;
    IDBMechanism *GetDKDJMechanism() override { return m_database.Connection(); }
    /* Null unless the running subsystem is the withholding one, and so also before Init has found
       that out; callers must test the result. */
    IDBMechanism *GetCurAppMechanism() override { return m_isWithholding ? m_database.Opened() : nullptr; }
    IUIService *GetUIService() override;
    IExcelService *GetExcelService() override;
    ITextService *GetTextService() override;
    IBaseFuncs *GetBaseFuncs() override;
    IBusinFuncs *GetBusinFuncs() override;
    IPlatformManager *GetPlatformManager() override;
    IKjywrInfo *GetKjywrInfo() override;
    ISubAppInfo *GetDKDJSubAppInfo() override;
    ISubAppInfo *GetSubAppInfo14() override;
    ISubAppInfo *GetSubAppInfo83() override;
    ISubAppInfo *GetSubAppInfo13() override;
    ISubAppInfo *GetSubAppInfo95() override;
    ISubAppInfo *GetCurSubAppInfo() override;
    ISysConfig *GetSysConfig() override;
    IUserConfig *GetUserConfig() override;
    INetManager *GetNetManager() override;
    INetManager *GetNetManager2() override;
    IHttpClient *GetHttpClient() override;
    ISystemBusinessInfo *GetSystemBusinessInfo() override;
    bool GetInited() override { return m_inited; }
    bool GetIniting() override { return m_initing; }
    /* Replaces the company for everyone except threads with a bound copy. Pointers to the former
       one may end here, as this object lets go of it. After a null, GetKjywrInfo makes a blank
       company again. */
    void SetKjywrInfo(IKjywrInfo *company) override { m_company = company; }
    ResultCode Init(const QString &parameters) override;
    ResultCode DoCheckDKDJReged(const QString &taxpayerNumber) override;
    void WriteDKDJLog(const QString &text) override;
    Ref<IKjywrInfo> NewKjywrInfo() override;
    QString GetDBConfigKey() override;
    QString GetFileCryptKey() override;
    ISubAppInfo *GetSubAppInfoB2() override;
    QString GetTicketFlag() override;
    IHttpClient *GetJsonHttpClient() override;
    INetManager *GetNetManagerJson() override;
    IUserDBConfig *GetUserDBConfig() override;
    void OpenDKDJMechanismByConfig(const QString &baseFolder, const QString &configFile) override;
    quint8 GetRunFlag() override { return m_runFlag; }
    /* Others may set flag and text at will; an Init that succeeds overwrites both. */
    void SetRunFlag(quint8 flag) override { m_runFlag = flag; }
    QString GetRunText() override { return m_runText; }
    void SetRunText(const QString &text) override { m_runText = text; }
    Ref<IKjywrInfos> NewKjywrInfos() override;
    IHttpClient *GetSxfwHttpClient() override;
    INetManager *GetNetManagerSxfw() override;
    IDBQuery *GetSharedQuery() override;
    bool HallToolExists() override;
    QString GetCryptKey() override;
    IHttpClient *GetCloudHttpClient() override;
    INetManager *GetNetManagerCloud() override;
    IHttpClient *GetLogHttpClient() override;
    INetManager *GetNetManagerLog() override;
    /* Only kept here for those who ask for it; nothing in this class calls it. */
    void SetDBErrorHandler(DBErrorHandler handler) override { m_dbErrorHandler = handler; }
    DBErrorHandler GetDBErrorHandler() override { return m_dbErrorHandler; }
    std::function<void(const std::function<void()> &work)> BindToNow() override;

private:
    /* False comes with the reason in m_error, and Init then stops. */
    bool ProbeDatabase();
    bool StartNetwork(const QString &parameters);
    void DescribeCurrent();

    Ref<IErrorInfo> m_error;
    /* As found in the parameters and possibly empty; read it through GetStartType, which puts 0 in
       place of an empty one. */
    QString m_startType;
    bool m_isWithholding = false;
    /* Set from the result of the last Init, and false while one is running. */
    bool m_inited = false;
    bool m_initing = false;
    quint8 m_runFlag = 0;
    QString m_runText;
    DBErrorHandler m_dbErrorHandler = nullptr;
    /* Stands before m_sharedQuery on purpose of lifetime: members go in reverse order, so the
       query is released before the connection it came from. */
    LocalDatabase m_database;

    /* From here on the members are filled on demand. Use the getters inside the class as well,
       since the members may still be null. */
    Ref<IUIService> m_uiService;
    Ref<IBusinFuncs> m_businFuncs;
    /* The one member of this group that callers replace, through SetKjywrInfo. */
    Ref<IKjywrInfo> m_company;
    Ref<ISubAppInfo> m_withholding;
    Ref<ISubAppInfo> m_subApp14;
    Ref<ISubAppInfo> m_subApp83;
    Ref<ISubAppInfo> m_subApp13;
    Ref<ISubAppInfo> m_subApp95;
    Ref<ISubAppInfo> m_subAppB2;
    /* May be the same object as m_withholding, when that subsystem is the running one. */
    Ref<ISubAppInfo> m_current;
    Ref<ISysConfig> m_sysConfig;
    Ref<IUserConfig> m_userConfig;
    Ref<IUserDBConfig> m_userDBConfig;
    Ref<ISystemBusinessInfo> m_periods;
    Ref<INetManager> m_netManager;
    Ref<INetManager> m_netManager2;
    Ref<INetManager> m_netManagerJson;
    Ref<INetManager> m_netManagerSxfw;
    Ref<INetManager> m_netManagerCloud;
    Ref<INetManager> m_netManagerLog;
    Ref<IHttpClient> m_jsonHttpClient;
    Ref<IHttpClient> m_sxfwHttpClient;
    Ref<IHttpClient> m_cloudHttpClient;
    Ref<IHttpClient> m_logHttpClient;
    /* Reset when another database is opened; the next request makes a query on the new connection. */
    Ref<IDBQuery> m_sharedQuery;
};
