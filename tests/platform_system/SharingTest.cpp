#include "platform/system/Sharing.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <csignal>
#include <functional>

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Another process of the same program, which ends without any cleaning up.
class Process {
public:
    explicit Process(const std::function<void()> &work) : m_id(fork())
    {
        if (m_id == 0) {
            work();
            _exit(0);
        }
    }
    ~Process() { End(); }
    void End()
    {
        if (m_id > 0) {
            kill(m_id, SIGKILL);
            waitpid(m_id, nullptr, 0);
        }
        m_id = 0;
    }

private:
    pid_t m_id;
};

const QTemporaryDir home;
const bool isApart = qputenv("TELQUIN_HOME", QFile::encodeName(home.path()));
const QString Name = QStringLiteral("telquin test/区 %1").arg(getpid());

} // namespace

TEST(SharingTest, MemoryGoesWithItsLastHolder)
{
    EXPECT_FALSE(SharedMemory::Exists(Name));
    {
        const SharedMemory first(Name, 100'000);
        ASSERT_NE(first.Data(), nullptr);
        EXPECT_EQ(first.Data()[99'999], 0);
        struct stat status;
        const QFileInfo file = QDir(home.filePath("run")).entryInfoList(QDir::Files).value(0);
        ASSERT_EQ(stat(QFile::encodeName(file.filePath()).constData(), &status), 0);
        EXPECT_GE(status.st_blocks * 512, 100'000) << "on a full disk the first write would end the program";
        first.Data()[99'999] = 7;
        {
            const SharedMemory second(Name, 100'000);
            EXPECT_EQ(second.Data()[99'999], 7);
        }
        EXPECT_TRUE(SharedMemory::Exists(Name));
    }
    EXPECT_FALSE(SharedMemory::Exists(Name));

    NamedEvent ready(Name + "ready", NamedEvent::Manual);
    Process process([&] {
        const SharedMemory memory(Name, 8);
        memory.Data()[0] = 9;
        ready.Set();
        pause();
    });
    ASSERT_TRUE(ready.Wait(10'000));
    {
        const SharedMemory memory(Name, 8);
        EXPECT_EQ(memory.Data()[0], 9);
    }
    process.End();
    EXPECT_FALSE(SharedMemory::Exists(Name));
    EXPECT_EQ(SharedMemory(Name, 8).Data()[0], 0) << "what a killed process left is not found again";
}

TEST(SharingTest, ProgramsWithAnotherFolderStayApart)
{
    const SharedMemory memory(Name, 8);
    qputenv("TELQUIN_HOME", QFile::encodeName(home.filePath("another")));
    EXPECT_FALSE(SharedMemory::Exists(Name));
    qputenv("TELQUIN_HOME", QFile::encodeName(home.path()));
    EXPECT_TRUE(SharedMemory::Exists(Name));
}

TEST(SharingTest, EventsWakeOtherProcesses)
{
    NamedEvent manual(Name + "manual", NamedEvent::Manual);
    NamedEvent automatic(Name + "automatic", NamedEvent::Automatic);
    EXPECT_FALSE(manual.Wait(0));
    const Process process([] {
        NamedEvent manual(Name + "manual", NamedEvent::Manual);
        NamedEvent automatic(Name + "automatic", NamedEvent::Automatic);
        automatic.Wait(-1);
        manual.Set();
    });
    automatic.Set();
    EXPECT_TRUE(manual.Wait(10'000));
    EXPECT_TRUE(manual.Wait(0)) << "stays set";
    EXPECT_FALSE(automatic.Wait(0)) << "the other process has taken it";
    manual.Clear();
    EXPECT_FALSE(manual.Wait(20));
}

TEST(SharingTest, MutexHasOneHolder)
{
    NamedEvent taken(Name + "taken", NamedEvent::Manual);
    Process process([&] {
        NamedMutex mutex(Name);
        mutex.Lock(-1);
        taken.Set();
        pause();
    });
    ASSERT_TRUE(taken.Wait(10'000));
    NamedMutex mutex(Name);
    EXPECT_FALSE(mutex.Lock(0));
    EXPECT_FALSE(mutex.Lock(20));
    process.End();
    EXPECT_TRUE(mutex.Lock(10'000));
    EXPECT_FALSE(NamedMutex(Name).Lock(0)) << "nor can another one of the same process";
    mutex.Unlock();
    EXPECT_TRUE(NamedMutex(Name).Lock(0));
}
