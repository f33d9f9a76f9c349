/*
 * Checks the local database from its creation on first start through a change of password and a
 * damaged file to a configuration file that names another database. Questions go through
 * LocalDatabase or the global connection, while a second, independent service tells which password
 * the file really has. Passwords and keys are fetched by name from the installation's settings.
 * Several tests close the open connection first, because they change the file or its password
 * underneath it.
 */
#include "globals/database/LocalDatabase.h"
#include "fixtures/TestSystem.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "globals/database/ConnectionConfig.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/database/DataKeeper.h"
#include "platform/system/InstallationSettings.h"
#include "platform/system/Sharing.h"

#include <gtest/gtest.h>

#include <QtEndian>

#include <openssl/evp.h>

namespace {

QByteArray Bytes(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void Write(const QString &path, const QByteArray &bytes)
{
    // The folder may not exist yet, and opening a file for writing doesn't create it.
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    ASSERT_EQ(file.write(bytes), bytes.size());
}

QString Setting(const char *name)
{
    return InstallationSetting(QString::fromUtf8(name));
}

// The plain text behind "length, blocks" in hexadecimal digits.
QByteArray Decipher(const QByteArray &text, const QString &key)
{
    const QByteArray bytes = QByteArray::fromHex(text);
    QByteArray plain(bytes.size(), '\0');
    int written = 0;
    EVP_CIPHER_CTX *const context = EVP_CIPHER_CTX_new();
    // The key is filled up with zero bytes to the 16 that AES-128 reads. The temporary array lives
    // until the end of this call, which is long enough because the context keeps its own key
    // schedule.
    EVP_DecryptInit_ex(context, EVP_aes_128_ecb(), nullptr,
                       reinterpret_cast<const uchar *>(key.toLatin1().leftJustified(16, '\0').constData()), nullptr);
    // The length in front says where the text ends, so the last block has no padding to check.
    // Without padding the update hands out all whole blocks and no final call is needed.
    EVP_CIPHER_CTX_set_padding(context, 0);
    EVP_DecryptUpdate(context, reinterpret_cast<uchar *>(plain.data()), &written,
                      reinterpret_cast<const uchar *>(bytes.constData()) + 8, static_cast<int>(bytes.size()) - 8);
    EVP_CIPHER_CTX_free(context);
    // The first 8 bytes hold the length in little-endian order; it cuts off what only fills the
    // last block.
    return plain.first(qFromLittleEndian<quint64>(bytes.constData()));
}

class LocalDatabaseTest : public testing::Test {
protected:
    QString Folder() const { return GlobalDKDJSubAppInfo()->Path() + "Data/"; }
    QString File() const { return Folder() + "LOMVEXData.db"; }
    QString Buffer() const { return Folder() + "dataBuffer.dat"; }

    static bool Works(IDBMechanism *connection)
    {
        return connection->NewQuery()->Open("SELECT count(*) FROM KRV_FLSD_MXB");
    }

    // Takes the name of a setting, not the password itself. The new service has its own
    // connection, so a file that is already open elsewhere with the right password can't hide a
    // wrong one.
    bool OpensWith(const char *password)
    {
        const Ref<IDBService> service = ServiceWith(Setting(password));
        return Works(service->Connection("LOMVEXMainCon"));
    }

    Ref<IDBService> ServiceWith(const QString &password)
    {
        Ref<IDBService> service = NewDBService();
        EXPECT_TRUE(service->LoadConfigText({}, BuildDBConfigXml(Folder(), password)));
        return service;
    }

    TestSystem m_system;
};

TEST_F(LocalDatabaseTest, TheFirstStartMakesAnEncipheredFileWithAllTables)
{
    EXPECT_TRUE(Works(GlobalDKDJMechanism()));
    EXPECT_EQ(GlobalDKDJMechanism(), GlobalDKDJMechanism());
    EXPECT_EQ(GlobalPlatformManager()->Connection("LOMVEXMainCon"), GlobalDKDJMechanism());
    EXPECT_FALSE(Bytes(File()).isEmpty());
    // An unenciphered SQLite file begins with this word.
    EXPECT_FALSE(Bytes(File()).startsWith("SQLite"));
    EXPECT_TRUE(OpensWith("Database/Password"));
    EXPECT_FALSE(OpensWith("Database/PreviousPassword"));
    EXPECT_FALSE(QFile::exists(GlobalDKDJSubAppInfo()->Path() + "installation.ini"))
        << "whoever copies the folder would copy the password too";

    const QByteArray buffer = Bytes(Buffer());
    // The file holds two texts in hexadecimal digits, with the length of the first in its leading
    // 4 bytes. The first text is opened with KeyA and gives KeyB, which in turn opens the rest.
    const auto length = qFromLittleEndian<quint32>(buffer.constData());
    EXPECT_EQ(length, 48u); // 8 bytes of length and one block
    EXPECT_EQ(Decipher(buffer.mid(4, length), Setting("Database/KeyA")), Setting("Database/KeyB").toLatin1());
    EXPECT_EQ(Decipher(buffer.mid(4 + length), Setting("Database/KeyB")), Setting("Database/KeyMaterial").toLatin1());
}

TEST_F(LocalDatabaseTest, APreviousPasswordIsReplacedWhenAskedFor)
{
    struct Case {
        const char *needReset;
        bool otherProcess;
        const char *password; // afterwards
        bool buffer;
    };
    // The order matters, since each turn finds the file as the one before left it: not asked for,
    // asked for but held by another process, replaced, and asked for again when it is already
    // replaced.
    const Case cases[] = {
        {"0", false, "Database/PreviousPassword", false},
        {"1", true, "Database/PreviousPassword", false},
        {"1", false, "Database/Password", true},
        {"1", false, "Database/Password", true}, // and stays
    };
    // Gives the new file the old password, which is the starting point for the cases; closing it
    // lets each turn open it afresh.
    GlobalDKDJMechanism()->Database()->ChangePassword(Setting("Database/PreviousPassword"));
    GlobalDKDJMechanism()->Database()->SetOpen(false);
    for (const Case &expected : cases) {
        GlobalDKDJSubAppInfo()->WriteSysConfig("SysConfig", "DBNeedResetPwd", expected.needReset);
        // Stands for the other process that is just changing the password. It is made anew in each
        // turn, so a lock from the second case doesn't reach the third.
        NamedMutex other("CHGPWD_LOMVEXDATA.DB");
        ASSERT_TRUE(!expected.otherProcess || other.Lock(0));
        LocalDatabase database;
        EXPECT_TRUE(Works(database.Connection()));
        database.Connection()->Database()->SetOpen(false);
        EXPECT_TRUE(OpensWith(expected.password));
        EXPECT_EQ(QFile::exists(Buffer()), expected.buffer);
    }
}

TEST_F(LocalDatabaseTest, ADamagedFileFailsWithTheReasonAndComesBackWhenRepaired)
{
    GlobalDKDJMechanism()->Database()->SetOpen(false);
    const QByteArray good = Bytes(File());
    // The same length as before, so only the content tells that this is no database.
    Write(File(), QByteArray(good.size(), '!'));
    LocalDatabase database;
    const Ref<IDBQuery> query = database.Connection()->NewQuery();
    EXPECT_FALSE(query->Open("SELECT 1 FROM CSB"));
    EXPECT_TRUE(query->LastError().contains("not a database")) << query->LastError().toStdString();
    EXPECT_EQ(GetGlobalVars()->Init("STARTTYPE=0;"), -1);
    EXPECT_EQ(GetGlobalVars()->GetErrorInfo()->GetCode(), 2000001);
    Write(File(), good);
    // The same query object is used again: a failed opening must not be remembered, and the
    // repaired file works without a restart.
    EXPECT_TRUE(query->Open("SELECT 1 FROM CSB")) << query->LastError().toStdString();
}

TEST_F(LocalDatabaseTest, AConfigurationFileNamesTheDatabase)
{
    const QString config = m_system.User() + "/db.dbc";
    const QByteArray temporary = qgetenv("TMPDIR");
    const QTemporaryDir plain;
    // Temporary files now go to an empty folder of their own, where a deciphered configuration
    // left behind would be noticed at the end.
    qputenv("TMPDIR", QFile::encodeName(plain.path()));
    // Gives the text of the exception, or an empty string when the database could be opened.
    const auto message = [&] {
        try {
            LocalDatabase().OpenByConfig(m_system.User(), config);
        } catch (const std::exception &exception) {
            return QString::fromUtf8(exception.what());
        }
        return QString();
    };
    const auto encipher = [&](const QByteArray &text, const QString &key) {
        Write(m_system.User() + "/plain", text);
        EXPECT_EQ(GetBaseFuncs()->EncryptFileEx(m_system.User() + "/plain", config, key), 0);
    };
    const QString key = GetGlobalVars()->GetDBConfigKey();
    EXPECT_EQ(message(), "数据库配置文件[" + config + "]不存在！");
    encipher("<DBCONFIG/>", key);
    // The file can be deciphered here but names no database, which is told differently from a
    // missing file.
    EXPECT_EQ(message(), "加载数据库配置文件[" + config + "]出错！");
    // The display name is written in GBK bytes, as the declaration says. %LOCALDB% stands for the
    // file in LOCALDB, which is looked for in the folder given to OpenByConfig, hence other.db in
    // the user's folder below.
    encipher(
        "<?xml version=\"1.0\" encoding=\"GBK\"?><DBCONFIG><DATABASES><DATABASE><DISPLAY>\xb4\xfa\xbf\xdb</DISPLAY>"
        "<NAME>LOMVEXMainCon</NAME><ENABLE>True</ENABLE><CONTYPE>SQLITE</CONTYPE><LOCALDB>other.db</LOCALDB>"
        "<CONSTR>Provider=wxsqlite3.dll;Data Source=%LOCALDB%;Username=;Password=p;</CONSTR>"
        "</DATABASE></DATABASES></DBCONFIG>",
        key);
    LocalDatabase database;
    database.OpenByConfig(m_system.User(), config);
    EXPECT_TRUE(Works(database.Connection()));
    EXPECT_TRUE(QFile::exists(m_system.User() + "/other.db"));

    EXPECT_TRUE(QDir(plain.path()).isEmpty()) << "the deciphered text holds a password";
    qputenv("TMPDIR", temporary);

    // The installation's own file, with the second choice of names; the provider gets its folder.
    GlobalDKDJSubAppInfo()->WriteSysConfig("SysConfig", "DBConnectType", "0");
    ASSERT_EQ(GetGlobalVars()->Init("STARTTYPE=1;"), 0);
    const QString folder = GlobalPlatformManager()->PlatformPath() + "AppModules/";
    // Each call makes a new LocalDatabase, so the failure before the file is copied can't
    // influence the second attempt.
    const auto tryInstallation = [&] {
        LocalDatabase installed;
        return installed.Connection()->ConnectionString();
    };
    EXPECT_THROW(tryInstallation(), std::exception);
    QDir().mkpath(folder + "PRAVEN/AppComs/DB");
    ASSERT_TRUE(QFile::copy(config, folder + "PRAVEN/AppComs/DB/PRAVENDB.dbc"));
    EXPECT_TRUE(tryInstallation().startsWith("Provider=" + GlobalDKDJSubAppInfo()->DKDJPath() + "wxsqlite3.dll;"));
}

} // namespace
