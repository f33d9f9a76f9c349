#include "ExchangeLog.h"

#include "Transfer.h"
#include "frame/Secrets.h"

#include <QDateTime>
#include <QDir>

static QByteArray Shown(const QByteArray &text, bool whole)
{
    static constexpr qsizetype limit = 4000;
    if (text.first(qMin(text.size(), limit)).contains('\0'))
        return QByteArray::number(text.size()) + " bytes";
    if (whole || text.size() <= limit)
        return WithoutSecrets(text);
    return WithoutSecrets(text.first(limit)) + "... (" + QByteArray::number(text.size()) + " bytes)";
}

void ExchangeLog::Open(const QString &folder, const QDate &day)
{
    if (m_file.isOpen() && m_folder == folder && m_day == day)
        return;
    m_file.close();
    m_file.setFileName(folder + day.toString(Qt::ISODate) + QStringLiteral(".log"));
    m_folder = folder;
    m_day = day;
    const QIODevice::OpenMode mode = QIODevice::Append | QIODevice::Unbuffered;
    if (!folder.isEmpty() && !m_file.open(mode) && QDir().mkpath(folder))
        (void)m_file.open(mode);
}

void ExchangeLog::Write(const QString &folder, const Transfer &transfer)
{
    const QDateTime now = QDateTime::currentDateTime();
    const QMutexLocker lock(&m_mutex);
    Open(folder, now.date());
    if (m_file.isOpen())
        m_file.write(now.time().toString(Qt::ISODateWithMs).toLatin1() + ' ' + transfer.Address().toUtf8() + ' '
                     + transfer.Outcome() + '\n' + Shown(transfer.Request(), m_whole) + '\n'
                     + Shown(transfer.Reply(), m_whole) + '\n');
}
