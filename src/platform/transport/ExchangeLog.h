#pragma once

#include <QDate>
#include <QFile>
#include <QMutex>

class Transfer;

// One file a day in a folder that is made when it is missing. The last one stays open. Request and reply are
// written together when an exchange has ended, since several run at once. Without a folder nothing is written.
class ExchangeLog {
public:
    void SetWhole(bool whole) { m_whole = whole; } // long texts are cut otherwise

    void Write(const QString &folder, const Transfer &transfer);

private:
    void Open(const QString &folder, const QDate &day);

    QMutex m_mutex;
    QFile m_file;
    QString m_folder;
    QDate m_day;
    bool m_whole = false;
};
