#pragma once

#include "interfaces/frame/Interface.h"

#include <QByteArray>

struct IErrorInfo;
struct IKjywrInfo;
struct IProgressView;

// What a person logs in with; made by the identity manager for one login.
struct IIdentityParam : virtual IInterface {
    virtual QByteArray Picture() const = 0; // the QR code as PNG
    virtual void SetAccount(const QString &value) = 0;
    virtual void SetPassword(const QString &value) = 0;
    virtual void SetExtraText(const QString &value) = 0; // capText=..;captchaId=..
};

// The companies that the logged-in person may act for.
struct IIdentityCompanies : virtual IInterface {
    virtual int IndexOf(const QString &djxh) const = 0; // -1 when absent
};

// The person behind the current login, known to the tax authority by account or by a scanned code.
struct IIdentityManager : virtual IInterface {
    static constexpr char Guid[] = "{130938BC-8308-4043-84CE-E8C94D1CC504}";

    enum QRState { Refused = -1, Confirmed = 0, Waiting = 1, Ended = 2, Cancelled = 3 };

    virtual IErrorInfo *ErrorInfo() = 0;
    virtual QString ArchiveNumber() = 0; // empty without a person
    virtual IIdentityCompanies *Companies() = 0; // never null
    virtual Ref<IIdentityParam> NewAccountParam() = 0;
    virtual Ref<IIdentityParam> NewQRParam() = 0;
    virtual ResultCode Login(IIdentityParam *param, IProgressView *progress) = 0; // 0 when logged in
    virtual ResultCode Authorise(IKjywrInfo *company, IProgressView *progress) = 0; // 0 when the person may act for it
    // These two are called on a thread of their own and show nothing.
    virtual bool FetchQRCode(IIdentityParam *param) = 0;
    virtual QRState PollQRLogin(IIdentityParam *param) = 0;
    virtual void AcceptQRLogin(IIdentityParam *param) = 0; // a confirmed code counts from here on only
    virtual void DropAccount() = 0;
    virtual QString Name() = 0;
    virtual QString Token() = 0;
    virtual QString CaptchaFile() = 0; // may not exist
    virtual QString CaptchaId() = 0;
    virtual void FetchCaptcha() = 0;
    virtual void Logout() = 0;
    // Sends a verification code to the registered phone; 0 when it is on its way.
    virtual ResultCode SendVerificationCode(const QString &business, QString &phone, IProgressView *progress) = 0;
};
