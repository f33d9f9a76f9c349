/*
 * Checks two ways of turning a text into a storable form and back. EncryptString gives varying
 * results for one text, so it is tested by round trips, while EncryptStrDES takes a key and is
 * also held to a fixed result. Input that cannot be read back gives an empty text instead of an
 * exception.
 */
#include "basefuncs/core/StringCiphers.h"

#include <QSet>

#include <gtest/gtest.h>

using namespace Base;

TEST(StringCiphersTest, ScrambledTextsComeBack)
{
    // The 127 ASCII characters from 1 to 127, control characters included; repeated 12 times they
    // make a long text of 1524.
    QString all;
    for (ushort c = 1; c < 0x80; ++c)
        all += QChar(c);
    for (const QString &text :
         {QString("a"), QString("p@ss;word"), QString("张三的账户 6222"), all, all.repeated(12)}) {
        QSet<QString> forms;
        for (int i = 0; i < 200; ++i) {
            const QString scrambled = EncryptString(text);
            ASSERT_EQ(DecryptString(scrambled), text);
            // The result has to be printable ASCII without blanks, whatever the text contains.
            ASSERT_TRUE(std::all_of(scrambled.begin(), scrambled.end(), [](QChar c) { return c > ' ' && c < '\x7f'; }));
            forms += scrambled;
        }
        // Chance decides the forms, so the test asks for clearly more than a few among 200 and not
        // for an exact number.
        EXPECT_GT(forms.size(), 20);
    }
    EXPECT_FALSE(EncryptString("").isEmpty());
    for (const char *bad : {"", "a", "张三", "password", "\"\"\"\"\"\"", "777777777"})
        EXPECT_EQ(DecryptString(bad), "") << bad;
}

// Stored passwords were written by earlier versions of the program.
TEST(StringCiphersTest, ReadsWhatIsStored)
{
    // These literals fix the stored format: a change that merely keeps the round trips working
    // would still fail here.
    EXPECT_EQ(DecryptString("`[(329k9-IeW[u]A[d/Pd%*l3b(i}-P_2/n,Xn0?vVmq,"), "Telquin 2024, 张三");
    EXPECT_EQ(EncryptStrDES("SBZT=1;张三", "K4%&!r?*=tw"),
              "MTMzMzMyMUMyNEJBNzgxMTBGNDFGOTg0M0VDQjMwM0NfLFNbdzj2hMXI/Q==");
}

TEST(StringCiphersTest, EncipheredTextsAreChecked)
{
    const QString key = "K4%&!r?*=tw";
    const QString text = EncryptStrDES("some text of 张三", key);
    EXPECT_EQ(DecryptStrDES(text, key), "some text of 张三");
    QString changed = text;
    // Choosing between two letters makes sure that the character really changes, whatever it was.
    changed[50] = changed[50] == 'A' ? 'B' : 'A';
    EXPECT_EQ(DecryptStrDES(changed, key), "");
    EXPECT_EQ(DecryptStrDES(text.chopped(1), key), "");
    EXPECT_EQ(EncryptStrDES("", key), "");
    EXPECT_EQ(DecryptStrDES("", key), "");
}
