#pragma once

#include "interfaces/frame/Interface.h"

#include <QStringList>

class QWidget;
struct IDBMechanism;

// How the program reaches the network, as the user has set it.
struct IProxySettings : virtual IInterface {
    virtual bool InUse() const = 0;
    virtual int Kind() const = 0; // 0 HTTP, 1 SOCKS 5
    virtual QString Password() const = 0;
    virtual int Port() const = 0;
    virtual QString Address() const = 0;
    virtual QString User() const = 0;
};

// The operator that the host knows; all empty while there is none.
struct HostUser {
    QString id;
    QString mobile;
    QString name;
    QString role;
    QString address;
};

// The host itself: folders, sub-applications, functions by code, edition, region and status texts.
// Folders end with a slash.
struct IPlatformManager : virtual IInterface {
    static constexpr char Guid[] = "{644D3FE1-3F3E-47E4-A51C-8FC1179C5494}";

    virtual IDBMechanism *Connection(const QString &name) = 0; // the host's own; null when it has none of that name
    virtual QString PartnerCode() = 0;
    virtual QString AppCode() = 0; // the edition
    virtual QString ChannelCode() = 0;
    virtual bool IsTrialEdition() = 0;
    virtual bool IsSharedEdition() = 0; // keeps its database in the user folder of "M9"
    virtual QString RegionCode() = 0; // digits of the administrative division
    virtual QString Registration() = 0; // empty exactly while no company is registered
    virtual QString PlatformPath() = 0;
    virtual bool SubAppServer(const QString &code, QString &server, QString &action, int &port, int &timeOut) = 0;
    virtual IProxySettings *ProxySettings() = 0; // null for none
    virtual QString StartText() = 0; // the program's first argument
    virtual bool SubAppEnabled(const QString &code) = 0;
    virtual QString SubAppName(const QString &code) = 0;
    virtual QString SubAppPath(const QString &code) = 0;
    virtual QString SubAppUserPath(const QString &code) = 0;
    virtual QString SubAppProductCode(const QString &code) = 0;
    virtual QString SubAppVersion(const QString &code) = 0;
    virtual QString SubAppFrameLowVersion(const QString &code) = 0;
    virtual QString SubAppDbcFile(const QString &code) = 0;
    virtual QString SubAppSysConfigFile(const QString &code) = 0;
    virtual QString SubAppUserConfigFile(const QString &code) = 0;
    virtual QString CurrentSubApp() = 0;
    virtual QStringList SubApps() = 0;
    virtual void RegistrationFailed() = 0;
    virtual HostUser CurrentUser() = 0;
    virtual ResultCode AddUser(const QString &mobile, const QString &name, const QString &role, const QString &address,
                               const QString &companyId, const QString &parameters) = 0; // 0 on success
    // Opens the function's view or does what it names. A refusal gives false and the reason under
    // "ExecuteMsg" in the parameters.
    virtual bool RunFunction(const QString &code, QString &parameters) = 0;
    virtual void ShowNetworkSettings() = 0;
    virtual ResultCode UpdateUser(const QString &id, const QString &mobile, const QString &name, const QString &role,
                                  const QString &address, QString &parameters) = 0;
    virtual QString PlatformVersion() = 0;
    virtual void ShowStatusText(const QString &text) = 0;
    virtual void HideStatusText() = 0;
    virtual QString DecodePassword(const QString &stored) = 0; // of a remembered offline login
    virtual QString DeclareSecurityType(const QString &subApp) = 0; // "0006" is the declaration password
    virtual void SetDeclareSecurityType(const QString &subApp, const QString &type) = 0;
    virtual void ShowWebPage(QWidget *panel, const QString &address) = 0;
    virtual void SetNavigationIcon(const QString &key, const QString &parameters) = 0;
    virtual void SetBadge(const QString &key, int count) = 0;
    virtual void Restart() = 0; // for a new login
    virtual void SwitchSubApp(const QString &code, const QString &company) = 0;
    virtual QString MacAddresses() = 0; // one a line
    virtual QString BasePath() = 0;
    virtual void PrepareBackup() = 0; // brings the host's own files into a state that can be copied
    virtual QString NavigationPosition() = 0;
    virtual QString NavigationModule() = 0;
    virtual QString DefaultRegionCode() = 0; // where the company names no region
    virtual void Notify(int first, int second) = 0;
    virtual bool BrowserPresent() = 0;
};
