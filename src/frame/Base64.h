#pragma once

#include <QByteArray>
#include <QString>

// The form in which bytes travel inside texts: padded, without line breaks.
inline QString Base64EncodeString(const QByteArray &bytes)
{
    return QString::fromLatin1(bytes.toBase64());
}

// Nothing for a text whose length is no multiple of four.
inline QByteArray Base64DecodeString(const QString &text)
{
    return text.size() % 4 == 0 ? QByteArray::fromBase64(text.toLatin1()) : QByteArray();
}

constexpr qsizetype CalcEncodedSize(qsizetype size)
{
    return (size + 2) / 3 * 4;
}
