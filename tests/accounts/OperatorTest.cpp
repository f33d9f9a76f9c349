/*
 * Checks the operator's own data, the local password and the lock after wrong tries, without any
 * tax authority. The lock is tested without waiting: the tests rewrite the stored times in the
 * user configuration and look at how many seconds the operator manager then reports.
 */
#include "Office.h"
#include "frame/services/PlatformManager.h"
#include "interfaces/globals/IUserConfig.h"

#include <QDateTime>
#include <QFileInfo>

namespace {

class OperatorTest : public testing::Test {
protected:
    static void Set(const char *key, const QString &value)
    {
        GlobalUserConfig()->WriteValue(QStringLiteral("PassWordWait"), QString::fromLatin1(key), value);
    }
    static QString Value(const char *key)
    {
        return GlobalUserConfig()->ReadValue(QStringLiteral("PassWordWait"), QString::fromLatin1(key), {});
    }

    const QString m_password = QStringLiteral("Local#2024");
    // Built in place together with the fixture, so the tests can use it without checking.
    std::optional<TestSystem> m_system{std::in_place};
};

TEST_F(OperatorTest, DataAndPasswordAreCheckedAndKept)
{
    ICZYManager *operators = GetCZYManager();
    // The field is the one that Verify should name, empty if all is well. The second number has
    // only 10 digits, the third has 11 characters but ends in a letter.
    const struct {
        const char *name;
        const char *mobile;
        const char *field;
    } people[] = {
        {" ", "13800138000", "XM"}, {"王", "1380013800", "SJ"}, {"王", "1380013800a", "SJ"}, {"王", "13800138000", ""}};
    for (const auto &person : people) {
        operators->SetName(QString::fromUtf8(person.name));
        operators->SetMobile(QString::fromUtf8(person.mobile));
        QString field;
        EXPECT_EQ(operators->Verify(field) == 0, *person.field == 0);
        EXPECT_EQ(field, QString::fromLatin1(person.field));
    }
    // Too short, of one kind of character only, 21 characters long, or with Chinese characters;
    // Local#2024 avoids all of these.
    for (const char *weak :
         {"", "abc12#", "onlyletters", "1234567890", "########", "abcdefghij1234567890x", "含中文的密码12345"})
        EXPECT_NE(operators->CheckPasswordRule(QString::fromUtf8(weak)), 0) << weak;
    EXPECT_EQ(operators->CheckPasswordRule(m_password), 0);

    EXPECT_FALSE(operators->HasPassword());
    ASSERT_EQ(operators->SetPassword(m_password), 0);
    operators->SetRememberPassword(true);
    EXPECT_EQ(operators->VerifyLogin(m_password), 0);
    ASSERT_EQ(operators->Save(), 0) << qPrintable(operators->ErrorInfo()->GetMessage());
    // The mask drops Qt's separate owner bits and leaves those for user, group and others.
    // Expected is 0x600, read and write for the user, so any right for group or others fails.
    for (const char *file : {"/operator.json", "/user.key"})
        EXPECT_EQ(QFileInfo(m_system->User() + QLatin1String(file)).permissions() & 0xfff,
                  (QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser) & 0xfff)
            << file;
    EXPECT_EQ(GetPlatformManager()->DecodePassword(operators->RememberedPassword()), m_password);
    EXPECT_EQ(GetPlatformManager()->DecodePassword(QStringLiteral("AAAA")), QString());
    operators->SetRememberPassword(false);
    ASSERT_EQ(operators->Save(), 0);
    EXPECT_EQ(operators->RememberedPassword(), QString());
    ASSERT_EQ(operators->SetPassword({}), 0);
    EXPECT_FALSE(operators->HasPassword());
    // Without a password even the empty one isn't accepted.
    EXPECT_NE(operators->VerifyPassword({}), 0);
}

// Or a register that can't be read would let everybody set a new password.
TEST_F(OperatorTest, NobodyIsVerifiedWithoutTheRegister)
{
    ASSERT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(QStringLiteral("DROP TABLE KRV_NSRJCXXZB")));
    EXPECT_NE(GetCZYManager()->VerifyPersons({}), 0);
}

TEST_F(OperatorTest, FiveWrongTriesLockWhateverTheClockSays)
{
    ICZYManager *operators = GetCZYManager();
    ASSERT_EQ(operators->SetPassword(m_password), 0);
    // Four of the five tries. If VerifyPassword counted as well, the second round would find 2
    // left instead of 3.
    for (int left = 4; left >= 1; --left) {
        EXPECT_EQ(operators->VerifyLogin(QStringLiteral("wrong")), -1);
        EXPECT_EQ(operators->TriesLeft(), left);
        EXPECT_EQ(operators->VerifyPassword(QStringLiteral("wrong")), -1); // settings pages only compare
    }
    EXPECT_EQ(operators->LockSeconds(), 0);
    EXPECT_EQ(operators->VerifyLogin(QStringLiteral("wrong")), -1);
    EXPECT_EQ(operators->TriesLeft(), 0);
    EXPECT_GT(operators->LockSeconds(), 290);

    // A day back or ahead on the calendar neither shortens the lock nor lets the right password
    // in.
    for (const int days : {-1, 1}) { // what another clock would have written
        Set("LastWrongTime", QDateTime::currentDateTime().addDays(days).toString(Qt::ISODate));
        EXPECT_GT(operators->LockSeconds(), 290);
        EXPECT_EQ(operators->VerifyLogin(m_password), -1);
    }
    // Lowering the stored reading by 100 has the effect of 100 seconds passing: of about 300 at
    // most 200 remain. Another 200 ends the lock and gives back all five tries.
    Set("MachineSeconds", QString::number(Value("MachineSeconds").toLongLong() - 100));
    EXPECT_LE(operators->LockSeconds(), 200);
    Set("MachineSeconds", QString::number(Value("MachineSeconds").toLongLong() - 200));
    EXPECT_EQ(operators->LockSeconds(), 0);
    EXPECT_EQ(operators->TriesLeft(), 5);
    EXPECT_EQ(operators->VerifyLogin(m_password), 0);

    for (int tries = 0; tries < 5; ++tries)
        EXPECT_EQ(operators->VerifyLogin(QStringLiteral("wrong")), -1);
    EXPECT_GT(operators->LockSeconds(), 290);
    // A new password lifts a lock that is still running.
    ASSERT_EQ(operators->SetPassword(QStringLiteral("Reset#2024")), 0); // by who has named three persons
    EXPECT_EQ(operators->LockSeconds(), 0);
}

} // namespace
