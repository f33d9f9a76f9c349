#include "IniFile.h"

#include "FileIO.h"

#include "frame/Error.h"
#include "frame/IniText.h"

#include <QFileInfo>

namespace Base {

void IniEraseSection(const QString &file, const QString &section)
{
    IniText ini(ReadFile(file).value_or(QByteArray()));
    if (!ini.HasSection(section))
        return;
    ini.RemoveSection(section);
    WriteFile(file, ini.ToBytes());
}

bool IniSectionExists(const QString &file, const QString &section)
{
    return IniText(ReadFile(file).value_or(QByteArray())).HasSection(section);
}

void IniDeleteKey(const QString &file, const QString &section, const QString &key)
{
    const std::optional<QByteArray> bytes = ReadFile(file);
    if (!bytes)
        return;
    IniText ini(*bytes);
    ini.RemoveKey(section, key);
    WriteFile(file, ini.ToBytes());
}

QString IniReadString(const QString &file, const QString &section, const QString &key, const QString &fallback)
{
    return IniText(ReadFile(file).value_or(QByteArray())).Value(section, key, fallback);
}

void IniWriteString(const QString &file, const QString &section, const QString &key, const QString &value)
{
    const std::optional<QByteArray> bytes = ReadFile(file);
    IniText ini(bytes.value_or(QByteArray()));
    ini.SetValue(section, key, value);
    // A file that is there but can't be read would lose what it holds.
    if ((!bytes && QFileInfo::exists(file)) || !WriteFile(file, ini.ToBytes()))
        throw Error(QStringLiteral("Unable to write to %1").arg(file));
}

} // namespace Base
