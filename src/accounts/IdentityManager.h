#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/accounts/IIdentityManager.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QJsonObject>
#include <QMutex>

// What the authority has given to whoever logged in. Without it the login is a success in name only.
QString TokenIn(const QJsonObject &login);

// The login lives in memory only. Scanned codes and captchas are asked for on threads of their own.
class TIdentityManager final : public TInterfacedObject, public IIdentityManager, public IIdentityCompanies {
public:
    TIdentityManager();

    IErrorInfo *ErrorInfo() override;
    QString ArchiveNumber() override { return Text("zrrdah"); }
    IIdentityCompanies *Companies() override { return this; }
    Ref<IIdentityParam> NewAccountParam() override;
    Ref<IIdentityParam> NewQRParam() override;
    ResultCode Login(IIdentityParam *param, IProgressView *progress) override;
    ResultCode Authorise(IKjywrInfo *company, IProgressView *progress) override;
    bool FetchQRCode(IIdentityParam *param) override;
    QRState PollQRLogin(IIdentityParam *param) override;
    void AcceptQRLogin(IIdentityParam *param) override;
    void DropAccount() override { SetLogin({}); }
    QString Name() override { return Text("xm"); }
    QString Token() override { return Text("token"); }
    QString CaptchaFile() override;
    QString CaptchaId() override;
    void FetchCaptcha() override;
    void Logout() override;
    ResultCode SendVerificationCode(const QString &business, QString &phone, IProgressView *progress) override;

    int IndexOf(const QString &djxh) const override;

private:
    QJsonObject CurrentLogin() const;
    void SetLogin(const QJsonObject &login);
    void KeepFailure(const IErrorInfo &error);
    QString Text(const char *member) const { return CurrentLogin()[QLatin1StringView(member)].toString(); }

    mutable QMutex m_mutex;
    QJsonObject m_login;
    QString m_failure; // of the polling thread, until someone asks
    QString m_captchaId;
    Ref<IErrorInfo> m_error;
};
