#pragma once

#include "LoginPage.h"
#include "interfaces/globals/IKjywrInfo.h"

class TIntelligentSearch;

// One company logs in with its declaration password.
class TDeclarePage final : public TLoginPage {
    Q_OBJECT

public:
    TDeclarePage();

    void Enter(IKjywrInfo *company) override;
    const Ref<IKjywrInfo> &Company() const { return m_company; }

private:
    void ListCompanies(IKjywrInfo *company);
    void Choose(IKjywrInfo *company);
    void Login();

    Ref<IKjywrInfo> m_company;
    TIntelligentSearch *m_companies;
    TKRVEdit *m_code;
    TPasswordEdit *m_password;
    TCaptchaRow *m_captcha;
};
