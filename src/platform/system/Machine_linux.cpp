#include "Machine.h"

#include <QDir>
#include <QFileInfo>

#include <cerrno>
#include <csignal>
#include <ctime>
#include <vector>

#include <fcntl.h>
#include <linux/close_range.h>
#include <malloc.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

extern "C" { // the header itself doesn't say so in some releases
#include <sys/pidfd.h>
}

namespace Machine {

namespace {

QString WithoutExtension(const QString &program)
{
    const QString name = program.section(QLatin1Char('/'), -1).section(QLatin1Char('\\'), -1).toLower();
    return name.endsWith(QLatin1String(".exe")) ? name.chopped(4) : name;
}

QByteArray FirstLine(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

} // namespace

bool IsLockOn(Lock lock)
{
    static const char *const names[] = {"*::capslock", "*::numlock", "*::scrolllock"};
    const QDir lights(QStringLiteral("/sys/class/leds"));
    for (const QString &light : lights.entryList({QLatin1String(names[static_cast<int>(lock)])})) {
        if (FirstLine(lights.filePath(light + QStringLiteral("/brightness"))).trimmed().toInt() > 0)
            return true;
    }
    return false;
}

bool IsFileInUse(const QString &file)
{
    // Office programs leave a note beside the document instead of locking it.
    const QFileInfo info(file);
    if (QFileInfo::exists(info.path() + QStringLiteral("/.~lock.%1#").arg(info.fileName())))
        return true;
    const int handle = open(QFile::encodeName(file).constData(), O_RDWR | O_CLOEXEC);
    if (handle < 0)
        return true;
    struct flock lock { };
    lock.l_type = F_WRLCK;
    const bool locked = fcntl(handle, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
    const bool held = flock(handle, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    close(handle);
    return locked || held;
}

qint64 SecondsSinceStart()
{
    timespec time = {};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return time.tv_sec;
}

QString StartName()
{
    return QString::fromLatin1(FirstLine(QStringLiteral("/proc/sys/kernel/random/boot_id")).trimmed());
}

int FindProcess(const QString &program)
{
    const QString wanted = WithoutExtension(program);
    const QDir processes(QStringLiteral("/proc"));
    for (const QString &name : processes.entryList({QStringLiteral("[0-9]*")}, QDir::Dirs)) {
        const QString process = processes.filePath(name);
        // A script runs under its interpreter's name, and other users' programs show only the command.
        const QString image = QFile::symLinkTarget(process + QStringLiteral("/exe"));
        const QString command = QString::fromLocal8Bit(FirstLine(process + QStringLiteral("/cmdline")).constData());
        if (!wanted.isEmpty() && (WithoutExtension(image) == wanted || WithoutExtension(command) == wanted))
            return name.toInt();
    }
    return 0;
}

int EndProcess(int id, int milliseconds)
{
    const int process = pidfd_open(id, 0);
    if (process < 0)
        return errno == ESRCH ? 0 : errno; // it may have gone by itself
    pollfd wait{process, POLLIN, 0};
    int code = 0;
    if (pidfd_send_signal(process, SIGKILL, nullptr, 0) != 0 && errno != ESRCH)
        code = errno;
    else if (const int ended = poll(&wait, 1, milliseconds); ended <= 0)
        code = ended == 0 ? ETIMEDOUT : errno;
    close(process);
    return code;
}

void Become(const QStringList &command)
{
    std::vector<QByteArray> texts;
    for (const QString &text : command)
        texts.push_back(QFile::encodeName(text));
    std::vector<char *> arguments;
    for (QByteArray &text : texts)
        arguments.push_back(text.data());
    arguments.push_back(nullptr);
    // What is still open here would hold its locks there.
    close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
    execv(arguments.front(), arguments.data());
}

void GiveBackMemory()
{
    malloc_trim(0);
}

void KeepFilesPrivate()
{
    umask(077);
}

} // namespace Machine
