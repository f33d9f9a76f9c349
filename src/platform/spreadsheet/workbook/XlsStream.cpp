/*
 * Moves a read position through records, each a 16-bit id, a 16-bit length and a body, all
 * little-endian. Next finds a record, and Skip, Take and Characters read on from there. When a
 * piece is used up they call Continue to enter the following one, so callers need not know where a
 * long record was split.
 */
#include "XlsStream.h"

#include "XlsRecords.h"

#include <QString>

#include <algorithm>

namespace Book {

bool XlsStream::Next()
{
    // Starting from m_end drops what the caller left unread, and lets Seek work by setting m_end
    // alone.
    do {
        m_start = m_end;
        if (m_start + 4 > m_bytes.size())
            return false;
        m_id = qFromLittleEndian<quint16>(m_bytes.constData() + m_start);
        m_at = m_start + 4;
        m_end = m_at + qFromLittleEndian<quint16>(m_bytes.constData() + m_start + 2);
        if (m_end > m_bytes.size())
            throw DamagedFile();
    } while (m_id == xrContinue);
    return true;
}

void XlsStream::Continue()
{
    if (m_end + 4 > m_bytes.size() || qFromLittleEndian<quint16>(m_bytes.constData() + m_end) != xrContinue)
        throw DamagedFile();
    const qsizetype end = m_end + 4 + qFromLittleEndian<quint16>(m_bytes.constData() + m_end + 2);
    if (end > m_bytes.size())
        throw DamagedFile();
    // m_start stays as it is, so Position still gives the head of the whole record.
    m_at = m_end + 4;
    m_end = end;
}

void XlsStream::Skip(qsizetype count)
{
    while (count > Left()) {
        count -= Left();
        Continue();
    }
    m_at += count;
}

QByteArray XlsStream::Take(qsizetype count)
{
    QByteArray bytes;
    while (bytes.size() < count) {
        if (!Left())
            Continue();
        const qsizetype piece = std::min(count - bytes.size(), Left());
        bytes.append(m_bytes.constData() + m_at, piece);
        m_at += piece;
    }
    return bytes;
}

std::string XlsStream::Characters(int count, bool wide)
{
    const char *start = m_bytes.constData() + m_at;
    // Plain ASCII is the same in UTF-8 and can be copied; a byte such as 0xE9 becomes two there
    // and has to go through QString.
    if (!wide && count <= Left() && std::all_of(start, start + count, [](char c) { return c >= 0; })) {
        m_at += count;
        return std::string(start, static_cast<size_t>(count));
    }
    QString text;
    text.reserve(count);
    while (text.size() < count) {
        if (!Left()) {
            Continue();
            wide = Get<quint8>() & 1;
        }
        if (wide)
            text += QChar(Get<quint16>());
        else
            text += QChar(Get<quint8>());
    }
    return text.toStdString();
}

std::string XlsStream::Text(int count)
{
    const quint8 flags = Get<quint8>();
    const int runs = flags & 8 ? Get<quint16>() : 0;
    const quint32 aids = flags & 4 ? Get<quint32>() : 0;
    std::string text = Characters(count, flags & 1);
    // Two runs and 10 bytes of aids, for example, make 18 bytes to pass.
    Skip(runs * 4 + qsizetype(aids));
    return text;
}

} // namespace Book
