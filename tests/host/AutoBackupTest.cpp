/*
 * Checks when a backup of the database is made and which old copies are removed afterwards. The
 * tests write small files in place of a database, set the options as one text and count what lies
 * in the backup folder. A copy is recognised by the form of its name and by its first bytes, so
 * the helpers control both.
 */
#include "host/platform/AutoBackup.h"
#include "fixtures/ModalDriver.h"
#include "host/platform/HostSettings.h"

#include <QDateTime>
#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

class AutoBackupTest : public testing::Test {
protected:
    // The members are already initialised when this body runs, so the path inside the temporary
    // folder is valid.
    AutoBackupTest() { qputenv("TELQUIN_HOME", QFile::encodeName(m_folder.filePath("user"))); }
    ~AutoBackupTest() override { HostSettings().sync(); } // what is written later would bring the folder back

    static void Write(const QString &file, const QByteArray &content)
    {
        QFile target(file);
        ASSERT_TRUE(target.open(QIODevice::WriteOnly) && target.write(content) == content.size());
    }
    QString Put(const QString &name, const QByteArray &content) const
    {
        Write(m_backups.filePath(name), content);
        return name;
    }
    // Imitates the name of an automatic copy: 17 digits of date and time down to the millisecond.
    QString Copy(const QDateTime &made, const QByteArray &content) const
    {
        return Put("LOMVEXData_" + made.toString("yyyyMMddHHmmsszzz") + ".db", content);
    }
    void Set(const QString &more = "AutoDelete=1;SaveLastCnt=2") const
    {
        ASSERT_TRUE(AutoBackup::Set("Enable=1;HintWhenBak=0;BackupPath=" + m_backups.path() + ';' + more));
    }
    QStringList Files() const { return m_backups.entryList(QDir::Files, QDir::Name); }

    const QTemporaryDir m_folder;
    const QDir m_backups{m_folder.filePath("backups")};
    const QString m_database = m_folder.filePath("LOMVEXData.db");
    const QByteArray m_identity = "0123456789abcdef"; // with which every state of this database begins
    const QDateTime m_now = QDateTime::currentDateTime();
};

TEST_F(AutoBackupTest, RemovesTheOldestOfItsOwnCopies)
{
    // Comes before the copies are put down, since the fixture itself doesn't create the backup
    // folder.
    Set();
    Write(m_database, m_identity + "kept");
    const QString ahead = Copy(m_now.addYears(1), m_identity + "ahead");
    const QString older = Copy(m_now.addDays(-2), m_identity + "older");
    const QString newer = Copy(m_now.addDays(-1), m_identity + "newer");
    ASSERT_EQ(AutoBackup::Copy(m_database, BackupKind::ByHand), "");
    // The list is filled from left to right, so the copy made by hand is looked up before the
    // other names exist and could be sorted behind it.
    const QString others[] = {Files().last(), // made by hand
                              Put("LOMVEXData_20250101.db", m_identity), Put("LOMVEXData_year end.db", m_identity),
                              Copy(m_now.addDays(-3), "fedcba9876543210 the database before")};
    Write(m_database, m_identity + "today");
    EXPECT_EQ(AutoBackup::Run(m_database), "");

    const QStringList files = Files();
    // Seven files and the new copy make eight. Four of them are automatic copies of this database
    // and two may stay: today's and the newer one. The copy dated a year ahead goes too, so a
    // wrong clock can't keep it for good.
    EXPECT_EQ(files.size(), 6);
    EXPECT_TRUE(files.contains(newer));
    EXPECT_FALSE(files.contains(older));
    EXPECT_FALSE(files.contains(ahead));
    for (const QString &other : others)
        EXPECT_TRUE(files.contains(other)) << other.toStdString();
}

TEST_F(AutoBackupTest, CopiesOnlyWhatChanged)
{
    Set({});
    Write(m_database, {});
    EXPECT_EQ(AutoBackup::Run(m_database), "");
    EXPECT_TRUE(Files().isEmpty()) << "an empty file is no database";

    Write(m_database, m_identity + "one");
    // Leaving three times with the same content must give one copy only.
    for (int leaving = 0; leaving < 3; ++leaving)
        EXPECT_EQ(AutoBackup::Run(m_database), "");
    EXPECT_EQ(Files().size(), 1);
    Write(m_database, m_identity + "two");
    EXPECT_TRUE(AutoBackup::IsDue(m_database));

    ASSERT_TRUE(AutoBackup::Set("Enable=1;HintWhenBak=1;BackupPath=" + m_backups.path()));
    // Has to be ready before Run, which waits in the question. Closing it without an answer counts
    // as no: there is no copy and no error.
    ModalDriver user{[](QWidget &question) { question.close(); }};
    EXPECT_EQ(AutoBackup::Run(m_database), "");
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Files().size(), 1);
}
