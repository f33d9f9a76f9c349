/*
 * Keeps windows painted during long work in two ways. A loop on the windows' own thread calls
 * PaintNowAndThen between its steps; other work goes to the thread of a WorkBeside, while Finish
 * handles events on the caller's thread and at last raises there what the work threw.
 */
#include "Painting.h"

#include <QCoreApplication>
#include <QElapsedTimer>

#include <utility>

void PaintWindows()
{
    const QCoreApplication *const application = QCoreApplication::instance();
    if (application && QThread::currentThread() == application->thread())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

void PaintNowAndThen()
{
    constexpr qint64 interval = 50; // milliseconds
    constexpr qint64 pause = 1000; // after which another loop has begun
    thread_local QElapsedTimer timer;
    // Under 50 ms nothing happens, from 50 to 999 it paints, and from 1000 on, as at the very
    // first call, it just starts the timer for a new loop.
    const qint64 passed = timer.isValid() ? timer.elapsed() : pause;
    if (passed < interval)
        return;
    if (passed < pause)
        PaintWindows();
    timer.start();
}

WorkBeside::WorkBeside(std::function<void()> work)
    : m_thread(QThread::create([this, work = std::move(work)] {
          try {
              work();
          } catch (...) {
              // An exception that left the thread's function would end the program.
              m_failure = std::current_exception();
          }
      }))
{
    m_thread->start();
}

// Nobody wants its answers any more.
WorkBeside::~WorkBeside()
{
    // Merely a request: the work has to look for it, and the wait lasts until it returns.
    m_thread->requestInterruption();
    m_thread->wait();
}

void WorkBeside::Finish(bool (*mayWait)())
{
    constexpr unsigned long paintInterval = 10; // milliseconds
    while (!m_thread->wait(paintInterval)) {
        PaintWindows();
        if (mayWait && !mayWait())
            m_thread->requestInterruption();
    }
    // The thread has ended by now, so m_failure can be read without a lock.
    if (m_failure)
        std::rethrow_exception(std::exchange(m_failure, nullptr));
}

void PaintDuring(const std::function<void()> &work)
{
    WorkBeside(work).Finish();
}
