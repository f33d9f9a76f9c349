#include "StandardInput.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <unistd.h>

void FollowStandardInput(std::function<void(const QByteArray &line)> reader)
{
    auto *const input = new QSocketNotifier(STDIN_FILENO, QSocketNotifier::Read, qApp);
    QObject::connect(input, &QSocketNotifier::activated, qApp,
                     [reader = std::move(reader), received = QByteArray()]() mutable {
                         char buffer[65536];
                         const ssize_t size = read(STDIN_FILENO, buffer, sizeof buffer);
                         if (size <= 0)
                             return QCoreApplication::quit();
                         received.append(buffer, size);
                         for (qsizetype end = received.indexOf('\n'); end >= 0; end = received.indexOf('\n')) {
                             reader(received.first(end));
                             received.remove(0, end + 1);
                         }
                     });
}
