#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/accounts/ISBMMManager.h"

class TSBMMManager final : public TInterfacedObject, public ISBMMManager {
public:
    QString Token() override { return m_token; }
    void SetToken(const QString &value) override { m_token = value; }
    void TokenExpired() override { m_token.clear(); }
    ResultCode CheckRule(const QString &password, QString &message) override;
    ResultCode ChangePassword(const IKjywrInfo &company, const QString &oldPassword, const QString &newPassword,
                              QString &message, IProgressView *progress) override;

private:
    QString m_token; // lives no longer than the program
};
