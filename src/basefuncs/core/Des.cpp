// The library keeps single DES only in its older interface; its newer one would need a module of
// algorithms that not every system installs.
#define OPENSSL_SUPPRESS_DEPRECATED
#include "Des.h"

#include <openssl/des.h>

namespace Base {

struct TDes::Schedule {
    DES_key_schedule rounds;
};

TDes::TDes(const QString &key) : m_schedule(std::make_unique<Schedule>())
{
    const QString filled = key.leftJustified(8, QLatin1Char('?'));
    DES_cblock block;
    for (int i = 0; i < 8; ++i)
        block[i] = static_cast<uchar>(filled[i].unicode());
    DES_set_key_unchecked(&block, &m_schedule->rounds);
}

TDes::~TDes() = default;

QByteArray TDes::Encipher(QByteArray bytes) const
{
    return Run(std::move(bytes), DES_ENCRYPT);
}

QByteArray TDes::Decipher(QByteArray bytes) const
{
    return Run(std::move(bytes), DES_DECRYPT);
}

QByteArray TDes::Run(QByteArray bytes, int direction) const
{
    auto *data = reinterpret_cast<uchar *>(bytes.data());
    for (uchar *end = data + bytes.size() / 8 * 8; data != end; data += 8) {
        auto *block = reinterpret_cast<DES_cblock *>(data);
        DES_ecb_encrypt(block, block, &m_schedule->rounds, direction);
    }
    return bytes;
}

} // namespace Base
