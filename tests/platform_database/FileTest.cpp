#include "TestDatabase.h"

#include <QFile>

namespace {

QByteArray Bytes(const QString &file)
{
    QFile source(file);
    EXPECT_TRUE(source.open(QIODevice::ReadOnly));
    return source.readAll();
}

TEST(FileTest, NothingIsReadableWithoutThePassword)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE SECRETS(A); INSERT INTO SECRETS VALUES('110101199003070000')"));
    const QByteArray stored = Bytes(database.File());
    EXPECT_FALSE(stored.startsWith("SQLite format"));
    EXPECT_FALSE(stored.contains("110101199003070000"));
    EXPECT_FALSE(stored.contains("SECRETS"));
    EXPECT_FALSE(QFile::exists(database.File() + "-journal"));
    EXPECT_FALSE(QFile::exists(database.File() + "-wal"));

    for (const char *const password : {"", "S3cret-口令"}) {
        TestDatabase thief(database.File(), QString::fromUtf8(password));
        EXPECT_THROW(thief->Database()->SetOpen(true), std::exception);
        EXPECT_FALSE(thief.Run("SELECT datetime('now')"));
        EXPECT_TRUE(thief.error.contains("not a database")) << thief.error.toStdString();
        EXPECT_FALSE(thief.Run("CREATE TABLE T(A)"));
    }
    EXPECT_EQ(Bytes(database.File()), stored);
}

TEST(FileTest, ANewPasswordReplacesTheOld)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(A); INSERT INTO T VALUES('kept')"));
    const Ref<IDBQuery> query = database->NewQuery();
    ASSERT_TRUE(query->Open("SELECT A FROM T"));
    database->Database()->ChangePassword("other");
    EXPECT_TRUE(query->Open());
    database->Database()->SetOpen(false);
    EXPECT_EQ(database.Read("SELECT A FROM T"), "kept");
    EXPECT_EQ(TestDatabase(database.File(), "other").Read("SELECT A FROM T"), "kept");
    EXPECT_FALSE(TestDatabase(database.File()).Run("SELECT A FROM T"));
}

// A backup takes the place of the file while it is closed.
TEST(FileTest, AClosedFileCanBeReplaced)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(A); INSERT INTO T VALUES('saved')"));
    const QString backup = database.File() + ".backup";
    ASSERT_TRUE(QFile::copy(database.File(), backup));
    ASSERT_TRUE(database.Run("UPDATE T SET A='later'"));
    database->Database()->SetOpen(false);
    ASSERT_TRUE(QFile::remove(database.File()) && QFile::rename(backup, database.File()));
    EXPECT_EQ(database.Read("SELECT A FROM T"), "saved");
}

TEST(FileTest, AFullDiskLosesOnlyTheTransaction)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(A, X); INSERT INTO T VALUES(0, 'kept')"));
    ASSERT_TRUE(database.Run("PRAGMA max_page_count=50"));
    const QString text(1000, 'x');
    {
        Transaction transaction(database.Get());
        int row = 1;
        while (database.Run("INSERT INTO T VALUES(?, ?)", {row, text}))
            ASSERT_LT(++row, 1000);
        EXPECT_TRUE(database.error.startsWith("磁盘空间已满")) << database.error.toStdString();
        // The engine may have rolled back by itself: nothing that comes now may be stored alone.
        database.Run("DELETE FROM T WHERE A>10");
        database.Run("INSERT INTO T VALUES(-1, 'late')");
    }
    EXPECT_EQ(database.Read("SELECT * FROM T"), "0,kept");
    ASSERT_TRUE(database.Run("INSERT INTO T VALUES(1, 'works')"));
}

TEST(FileTest, ADamagedOrMissingFileSaysSo)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(X); INSERT INTO T VALUES(?)", {QString(50000, 'x')}));
    database->Database()->SetOpen(false);

    QTemporaryDir folder;
    const QString copy = folder.filePath("copy.db");
    ASSERT_TRUE(QFile::copy(database.File(), copy));
    QFile file(copy);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    file.seek(file.size() / 2);
    file.write(QByteArray(100, '!'));
    file.close();
    {
        TestDatabase damaged(copy);
        const Ref<IDBQuery> query = damaged->NewQuery();
        EXPECT_FALSE(query->Open("SELECT * FROM T"));
        EXPECT_NE(query->LastError(), "");
        EXPECT_EQ(query->RecordCount(), 0);
    }
    // A prepared statement whose file went bad while it was closed fails too, and works again with the file.
    const Ref<IDBCommand> command = database->NewCommand();
    ASSERT_TRUE(command->Execute("UPDATE T SET X='y'"));
    database->Database()->SetOpen(false);
    const QByteArray good = Bytes(database.File());
    const auto write = [&](const QByteArray &bytes) {
        QFile target(database.File());
        ASSERT_TRUE(target.open(QIODevice::WriteOnly));
        target.write(bytes);
    };
    write(QByteArray(good.size(), '!'));
    EXPECT_FALSE(command->Execute());
    write(good);
    EXPECT_TRUE(command->Execute()) << command->LastError().toStdString();
    {
        TestDatabase nowhere(folder.filePath("missing/folder/data.db"));
        EXPECT_THROW(nowhere->Database()->SetOpen(true), std::exception);
        EXPECT_FALSE(nowhere.Run("CREATE TABLE T(A)"));
        EXPECT_NE(nowhere.error, "");
    }
}

TEST(FileTest, AReadOnlyFileCanBeRead)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(A); INSERT INTO T VALUES('kept')"));
    database->Database()->SetOpen(false);
    ASSERT_TRUE(QFile::setPermissions(database.File(), QFile::ReadOwner | QFile::ReadOther));
    if (QFile(database.File()).open(QIODevice::ReadWrite))
        GTEST_SKIP() << "this user may write to any file";
    EXPECT_EQ(database.Read("SELECT A FROM T"), "kept");
    EXPECT_FALSE(database.Run("DELETE FROM T"));
    EXPECT_TRUE(database.error.contains("readonly")) << database.error.toStdString();
    database->BeginTransaction();
    EXPECT_FALSE(database.Run("DELETE FROM T"));
    EXPECT_TRUE(database.error.contains("readonly")) << database.error.toStdString();
    database->Commit(); // of nothing, which not every version of the engine minds
    EXPECT_EQ(database.Read("SELECT A FROM T"), "kept");
}

} // namespace
