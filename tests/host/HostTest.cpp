#include "fixtures/Walk.h"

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
    const QString home = user.filePath("telquin");
    qputenv("TELQUIN_HOME", QFile::encodeName(home));
    QProcess first;
    QProcess second;
    first.start(QCoreApplication::applicationDirPath() + "/../telquin", QStringList());
    ASSERT_TRUE(first.waitForStarted());
    const QDeadlineTimer patience(20000);
    while (!QFile::exists(home + "/logs") && !patience.hasExpired())
        QThread::msleep(20);
    second.start(first.program(), QStringList());
    EXPECT_TRUE(second.waitForFinished(20000));
    EXPECT_EQ(second.exitCode(), 0);
    EXPECT_EQ(first.state(), QProcess::Running);

    // On a drive of several computers the other one has left, and somebody here was quicker.
    QFile holder(home + "/run/computer");
    ASSERT_TRUE(holder.open(QIODevice::ReadWrite));
    const QByteArray here = holder.readAll();
    const auto sign = [&](const QByteArray &computer) {
        return holder.resize(0) && holder.seek(0) && holder.write(computer) > 0 && holder.flush();
    };
    ASSERT_TRUE(sign("another\nPC-2"));
    StartWalk(second, user.path(), QStringList{"?电脑【PC-2】"} + QStringList(20, "重试"));
    QThread::msleep(3000);
    ASSERT_TRUE(sign(here));
    EXPECT_TRUE(second.waitForFinished(30000));
    EXPECT_EQ(second.exitCode(), 0);
    EXPECT_EQ(first.state(), QProcess::Running);
    first.kill();
    second.kill();
    first.waitForFinished();
    second.waitForFinished();
}
