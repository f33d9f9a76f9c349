#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/frame/IServiceFactory.h"

#include <QDate>
#include <QFile>
#include <QMutex>

// Writes a file a day into the user's folder "logs" and keeps those of the last month.
// Tracing is on while the environment has TELQUIN_TRACE.
class TDebugger final : public TInterfacedObject, public IDebugger {
public:
    bool Tracing() const override { return m_tracing; }
    void Separator() override;
    void Enter(const QString &name, const QString &tag) override;
    void Leave(const QString &name, const QString &tag) override;
    void Trace(const QString &message, const QString &tag, int level) override;
    void Information(const QString &message, const QString &tag, int level) override;
    void SqlError(const QString &text, const QString &tag, int level) override;
    void Error(const QString &text, const QString &tag, int level) override;

private:
    void Write(const char *channel, const QString &text, const QString &tag);
    void Open(const QDate &day);

    const bool m_tracing = qEnvironmentVariableIsSet("TELQUIN_TRACE");
    QMutex m_mutex;
    QFile m_file;
    QDate m_day;
};
