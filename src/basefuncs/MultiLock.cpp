/*
 * Builds a lock from a count and an owner, both guarded by m_guard, with m_free to wake waiters;
 * each Lock needs its own Unlock, and the last one lets others in.
 */
#include "MultiLock.h"

#include <QCoreApplication>
#include <QThread>

void TMultiLock::Lock()
{
    const Qt::HANDLE caller = QThread::currentThreadId();
    const QCoreApplication *application = QCoreApplication::instance();
    const bool main = application && application->thread() == QThread::currentThread();
    QMutexLocker guard(&m_guard);
    while (m_count > 0 && m_owner != caller) {
        if (!main) {
            m_free.wait(&m_guard);
        } else if (!m_free.wait(&m_guard, 5)) {
            // Event handlers may call Lock or Unlock themselves, which would hang on m_guard if it
            // were still held.
            guard.unlock();
            QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
            guard.relock();
        }
    }
    ++m_count;
    m_owner = caller;
}

void TMultiLock::Unlock()
{
    const QMutexLocker guard(&m_guard);
    if (--m_count > 0)
        return;
    m_count = 0;
    m_owner = nullptr;
    m_free.wakeOne();
}
