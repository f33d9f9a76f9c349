/*
 * Keeps the token in memory and checks or changes passwords; the token's methods all go through
 * m_mutex, TokenExpired by way of SetToken, so none of them may be called with it held.
 */
#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/accounts/ISBMMManager.h"

#include <QMutex>

class TSBMMManager final : public TInterfacedObject, public ISBMMManager {
public:
    QString Token() override;
    void SetToken(const QString &value) override;
    void TokenExpired() override { SetToken({}); }
    ResultCode CheckRule(const QString &password, QString &message) override;
    ResultCode ChangePassword(const IKjywrInfo &company, const QString &oldPassword, const QString &newPassword,
                              QString &message, IProgressView *progress) override;

private:
    QMutex m_mutex; // threads ask too
    QString m_token; // lives no longer than the program
};
