#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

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
