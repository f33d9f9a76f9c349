#include "UserSecrets.h"

#include "Keyring.h"
#include "Paths.h"

#include <QFile>
#include <QUuid>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

namespace UserSecrets {

namespace {

constexpr int KeySize = 32;
constexpr int NonceSize = 12;
constexpr int TagSize = 16;
constexpr int SaltSize = 16;

unsigned char *Bytes(QByteArray &text)
{
    return reinterpret_cast<unsigned char *>(text.data());
}

const unsigned char *Bytes(const QByteArray &text)
{
    return reinterpret_cast<const unsigned char *>(text.constData());
}

QByteArray Random(int size)
{
    QByteArray bytes(size, Qt::Uninitialized);
    if (RAND_bytes(Bytes(bytes), size) != 1)
        throw std::runtime_error("no random numbers");
    return bytes;
}

QString KeyFile()
{
    return Paths::User() + QStringLiteral("/user.key");
}

QByteArray ReadKey()
{
    QFile file(KeyFile());
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

QByteArray NewFileKey(); // below

// In the desktop's keyring where there is one, else in a file that only the user can read.
QByteArray Key()
{
    if (const QByteArray key = Keyring::Read(); key.size() == KeySize)
        return key;
    if (const QByteArray key = ReadKey(); key.size() == KeySize) {
        if (Keyring::Write(key))
            QFile::remove(KeyFile());
        return key;
    }
    const QByteArray key = Random(KeySize);
    return Keyring::Write(key) ? key : NewFileKey();
}

// Two processes may make the first key at once: the one that comes second takes the other's.
QByteArray NewFileKey()
{
    const QString target = KeyFile();
    QFile file(target + QUuid::createUuid().toString(QUuid::Id128));
    if (!file.open(QIODevice::NewOnly, QFile::ReadOwner | QFile::WriteOwner) || file.write(Random(KeySize)) != KeySize
        || !file.flush())
        throw std::runtime_error(("user.key: " + file.errorString()).toStdString());
    file.close();
    if (QFile::exists(target) && QFile(target).size() != KeySize)
        QFile::remove(target);
    if (!file.rename(target))
        file.remove();
    const QByteArray key = ReadKey();
    if (key.size() != KeySize)
        throw std::runtime_error("user.key can't be read");
    return key;
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

Cipher NewCipher()
{
    return {EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
}

QByteArray Digest(const QString &password, const QByteArray &salt)
{
    const QByteArray text = password.toUtf8();
    QByteArray digest(KeySize, Qt::Uninitialized);
    if (EVP_PBE_scrypt(text.constData(), text.size(), Bytes(salt), salt.size(), 1 << 15, 8, 1, 64 << 20, Bytes(digest),
                       KeySize)
        != 1)
        throw std::runtime_error("the password can't be hashed");
    return digest;
}

} // namespace

// Nonce, tag and text.
QString Encrypt(const QString &text)
{
    const QByteArray key = Key();
    const QByteArray nonce = Random(NonceSize);
    const QByteArray plain = text.toUtf8();
    QByteArray secret(plain.size(), Qt::Uninitialized);
    QByteArray tag(TagSize, Qt::Uninitialized);
    const Cipher cipher = NewCipher();
    int size = 0;
    if (EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce)) != 1
        || EVP_EncryptUpdate(cipher.get(), Bytes(secret), &size, Bytes(plain), static_cast<int>(plain.size())) != 1
        || EVP_EncryptFinal_ex(cipher.get(), Bytes(secret) + size, &size) != 1
        || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data()) != 1)
        throw std::runtime_error("the text can't be encrypted");
    return QString::fromLatin1((nonce + tag + secret).toBase64());
}

static QString Decrypt(const QByteArray &bytes, const QByteArray &key)
{
    if (bytes.size() < NonceSize + TagSize || key.size() != KeySize)
        return {};
    const QByteArray secret = bytes.sliced(NonceSize + TagSize);
    QByteArray tag = bytes.sliced(NonceSize, TagSize);
    QByteArray plain(secret.size(), Qt::Uninitialized);
    const Cipher cipher = NewCipher();
    int size = 0;
    if (EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(bytes)) != 1
        || EVP_DecryptUpdate(cipher.get(), Bytes(plain), &size, Bytes(secret), static_cast<int>(secret.size())) != 1
        || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data()) != 1
        || EVP_DecryptFinal_ex(cipher.get(), Bytes(plain) + size, &size) != 1)
        return {};
    return QString::fromUtf8(plain);
}

QString Decrypt(const QString &stored)
{
    const QByteArray bytes = QByteArray::fromBase64(stored.toLatin1());
    const QString text = bytes.isEmpty() ? QString() : Decrypt(bytes, Keyring::Read());
    return text.isEmpty() ? Decrypt(bytes, ReadKey()) : text; // written while there was no keyring
}

QString HashPassword(const QString &password)
{
    const QByteArray salt = Random(SaltSize);
    return QString::fromLatin1((salt + Digest(password, salt)).toBase64());
}

bool IsPassword(const QString &password, const QString &hash)
{
    const QByteArray bytes = QByteArray::fromBase64(hash.toLatin1());
    if (bytes.size() != SaltSize + KeySize)
        return false;
    const QByteArray digest = Digest(password, bytes.first(SaltSize));
    return CRYPTO_memcmp(digest.constData(), bytes.constData() + SaltSize, KeySize) == 0;
}

} // namespace UserSecrets
