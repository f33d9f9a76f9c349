#include "basefuncs/core/CipherFiles.h"
#include "basefuncs/core/Des.h"
#include "basefuncs/core/FileIO.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <csignal>
#include <future>
#include <sys/resource.h>

using namespace Base;

namespace {

QByteArray Hex(const char *digits)
{
    return QByteArray::fromHex(digits);
}

class CipherFilesTest : public testing::Test {
protected:
    QString Path(const char *name) const { return folder.filePath(name); }
    QString Put(const char *name, const QByteArray &bytes) const
    {
        EXPECT_TRUE(WriteFile(Path(name), bytes));
        return Path(name);
    }
    QByteArray Bytes(const char *name) const { return ReadFile(Path(name)).value_or("missing"); }

    QTemporaryDir folder;
    const QString aesKey = "quilmarest804593bnowpk";
};

} // namespace

TEST_F(CipherFilesTest, DesGivesThePublishedBlocks)
{
    const TDes des(QString::fromLatin1(Hex("133457799BBCDFF1")));
    EXPECT_EQ(des.Encipher(Hex("0123456789ABCDEF")).toHex().toUpper(), "85E813540F0AB405");
    EXPECT_EQ(des.Encipher("7 bytes"), "7 bytes");
    EXPECT_EQ(TDes("abc").Encipher("12345678"), TDes("abc?????").Encipher("12345678"));
    EXPECT_EQ(TDes("12345678rest").Encipher("12345678"), TDes("12345678").Encipher("12345678"));
}

TEST_F(CipherFilesTest, EachFormComesBack)
{
    const QByteArray contents[] = {"", "7 bytes", "15 bytes long..", QByteArray(4096, '\0') + " \r\n ", "PK\0\0"};
    for (const QByteArray &content : contents) {
        const QString plain = Put("plain", content);
        EXPECT_TRUE(CommonEncryptFile(plain, Path("des"), "key", false));
        EXPECT_EQ(Bytes("des").size(), content.size());
        EXPECT_EQ(Bytes("des").right(content.size() % 8), content.right(content.size() % 8));
        EXPECT_TRUE(CommonDecryptFile(Path("des"), Path("back"), "key", false));
        EXPECT_EQ(Bytes("back"), content);

        EXPECT_EQ(EncryptFileEx(plain, Path("new/digest"), "key"), 0);
        EXPECT_EQ(DecryptFileEx(Path("new/digest"), Path("back2"), "key"), 0);
        EXPECT_EQ(Bytes("back2"), content);

        EXPECT_TRUE(AESEncryptFile(plain, Path("aes"), aesKey, false));
        EXPECT_EQ(Bytes("aes").size(), (content.size() / 16 + 1) * 16);
        EXPECT_TRUE(AESDecryptFile(Path("aes"), Path("back3"), aesKey, false));
        EXPECT_EQ(Bytes("back3"), content);
    }
    Put("plain", "");
    EXPECT_EQ(EncryptFileEx(Path("plain"), Path("digest"), "key"), 0);
    EXPECT_EQ(Bytes("digest"), "D41D8CD98F00B204E9800998ECF8427E");
    Put("plain", Hex("6bc1bee22e409f96e93d7e117393172a"));
    EXPECT_TRUE(AESEncryptFile(Path("plain"), Path("aes"), Hex("2b7e151628aed2a6abf7158809cf4f3c").toBase64(), false));
    EXPECT_EQ(Bytes("aes").first(16).toHex(), "3ad77bb40d7a3660a89ecaf32466ef97");
}

TEST_F(CipherFilesTest, WritesOverItsSourceOnlyWhenThatMayGo)
{
    using Job = bool (*)(const QString &, const QString &, const QString &, bool);
    for (const Job job : {Job(CommonEncryptFile), Job(AESEncryptFile)}) {
        const QString file = Put("file", "some bytes");
        EXPECT_FALSE(job(file, file, aesKey, false));
        EXPECT_FALSE(job(file, folder.path() + "/./file", aesKey, false));
        EXPECT_EQ(Bytes("file"), "some bytes");
        EXPECT_TRUE(job(file, Path("target"), aesKey, true));
        EXPECT_FALSE(QFile::exists(file));
        Put("file", "some bytes");
        EXPECT_TRUE(job(file, file, aesKey, true));
        EXPECT_EQ(Bytes("file"), Bytes("target"));
    }
}

TEST_F(CipherFilesTest, FailuresLeaveTheTargetAsItWas)
{
    const QString target = Put("target", "old");
    EXPECT_FALSE(CommonDecryptFile(Path("none"), target, "key", false));
    EXPECT_EQ(EncryptFileEx(Path("none"), target, "key"), 11);
    EXPECT_EQ(DecryptFileEx(Path("none"), target, "key"), 1);

    const QString sealed = Path("sealed");
    EXPECT_EQ(EncryptFileEx(Put("plain", "a longer plain text"), sealed, "key"), 0);
    QByteArray damaged = Bytes("sealed");
    damaged[40] = static_cast<char>(damaged[40] ^ 1);
    EXPECT_EQ(DecryptFileEx(Put("damaged", damaged), target, "key"), 2);
    EXPECT_EQ(DecryptFileEx(Put("damaged", damaged.first(20)), target, "key"), 2);

    EXPECT_TRUE(AESEncryptFile(Path("plain"), Path("aes"), aesKey, false));
    EXPECT_FALSE(AESDecryptFile(Path("aes"), target, "AAAAAAAAAAAAAAAAAAAAAA", false)); // another key
    EXPECT_FALSE(AESDecryptFile(Put("short", Bytes("aes").first(17)), target, aesKey, false));
    EXPECT_FALSE(AESDecryptFile(Put("none", ""), target, aesKey, false));
    for (const char *noKey : {"", "!!!!", "abcde", "ab=c"}) {
        EXPECT_FALSE(AESEncryptFile(Path("plain"), target, noKey, false)) << noKey;
        EXPECT_FALSE(AESDecryptFile(Path("aes"), target, noKey, false)) << noKey;
    }
    Put("large", QByteArray(5000, 'x'));
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full = {1000, limit.rlim_max}; // as on a full disk
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(CommonEncryptFile(Path("large"), target, "key", false));
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, handler);

    EXPECT_EQ(Bytes("target"), "old");
    EXPECT_EQ(QDir(folder.path()).entryList({"*target*"}).size(), 1);
}

TEST_F(CipherFilesTest, CallersDontMixTheirFiles)
{
    const auto work = [&](int caller) {
        const QByteArray content(50'000 + caller, static_cast<char>('a' + caller));
        const QString plain = folder.filePath(QStringLiteral("plain%1").arg(caller));
        const QString sealed = folder.filePath(QStringLiteral("sealed%1").arg(caller));
        bool good = WriteFile(plain, content);
        for (int i = 0; i < 10 && good; ++i)
            good = EncryptFileEx(plain, sealed, "key") == 0 && DecryptFileEx(sealed, plain, "key") == 0
                && ReadFile(plain) == content;
        return good;
    };
    std::vector<std::future<bool>> callers;
    for (int caller = 0; caller < 4; ++caller)
        callers.push_back(std::async(std::launch::async, work, caller));
    for (std::future<bool> &caller : callers)
        EXPECT_TRUE(caller.get());
}
