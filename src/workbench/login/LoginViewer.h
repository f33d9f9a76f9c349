#pragma once

#include "controls/forms/CustomedDlg.h"
#include "interfaces/workbench/ICompanyViews.h"

class QLabel;
class QStackedWidget;
class QTabBar;
class TAccountPage;
class TDeclarePage;
class TLoginPage;
class TOfflineLoginPage;
class TOfflineSettingsPage;
class TQRCodePage;

// The login window. Each page is one way in; the page on the screen sets the kind of the login.
class Tfrm_LoginViewer final : public Tfrm_CustomedDlg, public ILoginViewer {
    Q_OBJECT

public:
    Tfrm_LoginViewer();

    // The module owns the window.
    void AddRef() const noexcept override { }
    void Release() const noexcept override { }

    bool ShowLongin(const QString &parameters) override;
    int ShowLogin(Ref<IKjywrInfo> &company, const QString &parameters) override;

protected:
    void done(int result) override;

private:
    QWidget *NewPicture();
    QWidget *NewPages();
    void Show(TLoginPage *page);
    void Begin(); // on the account page
    void EnterOnline();
    void EnterOffline();
    IKjywrInfo *FindCompany(const QString &parameters) const;

    QTabBar *m_tabs;
    QLabel *m_offlineTitle; // in the place of the tabs
    QStackedWidget *m_pages;
    QPushButton *m_offlineLink;
    QPushButton *m_onlineLink;
    TAccountPage *m_account;
    TQRCodePage *m_code;
    TDeclarePage *m_declare;
    TOfflineSettingsPage *m_offlineSettings;
    TOfflineLoginPage *m_offlineLogin;
    Ref<IKjywrInfo> m_preselected;
};
