#pragma once

#include <QStringList>

namespace Base {

// Both raise Error with the reason. Entries carry their file's name without its folder; those of an
// archive that would land outside the target folder make the whole archive refused.
void Zip(const QString &fileList, const QString &zipName, const QString &password = {});
void UnZip(const QString &zipName, const QString &folder, bool recreateFolders, const QString &password = {});

// One gzip member.
QByteArray GetGZCompressStr(const QByteArray &bytes);
QByteArray DecompressGZString(const QByteArray &packed); // raises Error

} // namespace Base
