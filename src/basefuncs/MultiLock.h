#pragma once

#include <QMutex>
#include <QWaitCondition>

// Re-entrant for the thread that holds it. The main thread keeps its windows alive while it waits.
class TMultiLock {
public:
    void Lock();
    void Unlock();

private:
    QMutex m_guard;
    QWaitCondition m_free;
    Qt::HANDLE m_owner = nullptr;
    int m_count = 0;
};
