#include "basefuncs/core/CipherFiles.h"
#include "basefuncs/core/FileIO.h"

#include "fixtures/ModalDriver.h"
#include "fixtures/TestSystem.h"
#include "frame/Error.h"
#include "frame/services/BaseFuncs.h"

#include <QBuffer>
#include <QDir>
#include <QTest>
#include <QTextEdit>
#include <QThread>
#include <QTimer>

#include <gtest/gtest.h>
#include <sqlite3.h>

using Base::ReadFile;
using Base::WriteFile;

namespace {

class BaseFuncsTest : public testing::Test {
protected:
    QString Path(const QString &name) const { return folder.filePath(name); }

    TestSystem system;
    QTemporaryDir folder;
};

} // namespace

TEST_F(BaseFuncsTest, LockIsReentrantAndKeepsTheWindowsAlive)
{
    IBaseFuncs *functions = GetBaseFuncs();
    std::atomic<int> step = 0;
    functions->Lock();
    functions->Lock();
    functions->Unlock();
    const std::unique_ptr<QThread> worker(QThread::create([&] {
        functions->Lock();
        step = 1;
        while (step < 2) // the main thread answers although it waits for the lock
            QThread::msleep(1);
        functions->Unlock();
    }));
    worker->start();
    QThread::msleep(20);
    EXPECT_EQ(step, 0);
    functions->Unlock();
    while (step < 1)
        QThread::msleep(1);
    QTimer::singleShot(0, [&] { step = 2; });
    functions->Lock();
    EXPECT_EQ(step, 2);
    functions->Unlock();
    worker->wait();
}

TEST_F(BaseFuncsTest, SearchesFindExactlyWhatWasTyped)
{
    sqlite3 *database = nullptr;
    sqlite3_open(":memory:", &database);
    const auto finds = [&](const QString &typed, const char *stored) {
        const QString sql =
            QStringLiteral("SELECT %1 LIKE '%%2%' ESCAPE '\\'")
                .arg(GetBaseFuncs()->FormatSQL("%q", {QString(stored)}, "%q"), GetBaseFuncs()->EscapeLike(typed));
        bool found = false;
        const auto read = [](void *result, int, char **values, char **) {
            *static_cast<bool *>(result) = *values[0] == '1';
            return 0;
        };
        EXPECT_EQ(sqlite3_exec(database, sql.toUtf8(), read, &found, nullptr), SQLITE_OK) << sql.toStdString();
        return found;
    };
    for (const char *text : {"A_01", "50%", "C:\\", "O'Neil", "[x]", "a;b", "张三"}) {
        EXPECT_TRUE(finds(text, text)) << text;
        EXPECT_TRUE(finds(QStringLiteral(" %1 ").arg(text), text)) << text;
    }
    EXPECT_FALSE(finds("A_01", "AB01"));
    EXPECT_FALSE(finds("5%0", "510"));
    sqlite3_close(database);
}

// Other programs read these texts with the key that stands in the installation's settings.
TEST_F(BaseFuncsTest, EnciphersTextsWithTheKeyOfTheInstallation)
{
    const QString text = GetBaseFuncs()->EncryptStrDES("SBZT=1;张三");
    EXPECT_EQ(text, "MTMzMzMyMUMyNEJBNzgxMTBGNDFGOTg0M0VDQjMwM0NfLFNbdzj2hMXI/Q==");
    EXPECT_EQ(GetBaseFuncs()->DecryptStrDES(text), "SBZT=1;张三");

    WriteFile(Path("plain"), "x");
    EXPECT_TRUE(GetBaseFuncs()->AESEncryptFile(Path("plain"), Path("aes"), "", false));
    EXPECT_TRUE(Base::AESDecryptFile(Path("aes"), Path("back"), "quilmarest804593bnowpk", false));
    EXPECT_EQ(ReadFile(Path("back")), "x");
}

