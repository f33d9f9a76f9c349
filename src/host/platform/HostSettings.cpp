/*
 * Keeps one settings object on the user's folder and clears away empty lock files there.
 */
#include "HostSettings.h"

#include "platform/system/Paths.h"

#include <QDirIterator>

QSettings &HostSettings()
{
    static std::unique_ptr<QSettings> settings;
    const QString file = Paths::User() + QStringLiteral("/host.ini");
    // Another user folder gets a new object, which destroys the old one: a reference from an
    // earlier call must not be kept.
    if (!settings || settings->fileName() != file)
        settings = std::make_unique<QSettings>(file, QSettings::IniFormat);
    return *settings;
}

void RemoveEmptyLocks()
{
    for (QDirIterator files(Paths::User(), {QStringLiteral("*.lock")}, QDir::Files | QDir::Hidden,
                            QDirIterator::Subdirectories);
         files.hasNext();) {
        files.next();
        if (files.fileInfo().size() == 0)
            QFile::remove(files.filePath());
    }
}
