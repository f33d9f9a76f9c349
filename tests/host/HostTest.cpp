#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

// The program itself, as CI runs it.
TEST(HostTest, LoadsEveryModuleAndShowsItsWindow)
{
    const QTemporaryDir user;
    qputenv("TELQUIN_HOME", QFile::encodeName(user.path()));
    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    program.start(QCoreApplication::applicationDirPath() + "/../telquin", {"--check"});
    ASSERT_TRUE(program.waitForFinished(60000));
    EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(program.exitCode(), 0);
}

TEST(HostTest, RunsOnceForAUser)
{
    const QTemporaryDir user;
    qputenv("TELQUIN_HOME", QFile::encodeName(user.path()));
    QProcess first;
    QProcess second;
    first.start(QCoreApplication::applicationDirPath() + "/../telquin", QStringList());
    ASSERT_TRUE(first.waitForStarted());
    const QDeadlineTimer patience(20000);
    while (!QFile::exists(user.filePath("logs")) && !patience.hasExpired())
        QThread::msleep(20);
    second.start(first.program(), QStringList());
    EXPECT_TRUE(second.waitForFinished(20000));
    EXPECT_EQ(second.exitCode(), 0);
    EXPECT_EQ(first.state(), QProcess::Running);
    first.kill();
    second.kill();
    first.waitForFinished();
    second.waitForFinished();
}
