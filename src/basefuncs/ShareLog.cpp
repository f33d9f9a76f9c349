/*
 * Appends one timed line with the thread's number to the day's file, opening it anew for each
 * message. The first message also creates the folder and removes old files, and a static mutex
 * makes threads take turns. If the file can't be opened, the message is dropped.
 */
#include "ShareLog.h"

#include "platform/system/Paths.h"

#include <QDateTime>
#include <QDir>
#include <QMutex>
#include <QThread>

namespace {

QString FileName(const QDate &date)
{
    return QStringLiteral("ShareData_Imp[%1].log").arg(date.toString(Qt::ISODate));
}

QDir Folder()
{
    QDir folder(Paths::User() + QStringLiteral("/TEMP"));
    folder.mkpath(QStringLiteral("."));
    const QString oldest = FileName(QDate::currentDate().addDays(-6));
    for (const QString &file : folder.entryList({QStringLiteral("ShareData_Imp*.log")}, QDir::Files)) {
        // ISO dates sort as text: on the 10th, files of the 4th to the 10th stay.
        if (file < oldest)
            folder.remove(file);
    }
    return folder;
}

} // namespace

void WriteShareLog(const QString &message)
{
    static QMutex mutex;
    const QMutexLocker lock(&mutex);
    static const QDir folder = Folder();
    const QDateTime now = QDateTime::currentDateTime();
    QFile file(folder.filePath(FileName(now.date())));
    if (!file.open(QIODevice::WriteOnly | QIODevice::Append))
        return;
    // The message is put in last, so a "%1" inside it stays as it is.
    file.write(QStringLiteral("%1: [Trd:%2]%3\r\n")
                   .arg(now.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss.zzz")))
                   .arg(reinterpret_cast<quintptr>(QThread::currentThreadId()))
                   .arg(message)
                   .toUtf8());
}
