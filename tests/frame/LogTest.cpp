#include "frame/Log.h"
#include "interfaces/frame/Root.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// The lines that the calls leave in the log, without their times.
QStringList Logged(bool tracing)
{
    const QTemporaryDir folder;
    qputenv("TELQUIN_HOME", QFile::encodeName(folder.path()));
    if (tracing)
        qputenv("TELQUIN_TRACE", "1");
    InitServiceFactory(QStringLiteral("TEST"));
    {
        const LogScope scope(QStringLiteral("TRow.Save"));
        DebugLog(QStringLiteral("%1 rows"));
        LogMessage(QStringLiteral("保存完成"));
        LogMessage(QStringLiteral("[TRow.Save]disk full"));
        LogMessage({});
        LogSQLError(QStringLiteral("SELECT *\r\nFROM NSR"), QStringLiteral("no such table"));
    }
    CloseServiceFactory();
    qunsetenv("TELQUIN_TRACE");

    QStringList lines;
    const QDir logs(folder.filePath(QStringLiteral("logs")));
    for (const QString &name : logs.entryList(QDir::Files, QDir::Name)) {
        QFile file(logs.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        for (const QString &line : QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts))
            lines += line.mid(line.indexOf('['));
    }
    return lines;
}

} // namespace

TEST(LogTest, TracesOnlyWhenAsked)
{
    QStringList lines{"[信息] 保存完成", "[错误] [TRow.Save]disk full", "[信息] ",
                      "[SQL错误] 【SELECT * FROM NSR】:no such table"};
    EXPECT_EQ(Logged(false), lines);
    lines.prepend("[跟踪] %1 rows");
    lines.prepend("[进入] TRow.Save");
    lines.append("[离开] TRow.Save");
    EXPECT_EQ(Logged(true), lines);
    LogMessage(QStringLiteral("without a root service nothing is written"));
}
