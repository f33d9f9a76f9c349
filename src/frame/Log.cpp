/*
 * Hands log lines to the debugger of the root service, which is looked up anew for each line.
 * Trace lines pass through Tracer, which gives null while tracing is off; messages and SQL errors
 * need only a debugger.
 */
#include "Log.h"

#include "Module.h"

namespace {

IDebugger *Debugger()
{
    IServiceFactory *root = GetServiceFactory();
    return root ? root->Debugger() : nullptr;
}

IDebugger *Tracer()
{
    IDebugger *debugger = Debugger();
    return debugger && debugger->Tracing() ? debugger : nullptr;
}

} // namespace

void DebugLog(const QString &message)
{
    if (IDebugger *debugger = Tracer())
        debugger->Trace(message, {}, 0);
}

void LogEnter(const QString &operation)
{
    if (IDebugger *debugger = Tracer())
        debugger->Enter(operation, {});
}

void LogLeave(const QString &operation)
{
    if (IDebugger *debugger = Tracer())
        debugger->Leave(operation, {});
}

void LogMessage(const QString &message)
{
    IDebugger *debugger = Debugger();
    if (!debugger)
        return;
    // So "[ServicesInit]..." from RunInitProcs becomes an error line.
    if (message.startsWith(QLatin1Char('[')))
        debugger->Error(message, {}, 0);
    else
        debugger->Information(message, {}, 0);
}

void LogSQLError(const QString &statement, const QString &message)
{
    IDebugger *debugger = Debugger();
    if (!debugger)
        return;
    QString line = statement;
    // Pairs go first, else their "\r" would stay behind.
    line.replace(QStringLiteral("\r\n"), QStringLiteral(" ")).replace(QLatin1Char('\n'), QLatin1Char(' '));
    // Both texts go in with one call, so a "%2" within the statement isn't taken for a place to
    // fill.
    debugger->SqlError(QStringLiteral("【%1】:%2").arg(line, message), {}, 0);
}

void LogSeparator()
{
    if (IDebugger *debugger = Tracer())
        debugger->Separator();
}
