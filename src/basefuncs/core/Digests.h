#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

namespace Base {

QString MD5Str(const QString &text); // of the GBK form, in small letters

// A cipher text behind the 32 capital digits of its digest; nothing when they don't fit.
QByteArray WithDigest(const QByteArray &cipherText);
std::optional<QByteArray> CheckDigest(const QByteArray &bytes);

// Drops what is neither in the alphabet nor padding, as line breaks; nothing when the rest is no Base64.
std::optional<QByteArray> DecodeBase64(const QByteArray &text);

// A code of 34 characters that is new at every call.
QString MakeCheckCode(const QString &data);

} // namespace Base
