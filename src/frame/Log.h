#pragma once

#include <QString>

// Log lines of a module; without a root service all of them do nothing.
// DebugLog, LogEnter, LogLeave and LogSeparator write only while tracing is on.
void DebugLog(const QString &message);
void LogEnter(const QString &operation);
void LogLeave(const QString &operation);
void LogMessage(const QString &message); // a text that begins with "[" is an error line
void LogSQLError(const QString &statement, const QString &message);
void LogSeparator();

// Writes the entry line now and the exit line at the end of the scope.
class LogScope {
public:
    explicit LogScope(const QString &operation) : m_operation(operation) { LogEnter(m_operation); }
    ~LogScope() { LogLeave(m_operation); }
    Q_DISABLE_COPY_MOVE(LogScope)

private:
    QString m_operation;
};
