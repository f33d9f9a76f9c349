#include "basefuncs/core/Archive.h"
#include "basefuncs/core/FileIO.h"

#include "frame/Error.h"
#include "frame/Gbk.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <zip.h>

using namespace Base;

namespace {

class ArchiveTest : public testing::Test {
protected:
    QString Path(const QString &name) const { return folder.filePath(name); }

    // An archive as another program writes it, with the entry's name byte for byte.
    QString Foreign(const QByteArray &entry) const
    {
        QFile::remove(Path("foreign.zip"));
        zip_t *archive = zip_open(Path("foreign.zip").toUtf8(), ZIP_CREATE, nullptr);
        zip_file_add(archive, entry, zip_source_buffer(archive, "new", 3, 0), ZIP_FL_ENC_GUESS);
        EXPECT_EQ(zip_close(archive), 0);
        return Path("foreign.zip");
    }

    QTemporaryDir folder;
};

} // namespace

TEST_F(ArchiveTest, PackedFilesComeBack)
{
    const QByteArray content = QByteArray(300'000, 'x') + '\0';
    WriteFile(Path("in/申报表.xml"), content);
    WriteFile(Path("in/b.txt"), "");
    const QString list = Path("in/申报表.xml") + "\r\n\r\n" + Path("in/b.txt") + "\r\n" + Path("in/b.txt");
    for (const char *password : {"", "secret"}) {
        Zip(list, Path("a.zip"), password);
        UnZip(Path("a.zip"), Path("out"), true, password);
        EXPECT_EQ(ReadFile(Path("out/申报表.xml")), content);
        EXPECT_EQ(ReadFile(Path("out/b.txt")), "");
        QDir(Path("out")).removeRecursively();
    }
    EXPECT_THROW(UnZip(Path("a.zip"), Path("out"), true), Error); // the one with a password
    EXPECT_THROW(UnZip(Path("a.zip"), Path("out"), true, "other"), Error);
}

TEST_F(ArchiveTest, FailuresLeaveTheOldArchive)
{
    WriteFile(Path("a.zip"), "old");
    EXPECT_THROW(Zip(Path("none.txt"), Path("a.zip")), Error);
    EXPECT_THROW(Zip("\r\n", Path("a.zip")), Error);
    EXPECT_EQ(ReadFile(Path("a.zip")), "old");
    EXPECT_THROW(UnZip(Path("a.zip"), Path("out"), true), Error);
    EXPECT_THROW(UnZip(Path("none.zip"), Path("out"), true), Error);
}

TEST_F(ArchiveTest, ReadsNamesOfOtherPrograms)
{
    const struct {
        QByteArray name;
        const char *tree, *flat;
    } cases[] = {
        {ToGbk("目录\\张三.txt"), "目录/张三.txt", "张三.txt"},
        {ToGbk("联通.txt"), "联通.txt", "联通.txt"}, // whose bytes are good UTF-8 too
        {"目录/张三.txt", "目录/张三.txt", "张三.txt"},
        {"a/../b.txt", "b.txt", "b.txt"},
    };
    for (const auto &c : cases) {
        UnZip(Foreign(c.name), Path("tree"), true);
        EXPECT_EQ(ReadFile(Path("tree/") + c.tree), "new") << c.tree;
        UnZip(Path("foreign.zip"), Path("flat"), false);
        EXPECT_EQ(ReadFile(Path("flat/") + c.flat), "new") << c.flat;
        QDir(Path("tree")).removeRecursively();
        QDir(Path("flat")).removeRecursively();
    }
}

TEST_F(ArchiveTest, NoEntryLeavesTheFolder)
{
    WriteFile(Path("x"), "old");
    const QByteArray outside[] = {"../x",  "..\\x", "a/../../x", "/" + Path("x").toUtf8(), Path("x").toUtf8(),
                                  "C:\\x", ".."};
    for (const QByteArray &name : outside) {
        for (const bool folders : {true, false})
            EXPECT_THROW(UnZip(Foreign(name), Path("out"), folders), Error) << name.constData();
        EXPECT_EQ(ReadFile(Path("x")), "old") << name.constData();
        EXPECT_TRUE(QDir(Path("out")).isEmpty()) << name.constData();
    }
}

TEST_F(ArchiveTest, DamagedEntriesLeaveTheOldFile)
{
    const QByteArray content = "a text that does not repeat itself: 0123456789";
    WriteFile(Path("a.txt"), content);
    Zip(Path("a.txt"), Path("a.zip"));
    QByteArray bytes = *ReadFile(Path("a.zip"));
    bytes[50] = static_cast<char>(bytes[50] ^ 0x55);
    WriteFile(Path("a.zip"), bytes);
    EXPECT_THROW(UnZip(Path("a.zip"), folder.path(), true), Error);
    EXPECT_EQ(ReadFile(Path("a.txt")), content);
}

TEST_F(ArchiveTest, GzipStringsAreChecked)
{
    EXPECT_EQ(GetGZCompressStr("").toHex(),
              "1f8b08000000000000000300"
              "0000000000000000");
    for (const QByteArray &bytes : {QByteArray(), QByteArray("abc"), QByteArray(500'000, 'a')}) {
        const QByteArray packed = GetGZCompressStr(bytes);
        EXPECT_EQ(DecompressGZString(packed), bytes);
        QByteArray wrongSum = packed;
        wrongSum[packed.size() - 8] = static_cast<char>(wrongSum[packed.size() - 8] ^ 1);
        for (const QByteArray &bad : {wrongSum, packed.chopped(1), packed + 'x', 'x' + packed.mid(1), packed.left(9)})
            EXPECT_THROW(DecompressGZString(bad), Error);
    }
    // With a file name, as gzip itself writes it.
    EXPECT_EQ(DecompressGZString(QByteArray::fromHex("1f8b0808000000000003610003000000000000000000")), "");
}
