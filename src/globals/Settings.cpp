#include "Settings.h"

#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/system/InstallationSettings.h"

bool IsFixedEdition()
{
    return GlobalPlatformManager()->AppCode() == InstallationSetting(QStringLiteral("Host/FixedEdition"));
}

QString TSettings::ReadText(const Setting &setting) const
{
    if (setting.inFixedEdition && IsFixedEdition())
        return QString::fromUtf8(setting.inFixedEdition);
    const QString section = QString::fromUtf8(setting.section);
    const QString key = QString::fromUtf8(setting.key);
    if (const auto known = m_cached.constFind(key); known != m_cached.constEnd())
        return *known;

    ISubAppInfo *application = GlobalDKDJSubAppInfo();
    const QString fallback = QString::fromUtf8(setting.text);
    if (setting.place == Setting::UserIni)
        return application->ReadUserIni(section, key, fallback);
    const QString text = application->ReadSysConfig(section, key, fallback);
    if (setting.place == Setting::PlatformIni)
        return application->ReadSysIni(section, key, text);
    if (setting.cached)
        m_cached.insert(key, text);
    return text;
}

void TSettings::WriteText(const Setting &setting, const QString &text)
{
    ISubAppInfo *application = GlobalDKDJSubAppInfo();
    const QString section = QString::fromUtf8(setting.section);
    const QString key = QString::fromUtf8(setting.key);
    if (setting.place == Setting::UserIni)
        application->WriteUserIni(section, key, text);
    else if (setting.place == Setting::PlatformIni)
        application->WriteSysIni(section, key, text);
    else
        application->WriteSysConfig(section, key, text);
}

int TSettings::ToInteger(const Setting &setting, const QString &text)
{
    bool read = false;
    const int number = text.toInt(&read);
    if (read)
        return number;
    if (setting.otherwise)
        return *setting.otherwise;
    throw ConvertError(QStringLiteral("配置项%1的值[%2]不是整数。").arg(QString::fromUtf8(setting.key), text));
}
