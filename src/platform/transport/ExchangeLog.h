#pragma once

#include <QDate>
#include <QFile>
#include <QMutex>

// A text of an exchange as it may be written down: the values of members and headers that let
// somebody in are left out.
QByteArray WithoutSecrets(const QByteArray &text);

// One file a day in a folder that is made when it is missing. The last one stays open. Exchanges have
// numbers, since their lines may mix. Without a folder nothing is written.
class ExchangeLog {
public:
    void SetWhole(bool whole) { m_whole = whole; } // long texts are cut otherwise

    void Request(const QString &folder, int number, const QString &address, const QByteArray &body);
    void Reply(const QString &folder, int number, const QByteArray &outcome, const QByteArray &body);

private:
    void Write(const QByteArray &head, const QByteArray &body);
    void Open(const QString &folder, const QDate &day);

    QMutex m_mutex;
    QFile m_file;
    QString m_folder;
    QDate m_day;
    bool m_whole = false;
};
