#pragma once

#include "LoginPage.h"

class TKRVCheckBox;
class TKRVRadioButton;
class QTimer;

// Before the first offline login: the user decides whether a local password is to protect it.
class TOfflineSettingsPage final : public TLoginPage {
    Q_OBJECT

public:
    TOfflineSettingsPage();

    void Enter(IKjywrInfo *company) override;

signals:
    void PasswordSet();

private:
    void EnablePassword(bool enabled);
    bool SetPassword();
    void Confirm();

    TKRVRadioButton *m_use;
    TKRVRadioButton *m_abandon;
    TPasswordEdit *m_password;
    TPasswordEdit *m_again;
};

// Offline login with the local password. Wrong ones lock it for a while.
class TOfflineLoginPage final : public TLoginPage {
    Q_OBJECT

public:
    TOfflineLoginPage();

    void Enter(IKjywrInfo *company) override;

protected:
    void AllowLogin() override; // shows on the button how long a lock holds

private:
    void Login();

    TPasswordEdit *m_password;
    TKRVCheckBox *m_remember;
    QTimer *m_timer;
};

// What every offline login asks before it goes on.
bool ConfirmOffline();
