#include "SharedParameters.h"

#include "frame/Module.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/globals/IBusinFuncs.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/system/InstallationSettings.h"

void ShareParameter(const QString &name, const QString &value)
{
    GetServiceFactory()->SharedValues()->Add(name, value);
}

void UnshareParameter(const QString &name)
{
    ISharedValues *values = GetServiceFactory()->SharedValues();
    values->Delete(values->IndexOf(name));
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

static TLoginKind CurrentLoginKind()
{
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    return manager ? manager->LoginKind() : lkOffline;
}

bool IsOfflineLogin()
{
    return CurrentLoginKind() == lkOffline;
}

QString AccountToken()
{
    IIdentityManager *manager = GetIdentityManager();
    return manager ? manager->Token() : QString();
}

QString DeclarePasswordToken()
{
    ISBMMManager *manager = GetSBMMManager();
    return manager ? manager->Token() : QString();
}

LoginToken CurrentLoginToken(const QString &code, const QString &accountCode)
{
    if (!IsAccountLogin(CurrentLoginKind()))
        return {DeclarePasswordToken(), QStringLiteral("3")};
    if (code == accountCode)
        return {AccountToken(), {}};
    IIdentityManager *identity = GetIdentityManager();
    if (identity && identity->Companies()->IndexOf(GetGlobalVars()->GetKjywrInfo()->DJXH()) >= 0)
        return {AccountToken(), QStringLiteral("1")};
    return {DeclarePasswordToken(), QStringLiteral("2")};
}

void ForgetExpiredLogin()
{
    const QString token = DeclarePasswordToken();
    if (ISBMMManager *manager = GetSBMMManager())
        manager->TokenExpired();
    static const QString mark = QStringLiteral("login_token_timeout");
    const bool isMarked = GetServiceFactory()->SharedValues()->IndexOf(mark) >= 0;
    if (!isMarked && token.compare(AccountToken(), Qt::CaseInsensitive) == 0)
        ShareParameter(mark, QStringLiteral("0"));
}
