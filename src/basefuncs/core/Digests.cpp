#include "Digests.h"

#include "Texts.h"

#include "frame/Gbk.h"

#include <QCryptographicHash>

#include <zlib.h>

namespace Base {

namespace {

constexpr qsizetype DigestSize = 32;

QByteArray HexDigest(const QByteArray &bytes)
{
    return QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex();
}

bool IsBase64(char c)
{
    return IsAsciiAlnum(c) || c == '+' || c == '/' || c == '=';
}

} // namespace

QString MD5Str(const QString &text)
{
    return QString::fromLatin1(HexDigest(ToGbk(text)));
}

QByteArray WithDigest(const QByteArray &cipherText)
{
    return HexDigest(cipherText).toUpper() + cipherText;
}

std::optional<QByteArray> CheckDigest(const QByteArray &bytes)
{
    const QByteArray cipherText = bytes.mid(DigestSize);
    if (bytes.first(std::min(DigestSize, bytes.size())) != HexDigest(cipherText).toUpper())
        return std::nullopt;
    return cipherText;
}

std::optional<QByteArray> DecodeBase64(const QByteArray &text)
{
    QByteArray filtered;
    std::copy_if(text.begin(), text.end(), std::back_inserter(filtered), IsBase64);
    if (filtered.size() % 4 != 0)
        return std::nullopt;
    const auto result = QByteArray::fromBase64Encoding(filtered, QByteArray::AbortOnBase64DecodingErrors);
    return result ? std::optional(result.decoded) : std::nullopt;
}

QString MakeCheckCode(const QString &data)
{
    const QString digits = NewGUIDStr();
    const QByteArray bytes = ToGbk(data.size() > 4 ? data : data + QStringLiteral("check"));
    QByteArray number = QByteArray::number(bytes.size()) + QByteArray::number(static_cast<uchar>(bytes[3]));
    for (const int position : {5, 11, 23})
        number += QByteArray::number(digits[position].unicode());
    const uLong start = ~static_cast<uint>(digits[17].unicode()); // the library takes and gives complements
    const uLong code = crc32(start, reinterpret_cast<const Bytef *>(number.data()), static_cast<uInt>(number.size()));
    return digits + QString::number(code, 16).toUpper().rightJustified(8, QLatin1Char('0')).first(2);
}

} // namespace Base
