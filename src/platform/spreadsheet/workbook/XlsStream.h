#pragma once

#include "Damaged.h"

#include <QByteArray>
#include <QtEndian>

#include <string>

namespace Book {

// Walks the records of an .xls file; long ones go on in records of their own, which reading passes unseen.
class XlsStream {
public:
    explicit XlsStream(QByteArray bytes) : m_bytes(std::move(bytes)) { }

    bool Next(); // false behind the last record
    quint16 Id() const { return m_id; }
    qsizetype Size() const { return m_bytes.size(); }
    qsizetype Position() const { return m_start; } // of the record's head
    void Seek(qsizetype position) { m_end = position; }
    qsizetype Left() const { return m_end - m_at; } // in this piece of the record

    template <class T>
    T Get()
    {
        if (m_end - m_at < qsizetype(sizeof(T)))
            return GetAcross<T>();
        const T value = qFromLittleEndian<T>(m_bytes.constData() + m_at);
        m_at += sizeof(T);
        return value;
    }
    void Skip(qsizetype count);
    QByteArray Take(qsizetype count);
    // Characters of one or two bytes; a further piece says anew which they have.
    std::string Characters(int count, bool wide);
    std::string Text(int count); // with its flags before it, formatting and reading aids left out

private:
    template <class T>
    T GetAcross()
    {
        const QByteArray bytes = Take(sizeof(T));
        return qFromLittleEndian<T>(bytes.constData());
    }
    void Continue(); // into the next piece; raises when there is none

    QByteArray m_bytes;
    quint16 m_id = 0;
    qsizetype m_start = 0;
    qsizetype m_at = 0;
    qsizetype m_end = 0;
};

} // namespace Book
