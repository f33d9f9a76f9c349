#include "HostSettings.h"

#include "platform/system/Paths.h"

QSettings &HostSettings()
{
    static std::unique_ptr<QSettings> settings;
    const QString file = Paths::User() + QStringLiteral("/host.ini");
    if (!settings || settings->fileName() != file)
        settings = std::make_unique<QSettings>(file, QSettings::IniFormat);
    return *settings;
}
