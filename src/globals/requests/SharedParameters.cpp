#include "SharedParameters.h"

#include "frame/Module.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/globals/IBusinFuncs.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/transport/IHttpClient.h"
#include "platform/system/InstallationSettings.h"

#include <QScopedValueRollback>

Ref<ICustomerReqHeader> AsHeader(IHttpClient &client, const Parameters &parameters)
{
    Ref<ICustomerReqHeader> header = client.NewCustomHeader();
    for (const auto &[name, value] : parameters) {
        if (!value.isEmpty())
            header->Append(QString::fromLatin1(name), value);
    }
    return header;
}

void ShowParameters(const Parameters &parameters)
{
    ISharedValues *const values = GetServiceFactory()->SharedValues();
    for (const char *name : {"bsydah", "dlfs", "swjgDm", "xzqhDm", "mac"}) // not every service has them
        values->Delete(values->IndexOf(QString::fromLatin1(name)));
    for (const auto &[name, value] : parameters)
        values->Add(QString::fromLatin1(name), value); // replaces an earlier one
}

static QString ChooseRequestSource()
{
    const auto setting = [](const char *name) {
        return InstallationSetting(QStringLiteral("RequestSource/") + QString::fromLatin1(name));
    };
    IPlatformManager *platform = GlobalPlatformManager();
    const QString partner = platform->PartnerCode();
    const QString edition = platform->AppCode();
    if (edition == u"13")
        return setting("Variant1");
    if (partner.isEmpty() && platform->ChannelCode() == setting("PartnerA"))
        return setting("Variant2");
    if (partner != setting("PartnerB") && !platform->IsSharedEdition())
        return setting("Base");
    const bool isPartnerC = edition.compare(setting("PartnerC"), Qt::CaseInsensitive) == 0;
    return setting(isPartnerC ? "Variant3" : "Variant4");
}

QString RequestSource()
{
    static const QString source = ChooseRequestSource(); // an edition doesn't change while it runs
    return source;
}

QString RequestRegion()
{
    QString region = GlobalBusinFuncs()->GetRegionCode(nullptr);
    if (region.isEmpty())
        region = GlobalPlatformManager()->DefaultRegionCode().left(6);
    return region.leftJustified(6, QLatin1Char('0'));
}

static thread_local const Login *boundLogin = nullptr;

Login Login::Now()
{
    if (boundLogin)
        return *boundLogin;
    Login login;
    if (IDKDJCompanyManager *manager = GetDKDJCompanyManager())
        login.kind = manager->LoginKind();
    if (IIdentityManager *manager = GetIdentityManager()) {
        login.archiveNumber = manager->ArchiveNumber();
        login.accountToken = manager->Token();
        login.coversCompany = manager->Companies()->IndexOf(GetGlobalVars()->GetKjywrInfo()->DJXH()) >= 0;
    }
    if (ISBMMManager *manager = GetSBMMManager())
        login.declareToken = manager->Token();
    return login;
}

std::function<void(const std::function<void()> &work)> LoginOfNow()
{
    return [login = Login::Now()](const std::function<void()> &work) {
        const QScopedValueRollback bind(boundLogin, &login);
        work();
    };
}

bool IsOfflineLogin()
{
    return Login::Now().kind == lkOffline;
}

LoginToken CurrentLoginToken(const QString &code, const QString &accountCode)
{
    const Login login = Login::Now();
    if (!IsAccountLogin(login.kind))
        return {login.declareToken, QStringLiteral("3")};
    if (code == accountCode)
        return {login.accountToken, {}};
    if (login.coversCompany)
        return {login.accountToken, QStringLiteral("1")};
    return {login.declareToken, QStringLiteral("2")};
}

void ForgetExpiredLogin()
{
    const Login login = Login::Now();
    if (ISBMMManager *manager = GetSBMMManager())
        manager->TokenExpired();
    ISharedValues *const values = GetServiceFactory()->SharedValues();
    static const QString mark = QStringLiteral("login_token_timeout");
    if (values->IndexOf(mark) < 0 && login.declareToken.compare(login.accountToken, Qt::CaseInsensitive) == 0)
        values->Add(mark, QStringLiteral("0"));
}
