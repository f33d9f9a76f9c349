#pragma once

#include "frame/services/SBMMManager.h"

// The user's declaration-password login while another company is being looked at; it comes back unless that
// company is entered.
class DeclareToken {
public:
    DeclareToken() : m_manager(GetSBMMManager()), m_token(m_manager ? m_manager->Token() : QString()) { }
    ~DeclareToken()
    {
        if (m_manager && !m_replaced)
            m_manager->SetToken(m_token);
    }
    Q_DISABLE_COPY_MOVE(DeclareToken)

    void Clear()
    {
        if (m_manager)
            m_manager->SetToken({});
    }
    void KeepNew() { m_replaced = true; }

private:
    ISBMMManager *m_manager;
    QString m_token;
    bool m_replaced = false;
};
