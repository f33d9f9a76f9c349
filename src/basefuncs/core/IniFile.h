#pragma once

#include <QString>

// Single values of ini files in GBK; a missing file has no sections.
namespace Base {

void IniEraseSection(const QString &file, const QString &section);
bool IniSectionExists(const QString &file, const QString &section);
void IniDeleteKey(const QString &file, const QString &section, const QString &key);
QString IniReadString(const QString &file, const QString &section, const QString &key, const QString &fallback);
void IniWriteString(const QString &file, const QString &section, const QString &key, const QString &value); // raises

} // namespace Base
