#pragma once

#include "LoginPage.h"
#include "interfaces/accounts/IIdentityManager.h"

// A person logs in with the account that the tax authority knows.
class TAccountPage final : public TLoginPage {
    Q_OBJECT

public:
    TAccountPage();

    void Enter(IKjywrInfo *company) override;

signals:
    void CodeWanted(); // to scan a code instead

private:
    void StaticLogin();

    Ref<IIdentityParam> m_param;
    TKRVEdit *m_account;
    TPasswordEdit *m_password;
    TCaptchaRow *m_captcha;
};
