#include "platform/Host.h"

#include <QApplication>
#include <QMessageBox>

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("telquin"));
    QApplication::setApplicationVersion(QStringLiteral(TELQUIN_VERSION));
    // Loads everything, shows the main window and leaves; fails when something did not start.
    const bool check = QApplication::arguments().contains(QStringLiteral("--check"));

    Host host;
    const QStringList failures = host.LoadModules();
    const QString refusal = host.Start();
    host.Window().show();
    if (check) {
        qInfo("%s", qUtf8Printable((failures + QStringList(refusal)).join(QLatin1Char('\n'))));
        QApplication::processEvents();
        return failures.isEmpty() && refusal.isEmpty() ? 0 : 1;
    }
    const auto warn = [&](const QString &text) { QMessageBox::warning(&host.Window(), QStringLiteral("提示"), text); };
    if (!failures.isEmpty())
        warn(QStringLiteral("以下模块未能启动，相关功能暂不可用：\n") + failures.join(QLatin1Char('\n')));
    if (!refusal.isEmpty()) {
        warn(refusal);
        return 1;
    }
    return QApplication::exec();
}
