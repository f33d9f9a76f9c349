#pragma once

#include "HostFrame.h"
#include "NetworkSettings.h"
#include "frame/InterfacedObject.h"
#include "interfaces/host/IPlatformManager.h"

#include <QHash>

class TPlatformManager final : public TInterfacedObject, public IPlatformManager {
public:
    void SetFrame(HostFrame *frame) { m_frame = frame; }
    HostFrame *Frame() const { return m_frame; }
    bool WantsRestart() const { return m_restart; }
    void StayOpen(); // a restart that somebody stopped doesn't happen later either
    int Badge(const QString &key) const { return m_badges.value(key); }
    QString NavigationIcon(const QString &key) const { return m_icons.value(key); } // its parameters

    IDBMechanism *Connection(const QString &name) override;
    QString PartnerCode() override;
    QString AppCode() override;
    QString ChannelCode() override;
    bool IsTrialEdition() override { return false; }
    bool IsSharedEdition() override { return false; }
    QString RegionCode() override;
    QString Registration() override;
    QString PlatformPath() override { return BasePath(); }
    bool SubAppServer(const QString &code, QString &server, QString &action, int &port, int &timeOut) override;
    IProxySettings *ProxySettings() override { return m_proxy.Get(); }
    QString StartText() override;
    bool SubAppEnabled(const QString &code) override;
    QString SubAppName(const QString &code) override;
    QString SubAppPath(const QString &code) override;
    QString SubAppUserPath(const QString &code) override { return SubAppPath(code); }
    QString SubAppProductCode(const QString &code) override { return code; }
    QString SubAppVersion(const QString &code) override;
    QString SubAppFrameLowVersion(const QString &) override { return PlatformVersion(); }
    QString SubAppDbcFile(const QString &code) override;
    QString SubAppSysConfigFile(const QString &code) override;
    QString SubAppUserConfigFile(const QString &code) override;
    QString CurrentSubApp() override { return m_subApp; }
    QStringList SubApps() override;
    void RegistrationFailed() override;
    HostUser CurrentUser() override;
    ResultCode AddUser(const QString &mobile, const QString &name, const QString &role, const QString &address,
                       const QString &companyId, const QString &parameters) override;
    bool RunFunction(const QString &code, QString &parameters) override;
    void ShowNetworkSettings() override { EditNetworkSettings(); }
    ResultCode UpdateUser(const QString &id, const QString &mobile, const QString &name, const QString &role,
                          const QString &address, QString &parameters) override;
    QString PlatformVersion() override { return QStringLiteral("V3.0.181"); }
    void ShowStatusText(const QString &text) override;
    void HideStatusText() override { ShowStatusText({}); }
    QString DecodePassword(const QString &stored) override;
    QString DeclareSecurityType(const QString &subApp) override;
    void SetDeclareSecurityType(const QString &subApp, const QString &type) override;
    void ShowWebPage(QWidget *panel, const QString &address) override;
    void SetNavigationIcon(const QString &key, const QString &parameters) override;
    void SetBadge(const QString &key, int count) override;
    void Restart() override;
    void SwitchSubApp(const QString &code, const QString &company) override;
    QString MacAddresses() override;
    QString BasePath() override;
    void PrepareBackup() override;
    QString NavigationPosition() override;
    QString NavigationModule() override;
    QString DefaultRegionCode() override { return RegionCode(); }
    void Notify(int first, int second) override;
    bool BrowserPresent() override { return true; }

private:
    void UpdateFrame();

    HostFrame *m_frame = nullptr;
    bool m_restart = false;
    QString m_subApp = QStringLiteral("M9");
    const Ref<IProxySettings> m_proxy = NewProxySettings();
    QHash<QString, int> m_badges;
    QHash<QString, QString> m_icons;
};
