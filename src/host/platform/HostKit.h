/*
 * Puts the host's services behind the one interface that modules call. It keeps no state of its
 * own: short requests go straight to the platform manager, the others find the window through it.
 */
#pragma once

#include "PlatformManager.h"
#include "interfaces/host/IHostKit.h"

class THostKit final : public TInterfacedObject, public IHostKit {
public:
    explicit THostKit(TPlatformManager &platform) : m_platform(platform) { }

    int GetMainFrameHandle() override;
    QString GetCurFuncCode() override { return m_platform.NavigationPosition(); }
    QString AppVerTypeCode() override { return m_platform.AppCode(); }
    int OpenView(const QString &code, QString &parameters) override;
    void ModuleFormShowProc(int view, const QString &parameters) override;
    void CloseALLOtherForm() override;
    void InfoMsgBox(const QString &text) override;
    void SplashStatus(const QString &text) override { m_platform.ShowStatusText(text); }
    /* Both ways to end the splash hide the same status text that SplashStatus shows, so either
       will do. */
    void StopSplashStatus() override { CloseSplash(); }
    void CloseSplash() override { m_platform.HideStatusText(); }
    void DoPopupBalloon(const QString &text, int x, int y, int milliseconds) override;
    void DoCloseBalloon() override;
    bool SetAutoDBSaveRestoreEx(const QString &settings) override;
    void SwitchCompanyContext(const QString &company, const QString &options) override;

private:
    /* Only borrowed: the manager has to outlive this object. */
    TPlatformManager &m_platform;
};
