#pragma once

#include <QByteArray>
#include <QString>

#include <memory>

namespace Base {

// Single DES, each block of eight bytes for itself; a last piece of fewer bytes stays as it is.
// The key is the first eight characters of a text, filled up with "?".
class TDes {
public:
    explicit TDes(const QString &key);
    ~TDes();
    Q_DISABLE_COPY_MOVE(TDes)

    QByteArray Encipher(QByteArray bytes) const;
    QByteArray Decipher(QByteArray bytes) const;

private:
    struct Schedule;
    QByteArray Run(QByteArray bytes, int direction) const;

    std::unique_ptr<Schedule> m_schedule;
};

} // namespace Base
