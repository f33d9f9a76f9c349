#include "basefuncs/core/Files.h"
#include "basefuncs/core/FileIO.h"
#include "basefuncs/core/IniFile.h"

#include "frame/Error.h"
#include "frame/Gbk.h"
#include "platform/system/Machine.h"

#include <QDir>
#include <QProcess>
#include <QTemporaryDir>

#include <QThread>

#include <gtest/gtest.h>

using namespace Base;

namespace {

class FilesTest : public testing::Test {
protected:
    QString Path(const QString &name) const { return folder.filePath(name); }
    QString Put(const QString &name, const QByteArray &bytes = "x") const
    {
        EXPECT_TRUE(WriteFile(Path(name), bytes));
        return Path(name);
    }

    QTemporaryDir folder;
};

} // namespace

TEST_F(FilesTest, FindsFreeNames)
{
    const QString first = NewTempFileName(".xml");
    EXPECT_TRUE(first.endsWith("}.xml"));
    EXPECT_TRUE(QFileInfo(first).dir().exists());
    EXPECT_NE(NewTempFileName(".xml"), first);

    const struct {
        const char *name, *free;
    } cases[] = {{"report.xls", "report(2).xls"},
                 {"new.xls", "new.xls"},
                 {"a.b/plain", "a.b/plain(1)"},
                 {"3%1.xls", "3%1(1).xls"}};
    for (const char *file : {"report.xls", "report(1).xls", "a.b/plain", "3%1.xls"})
        Put(file);
    for (const auto &c : cases) {
        QString name = Path(c.name);
        EXPECT_TRUE(MakeUniqueFileName(name));
        EXPECT_EQ(name, Path(c.free));
    }
    EXPECT_FALSE(IsValidFileName("a|b"));
    EXPECT_TRUE(IsValidFileName("申报表.xls"));
    EXPECT_EQ(NormalizeDir(folder.path()), folder.path());
    EXPECT_EQ(NormalizeDir(Path("none")), "");
    EXPECT_EQ(NormalizeDir(""), "");
}

TEST_F(FilesTest, CopiesListsAndDeletesFolders)
{
    Put("from/b.XLS");
    Put("from/a");
    Put("from/sub/c.xls");
    Put("from/.hidden");
    QFile::setPermissions(Put("from/readonly"), QFile::ReadOwner);
    Put("from/copy/a", "old");
    EXPECT_TRUE(CopyDir(Path("from"), Path("from/copy"))); // into itself
    QStringList files;
    GetDirFiles(Path("from/copy"), files, "*.*");
    EXPECT_EQ(files, QStringList({Path("from/copy/a"), Path("from/copy/b.XLS"), Path("from/copy/sub/c.xls")}));
    EXPECT_EQ(ReadFile(Path("from/copy/a")), "x");
    EXPECT_TRUE(CopyDir(Path("from"), Path("from/sub/deep"))); // two levels below itself
    EXPECT_TRUE(QFile::exists(Path("from/sub/deep/sub/c.xls")));
    EXPECT_FALSE(QFile::exists(Path("from/sub/deep/sub/deep")));
    QDir(Path("from/sub/deep")).removeRecursively();
    GetDirFiles(Path("from/copy"), files = {"first"}, "*.xls");
    EXPECT_EQ(files, QStringList({"first", Path("from/copy/b.XLS"), Path("from/copy/sub/c.xls")}));
    // No name is not the working folder.
    EXPECT_FALSE(CopyDir("", Path("from/copy")) || CopyDir(Path("from/copy"), " "));
    GetDirFiles("", files = {}, "*");
    EXPECT_TRUE(files.isEmpty());

    DeleteDirTree(Path("from"), false);
    EXPECT_EQ(QDir(Path("from")).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
              QStringList({"copy", "sub"}));
    DeleteDirTree(Path("from"), true);
    EXPECT_TRUE(QDir(Path("from")).isEmpty());
    QString reason;
    EXPECT_EQ(DeleteDir(Path("from"), reason), 0);
    EXPECT_FALSE(QFileInfo::exists(Path("from")));
    EXPECT_NE(DeleteDir("/proc/self", reason), 0);
    EXPECT_FALSE(reason.isEmpty());
}

