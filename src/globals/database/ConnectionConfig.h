#pragma once

#include <QString>

// The connection to the enciphered file as the database library reads it; it never lies on disk.
QString BuildDBConfigXml(const QString &dataFolder, const QString &password);

// dataBuffer.dat lies beside a database that opens with the current password and holds this installation's
// key material, enciphered, for programs that read the file by themselves.
//
// False when there is one already and it isn't forced. Raises when it can't be written.
bool WriteDBKeyBuffer(const QString &keyMaterial, const QString &databaseFile, bool force);
void ChgDBKeyBuffer(const QString &dataFolder, bool force); // only logs a failure
void RemoveDBKeyBuffer(const QString &dataFolder);
void RenameOrDeleteFile(const QString &path); // a file that is in use gets another name
