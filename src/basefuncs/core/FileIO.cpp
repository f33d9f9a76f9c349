#include "FileIO.h"

#include "frame/SaveFile.h"

#include <QDir>
#include <QFileInfo>

namespace Base {

std::optional<QByteArray> ReadFile(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;
    QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError)
        return std::nullopt;
    return bytes;
}

bool OpenTarget(QSaveFile &file)
{
    const QFileInfo info(file.fileName());
    QDir().mkpath(info.path());
    if (info.exists() && !info.isWritable())
        QFile::setPermissions(info.filePath(), info.permissions() | QFile::WriteOwner);
    return file.open(QIODevice::WriteOnly);
}

bool WriteFile(const QString &path, const QByteArray &bytes)
{
    SaveFile file(path);
    return OpenTarget(file) && file.write(bytes) == bytes.size() && file.commit();
}

} // namespace Base
