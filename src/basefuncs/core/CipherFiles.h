#pragma once

#include "interfaces/frame/ResultCode.h"

#include <QString>

// Files enciphered as a whole. The target is written beside itself and moved into place, so a failure
// leaves it as it was. Source and target may be the same file only when the source is to be deleted.
namespace Base {

// DES, without header: the file keeps its length. A wrong key is not noticed.
bool CommonEncryptFile(const QString &source, const QString &target, const QString &key, bool deleteSource);
bool CommonDecryptFile(const QString &source, const QString &target, const QString &key, bool deleteSource);

// The same behind the 32 digits of a digest of the cipher text. 0 on success, else:
// 11 no source, 12 source unreadable, 14 target not written;
// 1 no source, 2 digest differs, 3 target not written, -1 source unreadable.
ResultCode EncryptFileEx(const QString &source, const QString &target, const QString &key);
ResultCode DecryptFileEx(const QString &source, const QString &target, const QString &key);

// AES-128 in chained blocks; the key text is Base64, its padding may be missing.
bool AESEncryptFile(const QString &source, const QString &target, const QString &keyText, bool deleteSource);
bool AESDecryptFile(const QString &source, const QString &target, const QString &keyText, bool deleteSource);

} // namespace Base
