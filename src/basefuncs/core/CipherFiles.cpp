#include "CipherFiles.h"

#include "Des.h"
#include "Digests.h"
#include "FileIO.h"
#include "frame/SaveFile.h"

#include <QFile>
#include <QFileInfo>

#include <openssl/evp.h>

#include <functional>

namespace Base {

namespace {

// Takes the file piece by piece; nothing when the piece or the end of the file is wrong.
using Cipher = std::function<std::optional<QByteArray>(const QByteArray &piece, bool last)>;
constexpr qint64 PieceSize = 1 << 16; // whole blocks of every cipher

bool ConvertFile(const QString &source, const QString &target, bool deleteSource, const Cipher &cipher)
{
    const bool same = source == target || QFileInfo(source) == QFileInfo(target);
    QFile input(source);
    SaveFile output(target);
    if ((same && !deleteSource) || !input.open(QIODevice::ReadOnly) || !OpenTarget(output))
        return false;
    bool last = false;
    while (!last) {
        const QByteArray piece = input.read(PieceSize);
        last = input.atEnd();
        if (piece.isEmpty() && !last)
            return false;
        const std::optional<QByteArray> result = cipher(piece, last);
        if (!result || output.write(*result) != result->size())
            return false;
    }
    if (input.error() != QFile::NoError || !output.commit())
        return false;
    return same || !deleteSource || input.remove();
}

constexpr qsizetype AesKeySize = 16;

// Empty when the text is no Base64.
QByteArray AesKey(QString keyText)
{
    while (keyText.size() % 4 != 0)
        keyText += QLatin1Char('=');
    QByteArray key = DecodeBase64(keyText.toLatin1()).value_or(QByteArray());
    if (!key.isEmpty())
        key.resize(AesKeySize, '\0');
    return key;
}

bool ConvertAes(const QString &source, const QString &target, const QString &keyText, bool deleteSource, bool encipher)
{
    const QByteArray key = AesKey(keyText);
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  EVP_CIPHER_CTX_free);
    static const uchar vector[AesKeySize] = {};
    if (key.isEmpty()
        || !EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, reinterpret_cast<const uchar *>(key.data()),
                              vector, encipher))
        return false;
    return ConvertFile(source, target, deleteSource, [&](const QByteArray &piece, bool last) {
        QByteArray result(piece.size() + AesKeySize, Qt::Uninitialized);
        auto *bytes = reinterpret_cast<uchar *>(result.data());
        int length = 0;
        int rest = 0;
        const bool done = EVP_CipherUpdate(context.get(), bytes, &length, reinterpret_cast<const uchar *>(piece.data()),
                                           static_cast<int>(piece.size()))
            && (!last || EVP_CipherFinal_ex(context.get(), bytes + length, &rest));
        result.truncate(length + rest);
        return done ? std::optional(result) : std::nullopt;
    });
}

} // namespace

bool CommonEncryptFile(const QString &source, const QString &target, const QString &key, bool deleteSource)
{
    const TDes des(key);
    return ConvertFile(source, target, deleteSource,
                       [&](const QByteArray &piece, bool) { return std::optional(des.Encipher(piece)); });
}

bool CommonDecryptFile(const QString &source, const QString &target, const QString &key, bool deleteSource)
{
    const TDes des(key);
    return ConvertFile(source, target, deleteSource,
                       [&](const QByteArray &piece, bool) { return std::optional(des.Decipher(piece)); });
}

ResultCode EncryptFileEx(const QString &source, const QString &target, const QString &key)
{
    if (!QFileInfo::exists(source))
        return 11;
    const std::optional<QByteArray> bytes = ReadFile(source);
    if (!bytes)
        return 12;
    return WriteFile(target, WithDigest(TDes(key).Encipher(*bytes))) ? 0 : 14;
}

ResultCode DecryptFileEx(const QString &source, const QString &target, const QString &key)
{
    if (!QFileInfo::exists(source))
        return 1;
    const std::optional<QByteArray> bytes = ReadFile(source);
    if (!bytes)
        return -1;
    const std::optional<QByteArray> cipherText = CheckDigest(*bytes);
    if (!cipherText)
        return 2;
    return WriteFile(target, TDes(key).Decipher(*cipherText)) ? 0 : 3;
}

bool AESEncryptFile(const QString &source, const QString &target, const QString &keyText, bool deleteSource)
{
    return ConvertAes(source, target, keyText, deleteSource, true);
}

bool AESDecryptFile(const QString &source, const QString &target, const QString &keyText, bool deleteSource)
{
    return ConvertAes(source, target, keyText, deleteSource, false);
}

} // namespace Base