TEST_F(BaseFuncsTest, AnswersInsteadOfRaising)
{
    IBaseFuncs *functions = GetBaseFuncs();
    WriteFile(Path("old/kept.txt"), "kept");
    WriteFile(Path("a.txt"), "a");
    QString files;
    EXPECT_FALSE(functions->ZipFileList(Path("none.txt"), Path("a.zip")));
    EXPECT_TRUE(functions->ZipFileList2(Path("a.txt"), Path("a.zip")));
    EXPECT_TRUE(functions->UnZipAndList(Path("a.zip"), Path("old"), files));
    EXPECT_EQ(files, Path("old/a.txt") + "\r\n" + Path("old/kept.txt") + "\r\n");
    EXPECT_FALSE(functions->UnZipAndList(Path("a.txt"), Path("old"), files));
    EXPECT_EQ(files, "");
    EXPECT_FALSE(functions->UnZipFile(Path("none.zip"), Path("old"), true));

    QByteArray bytes = functions->GetGZCompressStr("abc");
    EXPECT_TRUE(functions->DecompressGZString(bytes, bytes));
    EXPECT_EQ(bytes, "abc");
    EXPECT_FALSE(functions->DecompressGZString("damaged", bytes));
    EXPECT_EQ(bytes, "");
    EXPECT_EQ(functions->DeleteDirFullEx(Path("old")), 0);
    EXPECT_NE(functions->DeleteDirFullEx("/proc/self"), 0);
    EXPECT_TRUE(functions->KillAllProcessByFileName("no-such-program.exe"));
    EXPECT_THROW(functions->StrToDateEx("no date"), ConvertError);
}

TEST_F(BaseFuncsTest, MovesBytesBetweenStreamsAndValues)
{
    QBuffer stream;
    stream.setData("something longer");
    stream.open(QIODevice::ReadWrite);
    GetBaseFuncs()->VariantToStream(QByteArray("a\0b", 3), &stream);
    EXPECT_EQ(stream.pos(), 0);
    EXPECT_EQ(stream.data(), QByteArray("a\0b", 3));
    stream.seek(2);
    EXPECT_EQ(GetBaseFuncs()->StreamToVariant(&stream).toByteArray(), QByteArray("a\0b", 3));
}

TEST_F(BaseFuncsTest, AsksBeforeAFileIsOverwritten)
{
    const QString file = Path("报表.xls");
    EXPECT_TRUE(GetBaseFuncs()->CanWriteExportFile(file));
    WriteFile(file, "x");
    QStringList shown;
    const auto answer = [&](Qt::Key key) {
        return [&shown, key](QWidget &box) {
            shown += box.findChild<QTextEdit *>("lblMsg")->toPlainText();
            QTest::keyClick(box.focusWidget() ? box.focusWidget() : &box, key);
        };
    };
    const QString question = "指定目录下相同名称的文件已经存在，您是否要覆盖？";
    ModalDriver user{answer(Qt::Key_Escape), answer(Qt::Key_Return), answer(Qt::Key_Return), answer(Qt::Key_Return)};
    EXPECT_FALSE(GetBaseFuncs()->CanWriteExportFile(file));
    EXPECT_TRUE(GetBaseFuncs()->CanWriteExportFile(file));
    QFile::setPermissions(file, QFile::ReadOwner);
    EXPECT_FALSE(GetBaseFuncs()->CanWriteExportFile(file));
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(shown, QStringList({question, question, question, "导出指定的文件是只读文件，请检查！"}));
}

TEST_F(BaseFuncsTest, BuildsDeclarationFilesWithTheConfiguredCipher)
{
    WriteFile(Path("plain.xml"), "<a/>");
    WriteFile(Path("out.zip"), "other");
    EXPECT_TRUE(GetBaseFuncs()->BuildDeclareFile(Path("plain.xml"), Path("out.zip")));
    EXPECT_TRUE(GetBaseFuncs()->AESDecryptFile(Path("out.dat"), Path("back.xml"), "", false));
    EXPECT_EQ(ReadFile(Path("back.xml")), "<a/>");
    EXPECT_EQ(ReadFile(Path("out.zip")), "other");
    EXPECT_FALSE(GetBaseFuncs()->BuildDeclareFile(Path("none.xml"), Path("new/out.zip")));
}

TEST_F(BaseFuncsTest, KeepsValuesAndFoldersOfTheUser)
{
    IBaseFuncs *functions = GetBaseFuncs();
    EXPECT_EQ(functions->RegReadString("\\Software\\", "Telquin", "Name", "none"), "none");
    functions->RegWriteString("\\Software\\", "Telquin", "Name", "张三, \"1\"");
    EXPECT_EQ(functions->RegReadString("\\Software\\", "Telquin", "Name", "none"), "张三, \"1\"");
    EXPECT_EQ(functions->GetShellFolder("none"), QString(QDir::separator()));
    EXPECT_GT(functions->GetShellFolder("Desktop").size(), 1);
    const QStringList drives = functions->GetDriveList();
    ASSERT_FALSE(drives.isEmpty());
    EXPECT_GT(functions->GetDiskSize(drives[0][0]), functions->GetDiskFree(drives[0][0]));
    EXPECT_EQ(functions->GetDiskFree('?'), -1);
}
