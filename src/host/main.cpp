#include "platform/Application.h"
#include "platform/Host.h"

#include <QMessageBox>
#include <QProcess>

namespace {

enum Exit { Left, Failed, Restart };

// Loads everything, shows the main window and leaves; fails when something did not start.
Exit Check()
{
    Host host;
    QStringList failures = host.LoadModules();
    failures.append(host.Start());
    failures.removeAll(QString());
    host.Window().show();
    QApplication::processEvents();
    for (const QString &failure : std::as_const(failures))
        qCritical("%s", qUtf8Printable(failure));
    return failures.isEmpty() ? Left : Failed;
}

Exit Run()
{
    Host host;
    const auto warn = [](const QString &text) { QMessageBox::warning(nullptr, QStringLiteral("提示"), text); };
    const QStringList failures = host.LoadModules();
    if (!failures.isEmpty())
        warn(QStringLiteral("以下模块未能启动，相关功能暂不可用：\n") + failures.join(QLatin1Char('\n')));
    const QString refusal = host.Start();
    if (!refusal.isEmpty()) {
        warn(refusal);
        return Failed;
    }
    if (!host.Enter())
        return host.WantsRestart() ? Restart : Left;
    QApplication::setQuitOnLastWindowClosed(true);
    host.Window().show();
    QApplication::exec();
    return host.WantsRestart() ? Restart : Left;
}

} // namespace

int main(int argc, char *argv[])
{
    Application application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("telquin"));
    QApplication::setApplicationVersion(QStringLiteral(TELQUIN_VERSION));
    QApplication::setQuitOnLastWindowClosed(false); // dialogs come before the main window
    const QStringList arguments = QApplication::arguments();
    const Exit result = arguments.contains(QStringLiteral("--check")) ? Check() : Run();
    if (result != Restart)
        return result;
    return QProcess::startDetached(QApplication::applicationFilePath(), arguments.mid(1)) ? Left : Failed;
}
