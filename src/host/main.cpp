#include "platform/Application.h"
#include "platform/Box.h"
#include "platform/Host.h"
#include "platform/system/Machine.h"
#include "platform/system/Paths.h"
#include "platform/system/Sharing.h"

#include <QSaveFile>
#include <QSysInfo>
#include <QTimer>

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
    const QStringList failures = host.LoadModules();
    if (!failures.isEmpty())
        ShowBox(QStringLiteral("以下模块未能启动，相关功能暂不可用：\n") + failures.join(QLatin1Char('\n')));
    for (QString refusal = host.Start(); !refusal.isEmpty(); refusal = host.Start()) {
        if (!host.Refuse(refusal))
            return host.WantsRestart() ? Restart : Failed;
    }
    if (!host.Enter())
        return host.WantsRestart() ? Restart : Left;
    QApplication::setQuitOnLastWindowClosed(true);
    host.Window().show();
    QApplication::exec();
    return host.WantsRestart() ? Restart : Left;
}

// The data may lie on a drive of several computers, where no call reaches the program of another one. Whoever holds the
// data writes down where he is.
QString Holder()
{
    return Paths::User() + QStringLiteral("/run/computer");
}

void SignHolder()
{
    QSaveFile file(Holder());
    if (file.open(QIODevice::WriteOnly)) {
        file.write(QSysInfo::bootUniqueId() + '\n' + QSysInfo::machineHostName().toUtf8());
        file.commit();
    }
}

// The name of the other computer whose program has the data open; empty when it is this one.
QString OtherComputer()
{
    QFile file(Holder());
    const QList<QByteArray> lines = file.open(QIODevice::ReadOnly) ? file.readAll().split('\n') : QList<QByteArray>();
    return lines.size() < 2 || lines.front() == QSysInfo::bootUniqueId() ? QString() : QString::fromUtf8(lines[1]);
}

// Calls the program that runs. One that shows no window any more, since it is still backing up, doesn't take the call:
// then this one goes on in its place.
bool Succeeds(NamedMutex &running, NamedEvent &called)
{
    for (int second = 0; second < 60; ++second) {
        called.Set();
        const bool isOver = running.Lock(1000);
        const bool isTaken = !called.Wait(0);
        if (isOver || isTaken)
            return isOver;
    }
    return false;
}

// Two programs would change one database and clear each other's temporary files: a second start brings the
// window of the first to the front.
Exit RunOnce()
{
    NamedMutex running(QStringLiteral("TelquinRunning"));
    NamedEvent called(QStringLiteral("TelquinCalled"), NamedEvent::Automatic);
    // A program that was killed gives it back a moment later. Without shared memory nobody can be called.
    while (called.IsValid() && !running.Lock(500)) {
        const QString other = OtherComputer(); // anew each time: by now a program of this one may have them
        if (other.isEmpty() && Succeeds(running, called))
            break;
        if (other.isEmpty()
            || !AskBox(QStringLiteral("数据正在电脑【%1】上使用，请先在那里退出系统。\n数据目录：%2")
                           .arg(other, Paths::User()),
                       QStringLiteral("重试"), QStringLiteral("退出")))
            return Left;
    }
    SignHolder();
    QTimer listener;
    QObject::connect(&listener, &QTimer::timeout, [&called] {
        QWidget *const dialog = QApplication::activeModalWidget();
        QWidgetList windows = dialog ? QWidgetList{dialog} : QApplication::topLevelWidgets();
        windows.removeIf([](const QWidget *window) { return !window->isVisible(); });
        if (windows.isEmpty() || !called.Wait(0))
            return;
        for (QWidget *window : std::as_const(windows)) {
            window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
            window->raise();
            window->activateWindow();
        }
    });
    listener.start(300);
    const Exit result = Run();
    running.Unlock();
    return result;
}

} // namespace

int main(int argc, char *argv[])
{
    Exit result = Left;
    QStringList arguments;
    Machine::KeepFilesPrivate();
    {
        Application application(argc, argv);
        QApplication::setApplicationName(QStringLiteral("telquin"));
        QApplication::setApplicationVersion(QStringLiteral(TELQUIN_VERSION));
        QApplication::setQuitOnLastWindowClosed(false); // dialogs come before the main window
        QFile::setPermissions(Paths::User(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        arguments = QApplication::arguments();
        result = arguments.contains(QStringLiteral("--check")) ? Check() : RunOnce();
        arguments.front() = QApplication::applicationFilePath();
    }
    if (result != Restart)
        return result;
    // Whoever started the program and waits for its end waits for the successor's.
    Machine::Become(arguments);
    return Failed;
}
