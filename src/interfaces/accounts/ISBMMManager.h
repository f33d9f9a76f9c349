#pragma once

#include "interfaces/frame/Interface.h"

struct IKjywrInfo;
struct IProgressView;

// The declaration passwords of the companies and the login that was made with the current one's.
struct ISBMMManager : virtual IInterface {
    static constexpr char Guid[] = "{14854071-A2BE-4850-9B2E-D915A4864253}";

    virtual QString Token() = 0; // empty without such a login
    virtual void SetToken(const QString &value) = 0;
    virtual void TokenExpired() = 0; // forgets the token
    virtual ResultCode CheckRule(const QString &password, QString &message) = 0; // 0 when it may be used
    virtual ResultCode ChangePassword(const IKjywrInfo &company, const QString &oldPassword, const QString &newPassword,
                                      QString &message, IProgressView *progress) = 0; // 0 when changed
};
