#pragma once

#include <QStringList>

namespace Base {

QString NewTempFileName(const QString &extension);
QString GetTempDir();
QString NormalizeDir(const QString &folder);
bool IsValidFileName(const QString &name);
bool MakeUniqueFileName(QString &file);
bool IsReadOnly(const QString &file);

// False when a file could not be copied.
bool CopyDir(const QString &source, const QString &target);
void DeleteDirTree(const QString &folder, bool recursive);
int DeleteDir(const QString &folder, QString &reason); // the system's error code
void GetDirFiles(const QString &folder, QStringList &files, const QString &mask);

// In bytes; -1 for a drive that isn't there.
qint64 GetDiskFree(QChar drive);
qint64 GetDiskSize(QChar drive);
QStringList GetDriveList();
QString GetShellFolder(const QString &name);

QString GetLocalIP();
QString GetMACAddress();

int RunAndWait(const QString &commandLine);
bool RegisterComServer(const QString &file);

} // namespace Base
