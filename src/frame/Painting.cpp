#include "Painting.h"

#include <QCoreApplication>
#include <QThread>

#include <exception>
#include <memory>

void PaintWindows()
{
    const QCoreApplication *const application = QCoreApplication::instance();
    if (application && QThread::currentThread() == application->thread())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

void PaintDuring(const std::function<void()> &work)
{
    constexpr unsigned long paintInterval = 10; // milliseconds
    std::exception_ptr failure;
    const std::unique_ptr<QThread> thread(QThread::create([&] {
        try {
            work();
        } catch (...) {
            failure = std::current_exception();
        }
    }));
    thread->start();
    while (!thread->wait(paintInterval))
        PaintWindows();
    if (failure)
        std::rethrow_exception(failure);
}
