#include "ExchangeLog.h"

#include <QDateTime>
#include <QDir>

#include <array>

static bool IsSecret(QByteArrayView member)
{
    static constexpr std::array<QByteArrayView, 9> names = {
        "password", "oldPassword", "newPassword", "token", "capText", "sbmm", "ysbmm", "xsbmm", "newsbmm"};
    return std::any_of(names.begin(), names.end(),
                       [&](QByteArrayView name) { return name.compare(member, Qt::CaseInsensitive) == 0; });
}

static qsizetype SkipBlanks(const QByteArray &text, qsizetype at)
{
    while (at < text.size() && QByteArrayView(" \t\r\n").contains(text[at]))
        ++at;
    return at;
}

// Where the value or name that begins there ends; a cut text ends it too.
static qsizetype EndOfValue(const QByteArray &text, qsizetype at)
{
    if (at < text.size() && text[at] == '"') {
        for (++at; at < text.size() && text[at] != '"'; ++at) {
            if (text[at] == '\\')
                ++at;
        }
        return qMin(at + 1, text.size());
    }
    while (at < text.size() && !QByteArrayView(",]}").contains(text[at]))
        ++at;
    return at;
}

QByteArray WithoutSecrets(const QByteArray &text)
{
    QByteArray result;
    result.reserve(text.size());
    qsizetype written = 0;
    for (qsizetype at = text.indexOf('"'); at >= 0; at = text.indexOf('"', at)) {
        const qsizetype end = EndOfValue(text, at);
        const qsizetype colon = SkipBlanks(text, end);
        const bool isMember = colon < text.size() && text[colon] == ':';
        if (!isMember || !IsSecret(QByteArrayView(text).sliced(at + 1, qMax<qsizetype>(end - at - 2, 0)))) {
            at = end;
            continue;
        }
        const qsizetype value = SkipBlanks(text, colon + 1);
        result.append(text.constData() + written, value - written).append("\"***\"");
        written = at = EndOfValue(text, value);
    }
    return result.append(text.constData() + written, text.size() - written);
}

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
        m_file.open(mode);
}

void ExchangeLog::Write(const QByteArray &head, const QByteArray &body)
{
    if (m_file.isOpen())
        m_file.write(head + '\n' + Shown(body, m_whole) + '\n');
}

void ExchangeLog::Request(const QString &folder, int number, const QString &address, const QByteArray &body)
{
    const QDateTime now = QDateTime::currentDateTime();
    const QMutexLocker lock(&m_mutex);
    Open(folder, now.date());
    Write(QStringLiteral("#%1 %2 %3").arg(number).arg(now.time().toString(Qt::ISODateWithMs), address).toUtf8(), body);
}

void ExchangeLog::Reply(const QString &folder, int number, const QByteArray &outcome, const QByteArray &body)
{
    const QMutexLocker lock(&m_mutex);
    Open(folder, m_day);
    Write('#' + QByteArray::number(number) + ' ' + outcome, body);
}