TEST_F(FilesTest, KeepsIniFiles)
{
    const QString file = Path("settings.ini");
    EXPECT_EQ(IniReadString(file, "a", "k", "none"), "none");
    EXPECT_FALSE(QFile::exists(file));
    IniWriteString(file, "公司", "名称", "张三");
    EXPECT_EQ(ReadFile(file), ToGbk("[公司]\r\n名称=张三\r\n"));

    Put("settings.ini", "; note\n[A]\nKey = 1 \nother=\"2 \"\n\n[b]\nx=\n");
    EXPECT_EQ(IniReadString(file, "a", "KEY", ""), "1");
    EXPECT_EQ(IniReadString(file, "A", "other", ""), "2 ");
    EXPECT_EQ(IniReadString(file, "B", "x", "none"), "");
    EXPECT_EQ(IniReadString(file, "B", "key", "none"), "none");
    IniWriteString(file, "a", "key", "=;3");
    IniWriteString(file, "A", "new", " \"4\"\n[b]");
    IniDeleteKey(file, "A", "other");
    EXPECT_EQ(ReadFile(file), "; note\n[A]\nkey==;3\nnew=\" \"4\" [b]\"\n\n[b]\nx=\n");
    EXPECT_EQ(IniReadString(file, "A", "new", ""), " \"4\" [b]");
    IniEraseSection(file, "a");
    EXPECT_FALSE(IniSectionExists(file, "A"));
    EXPECT_TRUE(IniSectionExists(file, "B"));
    EXPECT_THROW(IniWriteString("/proc/none/a.ini", "a", "b", "c"), Error);
}

TEST_F(FilesTest, ChangesOneLineOfAnIniFile)
{
    const QByteArray foreign = "x=\xff\x81 \xb9\xab\r\n\r\n; \x80\r\n[other]\r\nlast=\xe5\xbc\xa0";
    const QString file = Put("settings.ini", "[a]\r\nkey=1\r\n" + foreign);
    IniWriteString(file, "a", "key", "2");
    EXPECT_EQ(ReadFile(file), "[a]\r\nkey=2\r\n" + foreign);

    const auto write = [&](const QString &writer) {
        return QThread::create([=] {
            for (int key = 0; key < 20; ++key)
                IniWriteString(file, writer, QString::number(key), "set");
        });
    };
    const std::unique_ptr<QThread> writers[] = {std::unique_ptr<QThread>(write("one")),
                                                std::unique_ptr<QThread>(write("two"))};
    for (const auto &writer : writers)
        writer->start();
    for (const auto &writer : writers)
        writer->wait();
    for (int key = 0; key < 20; ++key) {
        EXPECT_EQ(IniReadString(file, "one", QString::number(key), ""), "set") << key;
        EXPECT_EQ(IniReadString(file, "two", QString::number(key), ""), "set") << key;
    }
}

TEST_F(FilesTest, SeesWhoUsesAFile)
{
    const QString file = Put("report.xls");
    EXPECT_FALSE(Machine::IsFileInUse(file));
    const QString note = Put(".~lock.report.xls#");
    EXPECT_TRUE(Machine::IsFileInUse(file));
    QFile::remove(note);
    QProcess holder;
    holder.start("flock", {file, "sh", "-c", "echo held; read line"});
    ASSERT_TRUE(holder.waitForReadyRead());
    EXPECT_TRUE(Machine::IsFileInUse(file));
    holder.write("\n");
    holder.waitForFinished();
    EXPECT_FALSE(Machine::IsFileInUse(file));
}

TEST_F(FilesTest, RunsAndEndsPrograms)
{
    EXPECT_EQ(RunAndWait("sh -c \"exit 7\""), 7);
    EXPECT_EQ(RunAndWait("no-such-program"), -1);
    EXPECT_EQ(RunAndWait(""), -1);

    const QString program = Path("TelquinSleeper");
    ASSERT_TRUE(QFile::copy("/bin/sleep", program));
    EXPECT_EQ(Machine::FindProcess("telquinsleeper.EXE"), 0);
    QProcess process;
    process.start(program, {"60"});
    ASSERT_TRUE(process.waitForStarted());
    EXPECT_EQ(Machine::FindProcess("C:\\x\\telquinsleeper.EXE"), process.processId());
    EXPECT_EQ(Machine::EndProcess(static_cast<int>(process.processId()), 5000), 0);
    EXPECT_EQ(Machine::FindProcess("telquinsleeper"), 0);
    process.waitForFinished();
}
