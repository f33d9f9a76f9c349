#pragma once

#include "interfaces/frame/Export.h"

#include <QString>

#include <string>

// What processes of one user share by name. Each thing goes with the last process that holds it,
// also when that process ends badly.

// A block of memory, zero at first; every process that names it sees the same bytes.
class TELQUIN_API SharedMemory {
public:
    SharedMemory(const QString &name, qsizetype size);
    ~SharedMemory();
    Q_DISABLE_COPY_MOVE(SharedMemory)

    static bool Exists(const QString &name);

    uchar *Data() const { return m_data; } // null when the system refuses
    qsizetype Size() const { return m_size; }

private:
    friend class NamedMutex;

    std::string m_name;
    int m_file = -1;
    uchar *m_data = nullptr;
    qsizetype m_size;
};

// A flag that processes set and wait for.
class TELQUIN_API NamedEvent {
public:
    enum Reset { Manual, Automatic }; // an automatic one lets a single waiter pass

    NamedEvent(const QString &name, Reset reset);

    bool IsValid() const { return m_memory.Data() != nullptr; }
    void Set();
    void Clear();
    bool Wait(int milliseconds); // false when the time is over; 0 only asks

private:
    SharedMemory m_memory;
    Reset m_reset;
};

// One holder at a time; a process that ends gives it back.
class TELQUIN_API NamedMutex {
public:
    explicit NamedMutex(const QString &name);

    bool Lock(int milliseconds); // 0 only tries, -1 waits for ever
    void Unlock();

private:
    SharedMemory m_memory;
};
