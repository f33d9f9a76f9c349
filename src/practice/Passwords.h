/*
 * Keeps a password as its salt of 32 hex digits followed by the SHA-256 of salt and password; a
 * check takes the salt from the first 32 characters.
 */
#pragma once

#include <QCryptographicHash>
#include <QString>
#include <QUuid>

inline QString PasswordDigest(const QString &password, const QString &salt)
{
    const QByteArray text = (salt + password).toUtf8();
    return salt + QString::fromLatin1(QCryptographicHash::hash(text, QCryptographicHash::Sha256).toHex());
}

inline QString NewPasswordDigest(const QString &password)
{
    return PasswordDigest(password, QUuid::createUuid().toString(QUuid::Id128));
}

inline bool IsPassword(const QString &password, const QString &digest)
{
    return PasswordDigest(password, digest.left(32)) == digest;
}
