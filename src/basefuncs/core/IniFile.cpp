#include "IniFile.h"

#include "FileIO.h"

#include "frame/Error.h"
#include "frame/IniText.h"

#include <QDir>
#include <QFileInfo>
#include <QLockFile>

#include <functional>

namespace Base {

// Reads, changes and writes while no other writer does. Gives false when the file can't be written.
static bool Change(const QString &file, const std::function<void(IniText &ini)> &change)
{
    constexpr int patience = 10000; // milliseconds
    QDir().mkpath(QFileInfo(file).path());
    QLockFile lock(file + QStringLiteral(".lock"));
    if (!lock.tryLock(patience) && lock.error() == QLockFile::LockFailedError)
        return false;
    const std::optional<QByteArray> bytes = ReadFile(file);
    if (!bytes && QFileInfo::exists(file)) // it would lose what it holds
        return false;
    IniText ini(bytes.value_or(QByteArray()));
    change(ini);
    const QByteArray changed = ini.ToBytes();
    return (bytes ? changed == *bytes : changed.isEmpty()) || WriteFile(file, changed);
}

void IniEraseSection(const QString &file, const QString &section)
{
    if (IniSectionExists(file, section))
        Change(file, [&](IniText &ini) { ini.RemoveSection(section); });
}

bool IniSectionExists(const QString &file, const QString &section)
{
    return IniText(ReadFile(file).value_or(QByteArray())).HasSection(section);
}

void IniDeleteKey(const QString &file, const QString &section, const QString &key)
{
    if (IniSectionExists(file, section))
        Change(file, [&](IniText &ini) { ini.RemoveKey(section, key); });
}

QString IniReadString(const QString &file, const QString &section, const QString &key, const QString &fallback)
{
    return IniText(ReadFile(file).value_or(QByteArray())).Value(section, key, fallback);
}

void IniWriteString(const QString &file, const QString &section, const QString &key, const QString &value)
{
    if (!Change(file, [&](IniText &ini) { ini.SetValue(section, key, value); }))
        throw Error(QStringLiteral("Unable to write to %1").arg(file));
}

} // namespace Base
