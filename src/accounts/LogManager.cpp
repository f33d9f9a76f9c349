/*
 * Writes the session's start and its usage events as log lines.
 */
#include "LogManager.h"

#include "frame/Log.h"

void TLogManager::Start()
{
    LogMessage(QStringLiteral("使用记录开始：%1").arg(m_session));
}

void TLogManager::SendEvents(const QString &events)
{
    LogMessage(QStringLiteral("使用记录：%1").arg(events));
}
