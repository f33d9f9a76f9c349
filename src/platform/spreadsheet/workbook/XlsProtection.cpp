#include "XlsProtection.h"

#include "Damaged.h"
#include "XlsRecords.h"

#include <QCryptographicHash>
#include <QtEndian>

#include <array>
#include <numeric>

namespace Book {

static constexpr char16_t CommonPassword[] = u"VelvetSweatshop";
static constexpr qsizetype BlockSize = 1024; // each has a key of its own
static constexpr qsizetype KeySize = 5;
static constexpr quint16 UnknownRecord = 0x00FF;

namespace {

class Rc4 {
public:
    explicit Rc4(const QByteArray &key)
    {
        std::iota(m_state.begin(), m_state.end(), quint8(0));
        quint8 j = 0;
        for (int i = 0; i < 256; ++i) {
            j = static_cast<quint8>(j + m_state[static_cast<size_t>(i)] + static_cast<quint8>(key[i % key.size()]));
            std::swap(m_state[static_cast<size_t>(i)], m_state[j]);
        }
    }
    quint8 Next()
    {
        m_j = static_cast<quint8>(m_j + m_state[++m_i]);
        std::swap(m_state[m_i], m_state[m_j]);
        return m_state[static_cast<quint8>(m_state[m_i] + m_state[m_j])];
    }

private:
    std::array<quint8, 256> m_state;
    quint8 m_i = 0;
    quint8 m_j = 0;
};

QByteArray Md5(const QByteArray &bytes)
{
    return QCryptographicHash::hash(bytes, QCryptographicHash::Md5);
}

QByteArray Deciphered(QByteArray bytes, Rc4 &cipher)
{
    for (char &byte : bytes)
        byte = static_cast<char>(static_cast<quint8>(byte) ^ cipher.Next());
    return bytes;
}

class Protection {
public:
    Protection(const QByteArray &salt)
    {
        QByteArray password(reinterpret_cast<const char *>(CommonPassword), sizeof(CommonPassword) - 2);
        const QByteArray salted = Md5(password).left(KeySize) + salt;
        m_key = Md5(salted.repeated(16)).left(KeySize);
    }
    Rc4 Cipher(quint32 block) const
    {
        char number[4];
        qToLittleEndian(block, number);
        return Rc4(Md5(m_key + QByteArray(number, 4)));
    }

private:
    QByteArray m_key;
};

} // namespace

// The heads of records and these records stand in the clear, but the cipher runs on below them.
static bool IsClear(quint16 id)
{
    static constexpr quint16 Clear[] = {xrBegin, xrFilePassword, 0x00E1, 0x0194, 0x0195, 0x0138, 0x0196};
    return std::find(std::begin(Clear), std::end(Clear), id) != std::end(Clear);
}

static void Decipher(QByteArray &stream, const Protection &protection)
{
    QByteArray mask(stream.size(), '\0');
    for (qsizetype at = 0; at < mask.size(); at += BlockSize) {
        Rc4 cipher = protection.Cipher(static_cast<quint32>(at / BlockSize));
        for (qsizetype i = at; i < std::min(at + BlockSize, mask.size()); ++i)
            mask[i] = static_cast<char>(cipher.Next());
    }
    for (qsizetype at = 0; at + 4 <= stream.size();) {
        const auto id = qFromLittleEndian<quint16>(stream.constData() + at);
        const qsizetype start = at + 4;
        at = start + qFromLittleEndian<quint16>(stream.constData() + at + 2);
        // The place of a sheet stands in the clear too.
        for (qsizetype i = start + (id == xrSheet ? 4 : 0); i < std::min(at, stream.size()) && !IsClear(id); ++i)
            stream[i] = static_cast<char>(stream[i] ^ mask[i]);
    }
}

QByteArray Unprotected(QByteArray stream)
{
    static constexpr qsizetype Length = 54; // kind, version, salt, a random text and its hash
    for (qsizetype at = 0; at + 4 + Length <= stream.size();) {
        const auto id = qFromLittleEndian<quint16>(stream.constData() + at);
        const auto size = qFromLittleEndian<quint16>(stream.constData() + at + 2);
        if (id == xrEnd)
            break;
        if (id != xrFilePassword) {
            at += 4 + size;
            continue;
        }
        const QByteArray record = stream.mid(at + 4, Length);
        const Protection protection(record.mid(6, 16));
        Rc4 cipher = protection.Cipher(0);
        const QByteArray text = Deciphered(record.mid(22, 16), cipher);
        if (size != Length || !record.startsWith(QByteArray("\1\0\1\0\1\0", 6))
            || Md5(text) != Deciphered(record.mid(38, 16), cipher))
            throw EncryptedFile();
        Decipher(stream, protection);
        qToLittleEndian(UnknownRecord, stream.data() + at);
        break;
    }
    return stream;
}

} // namespace Book
