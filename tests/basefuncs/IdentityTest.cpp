#include "basefuncs/core/Identity.h"

#include <gtest/gtest.h>

using namespace Base;

TEST(IdentityTest, ChecksInOrderAndSaysWhatIsWrong)
{
    const struct {
        const char *number;
        int result;
        const char *message;
    } cases[] = {
        {"11010519491231002X", 0, ""},
        {"11010519491231002x", 0, ""},
        {"110105194912310", -1, "15位身份证不允许保存，请升级为18位身份证。"},
        {"11010519491231002", -1, "身份证号不是18位(实际位数:17)。"},
        {"", -1, "身份证号不是18位(实际位数:0)。"},
        {"11010517491231002X", -1, "身份证号码中的出生年份不正确(1749)"},
        {"1101051a491231002X", -1, "身份证号码无效"},
        {"11010519491331002X", -1, "身份证号码无效:月份必须在01-12之间(13)"},
        {"110105200102290021", -1, "身份证号码无效:日期无效,不能为零或超出当月最大值(29)"},
        {"110105194904310021", -1, "身份证号码无效:日期无效,不能为零或超出当月最大值(31)"},
        {"110105194904000021", -1, "身份证号码无效:日期无效,不能为零或超出当月最大值(00)"},
        {"11010519491231002Y", -1, "身份证号最后1位应为数字或X，您输入的身份证号码为【11010519491231002Y】，请检查。"},
        {"11a10519491231002X", -1, "身份证号码无效:身份证前17位必须为数字。"},
        {"110105194912310021", 1, "身份证号码无效:校验位(第18位)错:(110105194912310021)"},
        {"110105200002290029", 1, "身份证号码无效:校验位(第18位)错:(110105200002290029)"},
    };
    for (const auto &c : cases) {
        QString message = "before";
        EXPECT_EQ(CheckIDCard(c.number, message), c.result) << c.number;
        EXPECT_EQ(message, c.message);
    }
}

TEST(IdentityTest, ConvertsBetweenOldAndNewNumbers)
{
    QString message;
    const QString number = IDCard15To18("110105491231002");
    EXPECT_EQ(number, "11010519491231002X");
    EXPECT_EQ(CheckIDCard(number, message), 0);
    EXPECT_EQ(IDCard18To15(number), "110105491231002");
    EXPECT_EQ(IDCard15To18("11010549123100a"), "");
    EXPECT_EQ(IDCard15To18(number), "");
    EXPECT_EQ(IDCard18To15("11010519491231002"), "");
    for (const QString &one : {number, QString("110105491231002")}) {
        EXPECT_EQ(IDCardBirthDate(one), "1949-12-31");
        EXPECT_EQ(IDCardSex(one), 2);
    }
    EXPECT_EQ(IDCardSex("11010519491231001X"), 1);
    EXPECT_EQ(IDCardSex("1101051949123100XX"), -1);
    EXPECT_EQ(IDCardSex(""), -1);
}

TEST(IdentityTest, TellsAddressesAndNumbers)
{
    for (const char *good : {"", "a@b.cn", "a.b@c", "a-b_c.d@mail.example.cn", ".a@b.c"})
        EXPECT_TRUE(IsEmail(good)) << good;
    for (const char *bad : {"a", "a@b", "@b.c", "a@b@c.d", "a@b..", "a@.", "-a@b.c", "a b@c.d", "张@b.c", "a.b@"})
        EXPECT_FALSE(IsEmail(bad)) << bad;
    EXPECT_TRUE(IsMobileNo("13800138000"));
    for (const char *bad : {"138001380001", "23800138000", "1380013800a", ""})
        EXPECT_FALSE(IsMobileNo(bad)) << bad;
}
