#include "Paths.h"
#include "Sharing.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QThread>

#include <atomic>
#include <cerrno>
#include <climits>

#include <fcntl.h>
#include <linux/futex.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

// The user's own folder keeps others out: a name that all users share could be taken by any of them. Programs with
// a folder of their own, such as tests, have nothing to do with the user's others.
std::string SystemName(const QString &name)
{
    const QString folder = Paths::User() + QStringLiteral("/run");
    QDir().mkpath(folder);
    return QFile::encodeName(folder).toStdString() + '/' + name.toUtf8().toPercentEncoding().toStdString();
}

// Opens the block and holds it with a shared lock. Who finds it without a holder starts it afresh; and
// as the last holder removes the name, a block that has none any more is not the one that others see.
int Hold(const std::string &name)
{
    for (;;) {
        const int file = open(name.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (file < 0)
            return -1;
        struct stat status;
        if (flock(file, LOCK_EX | LOCK_NB) == 0 && ftruncate(file, 0) != 0)
            break;
        if (flock(file, LOCK_SH) != 0 && errno != EINTR)
            break;
        if (fstat(file, &status) == 0 && status.st_nlink > 0)
            return file;
        close(file);
    }
    return -1;
}

std::atomic<int> &Flag(const SharedMemory &memory)
{
    return *reinterpret_cast<std::atomic<int> *>(memory.Data());
}

} // namespace

SharedMemory::SharedMemory(const QString &name, qsizetype size) : m_name(SystemName(name)), m_size(size)
{
    m_file = Hold(m_name);
    struct stat status;
    // Memory without room on the disk would end the program when it is first written to.
    if (m_file < 0 || fstat(m_file, &status) != 0
        || (status.st_size < size && posix_fallocate(m_file, 0, static_cast<off_t>(size)) != 0))
        return;
    void *address = mmap(nullptr, static_cast<size_t>(size), PROT_READ | PROT_WRITE, MAP_SHARED, m_file, 0);
    if (address != MAP_FAILED)
        m_data = static_cast<uchar *>(address);
}

SharedMemory::~SharedMemory()
{
    if (m_data)
        munmap(m_data, static_cast<size_t>(m_size));
    if (m_file < 0)
        return;
    if (flock(m_file, LOCK_EX | LOCK_NB) == 0)
        unlink(m_name.c_str());
    close(m_file);
}

bool SharedMemory::Exists(const QString &name)
{
    const int file = open(SystemName(name).c_str(), O_RDWR | O_CLOEXEC);
    if (file < 0)
        return false;
    // A block that nobody holds was left by a process that ended badly.
    const bool held = flock(file, LOCK_EX | LOCK_NB) != 0;
    close(file);
    return held;
}

NamedEvent::NamedEvent(const QString &name, Reset reset) : m_memory(name, sizeof(int)), m_reset(reset) { }

void NamedEvent::Set()
{
    if (!IsValid())
        return;
    Flag(m_memory) = 1;
    syscall(SYS_futex, m_memory.Data(), FUTEX_WAKE, INT_MAX, nullptr, nullptr, 0);
}

void NamedEvent::Clear()
{
    if (IsValid())
        Flag(m_memory) = 0;
}

bool NamedEvent::Wait(int milliseconds)
{
    if (!IsValid())
        return false;
    const QDeadlineTimer deadline(milliseconds);
    for (;;) {
        int set = 1;
        if (m_reset == Automatic ? Flag(m_memory).compare_exchange_strong(set, 0) : Flag(m_memory) == 1)
            return true;
        const qint64 left = deadline.remainingTimeNSecs();
        if (left == 0)
            return false;
        const timespec time{left / 1'000'000'000, left % 1'000'000'000};
        syscall(SYS_futex, m_memory.Data(), FUTEX_WAIT, 0, left < 0 ? nullptr : &time, nullptr, 0);
    }
}

NamedMutex::NamedMutex(const QString &name) : m_memory(name + QStringLiteral(".lock"), 1) { }

// The lock lies beside the one that keeps the block alive, and belongs to this object, not to the process.
static bool Change(int file, short kind)
{
    struct flock lock = {};
    lock.l_type = kind;
    lock.l_whence = SEEK_SET;
    lock.l_len = 1;
    return fcntl(file, F_OFD_SETLK, &lock) == 0;
}

bool NamedMutex::Lock(int milliseconds)
{
    const QDeadlineTimer deadline(milliseconds);
    while (!Change(m_memory.m_file, F_WRLCK)) {
        if (deadline.hasExpired() || !m_memory.Data())
            return false;
        QThread::msleep(5);
    }
    return true;
}

void NamedMutex::Unlock()
{
    Change(m_memory.m_file, F_UNLCK);
}
