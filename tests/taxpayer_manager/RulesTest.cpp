/*
 * Tests by which rules a person is accepted, asked about or refused, and what is tidied up on the
 * way into the register. A table of single changes to a valid person runs through VerifyByParams
 * and then through Save, which must agree. The other tests cover what a number tells about its
 * holder, old numbers that stay valid while untouched, fields emptied on saving, and a dictionary
 * that can't be read.
 */
#include "PersonsTest.h"
#include "frame/services/CodeDictService.h"

#include <QFile>

namespace {

using Change = std::function<void(INsrItem &)>;

// Sets the WJR fields whatever the type, so the row with type 227 clears two of them again. XB and
// CSNY stay as Lin's number gave them: the 238 row carries 19751109 beside the birthday 1990-03-07
// and is still accepted without a question.
Change Paper(const char *type, const char *number, const char *nationality)
{
    return [=](INsrItem &person) {
        person.SetZZLX(type);
        person.SetZZHM(number);
        person.SetGJ(nationality);
        person.SetWJR_CSGJ("840");
        person.SetWJR_SSSY("10");
        person.SetWJR_SCRJSJ(QDate(2019, 1, 1));
        person.SetWJR_YJLJSJ(QDate(2030, 1, 1));
    };
}

TEST_F(PersonsTest, ChecksNewPersons)
{
    // A missing telephone, a missing hiring date, and NSRZT 1 without a leaving date are each
    // refused in rows of their own; RZSGLX 29 lifts all three demands at once.
    const Change other = [](INsrItem &person) {
        person.SetRZSGLX(29);
        person.SetLXDH({});
        person.SetRZSGRQ({});
        person.SetNSRZT(1);
    };
    // An empty message means acceptance, though a question may still be asked. Some rows sit right
    // at a limit: with hiring on 2020-01-01, leaving on 2019-12-31 is refused and on 2020-01-01
    // accepted. The 16 Chinese characters given as a type 208 number exceed the limit of 30, so
    // each counts for more than one place there. Full-width digits and a space within a resident
    // number are accepted.
    const struct {
        Change change;
        const char *message = ""; // of the refusal
        const char *question = "";
    } cases[] = {
        {[](INsrItem &) {}},
        {[](INsrItem &p) { p.SetXM(" "); }, "人员[姓名]未填写。"},
        {[](INsrItem &p) { p.SetXM("林3"); }, "", "含有数字或特殊字符"},
        {[](INsrItem &p) { p.SetXM(QString(151, u'林')); }, "人员[姓名]长度不能超过150位。"},
        {[](INsrItem &p) { p.SetZZHM(""); }, "人员[证件号码]未填写。"},
        {[](INsrItem &p) { p.SetZZHM("110105199003077010"); }, "校验位"},
        {[](INsrItem &p) { p.SetZZHM("110105900307701"); }, "15位"},
        {[](INsrItem &p) { p.SetZZHM("１１０１０５ 19900307７０１６"); }},
        {[](INsrItem &p) { p.SetGJ("840"); }, "人员[国籍(地区)]与[证件类型]不符。"},
        {[](INsrItem &p) { p.SetGJ("999"); }, "人员[国籍(地区)]未正确填写。"},
        {[](INsrItem &p) { p.SetZZLX("299"); }, "人员[证件类型]未正确选择。"},
        {[](INsrItem &p) { p.SetXB(-1); }, "人员[性别]未填写。"},
        {[](INsrItem &p) { p.SetCSNY(QDate::currentDate()); }, "人员[出生日期]不能大于等于今天。"},
        {[](INsrItem &p) { p.SetLXDH({}); }, "请填写以1开头的11位手机号码。"},
        {[](INsrItem &p) { p.SetRZSGRQ({}); }, "人员[任职受雇从业日期]未填写。"},
        {[](INsrItem &p) { p.SetNSRZT(1); }, "人员[离职日期]未填写。"},
        {[](INsrItem &p) { p.SetNSRZT(1), p.SetLZRQ(QDate(2019, 12, 31)); }, "必须晚于[任职受雇从业日期]"},
        {[](INsrItem &p) { p.SetNSRZT(1), p.SetLZRQ(QDate(2020, 1, 1)); }},
        {other},
        {[](INsrItem &p) { p.SetSFCJ(true); }, "人员[残疾证号]未填写。"},
        {[](INsrItem &p) { p.SetDZYX("a"); }, "人员[电子邮箱]格式不正确。"},
        {[](INsrItem &p) { p.SetLXDZ_QX("310115"); }, "人员[联系地址(省)]未正确填写。"},
        {[](INsrItem &p) { p.SetGRTZBL(Money(101)); }, "必须在0到100之间"},
        {[](INsrItem &p) { p.SetBZ(QString(251, u'x')); }, "人员[备注]长度不能超过250位。"},

        {Paper("237", "810000199003071210", "344")},
        {Paper("237", "810000199003071210", "446"), "人员[国籍(地区)]与[证件类型]不符。"},
        {Paper("237", "110105199003077016", "344"), "前6位应为810000或820000"},
        {Paper("238", "830000197511090033", "158")},
        {Paper("239", "任何", "840")},
        {Paper("208", "P1234567", "344"), "人员[国籍(地区)]与[证件类型]不符。"},
        {Paper("208", "P<1", "840"), "不能包含特殊字符"},
        {Paper("208", "一二三四五六七八九十一二三四五六", "840"), "人员[证件号码]长度不能超过30位。"},
        {Paper("210", "H12345678", "344")},
        {Paper("210", "H1234567", "344"), "", "一般格式不符"},
        {[](INsrItem &p) { Paper("227", "E12345678", "156")(p), p.SetWJR_CSGJ({}), p.SetWJR_SSSY({}); }},
        {[](INsrItem &p) { Paper("208", "P1", "840")(p), p.SetWJR_SSSY({}); }, "人员[涉税事由]未选择。"},
        {[](INsrItem &p) { Paper("208", "P1", "840")(p), p.SetWJR_YJLJSJ(QDate(2018, 1, 1)); },
         "人员[预计离境时间]必须大于[首次入境时间]。"},
        {[](INsrItem &p) { Paper("208", "P1", "840")(p), p.SetWJR_QTZZLX("210"), p.SetWJR_QTZZHM("H12345678"); },
         "人员[其他证件类型]与[证件类型]不符。"},
        {[](INsrItem &p) { Paper("208", "P1", "840")(p), p.SetWJR_QTZZLX("233"); }, "人员[其他证件号码]未填写。"},
        {[](INsrItem &p) { Paper("208", "P1", "840")(p), p.SetWJR_QTZZLX("233"), p.SetWJR_QTZZHM("USA310000000001"); }},
    };
    for (const auto &[change, message, question] : cases) {
        const Ref<INsrItem> person = Person(QStringLiteral("林一"), Lin);
        change(*person);
        QString asked;
        const int result = person->VerifyByParams(asked, QStringLiteral("SAVETYPE=INSERT;"));
        const auto trace = testing::Message()
            << person->ZZLX().toStdString() << ' ' << person->ZZHM().toStdString() << ' ' << message << question;
        // A mere question leaves the result at 0; a refusal gives -1.
        EXPECT_EQ(result, *message ? -1 : 0) << trace << person->ErrorInfo()->GetMessage().toStdString();
        if (*message)
            EXPECT_THAT(person->ErrorInfo()->GetMessage().toStdString(), testing::HasSubstr(message));
        else
            EXPECT_EQ(asked.isEmpty(), !*question) << trace << asked.toStdString();
        // Any text contains the empty one, so this demands something only in rows that name a
        // question.
        EXPECT_THAT(asked.toStdString(), testing::HasSubstr(question));
        EXPECT_EQ(Save({person}), result) << trace << "; the register decides alike";
        // An accepted person has to go again, or the next row with Lin's number would change this
        // record instead of inserting one.
        if (result == 0) {
            const Ref<INsrItem> stored = Manager()->FindNsrByID(person->NSRID());
            ASSERT_TRUE(stored);
            EXPECT_EQ(Save({stored}, "SAVETYPE=DELETE;"), 0) << Message().toStdString();
        }
    }
}

TEST_F(PersonsTest, ReadsResidentNumbers)
{
    const Ref<INsrItem> man = Person(QStringLiteral("林一"), Lin);
    // Digits 7 to 14 are 19900307, the birthday; the 17th is 1, and an odd digit gives XB 1.
    EXPECT_EQ(man->CSNY(), QDate(1990, 3, 7));
    EXPECT_EQ(man->XB(), 1);

    const Ref<INsrItem> boy = Person(QStringLiteral("林二"), Lin);
    // 20000229 is a leap day, and the 17th digit, 3, is odd again. The small x reads as X after
    // saving.
    boy->SetZZHM(QStringLiteral("31011520000229003x"));
    boy->DeriveFromProp(QStringLiteral("ZZHM"));
    ASSERT_EQ(Save({boy}), 0) << Message().toStdString();
    EXPECT_EQ(boy->ZZHM(), QStringLiteral("31011520000229003X"));
    EXPECT_EQ(boy->CSNY(), QDate(2000, 2, 29));
    EXPECT_EQ(boy->XB(), 1);

    const Ref<INsrItem> resident = Person(QStringLiteral("何四"), Lin);
    Paper("238", "830000197511090033", "158")(*resident);
    resident->SetXB(2);
    resident->SetCSNY(QDate(1980, 1, 1));
    // The number says 1975-11-09, yet the date set by hand stays.
    resident->DeriveFromProp(QStringLiteral("ZZHM"));
    EXPECT_EQ(resident->CSNY(), QDate(1980, 1, 1)) << "only a resident card tells";
}

// Rules that are younger than a person's record don't stand in the way of a new telephone.
TEST_F(PersonsTest, LeavesStoredDocumentsAlone)
{
    const Ref<INsrItem> person = Person(QStringLiteral("林一"), Lin);
    ASSERT_EQ(Save({person}), 0);
    // This is the register's own record, so the 15-digit number gets in without a check, as if it
    // had been stored long ago.
    INsrItem *const stored = Manager()->FindNsrByID(person->NSRID());
    stored->SetZZHM(QStringLiteral("110105900307701"));
    // The number now equals the stored one and only DZYX will differ, so the rule against 15
    // digits does not apply.
    person->AssignFrom(stored);
    person->SetDZYX(QStringLiteral("lin@example.com"));
    QString question;
    EXPECT_EQ(person->VerifyByParams(question, QStringLiteral("SAVETYPE=UPDATE;")), 0);
    EXPECT_EQ(Save({person}, "SAVETYPE=UPDATE;"), 0) << Message().toStdString();

    // One digit differs from the stored number, so the rule applies again. Save refuses it even
    // without COL_USERCHANGE.
    person->SetZZHM(QStringLiteral("110105900307702"));
    EXPECT_EQ(person->VerifyByParams(question, QStringLiteral("SAVETYPE=UPDATE;COL_USERCHANGE=ZZHM;")), -1);
    EXPECT_EQ(Save({person}, "SAVETYPE=UPDATE;"), -1);
}

TEST_F(PersonsTest, EmptiesWhatDoesNotBelongToThePerson)
{
    const Ref<INsrItem> person = Person(QStringLiteral("林一"), Lin);
    person->SetWJR_SSSY(QStringLiteral("10"));
    person->SetCJZH(QStringLiteral("C1"));
    person->SetRZNDJYQK(QStringLiteral("01")); // hired too early for it
    person->SetHJSZD_SHENG(QStringLiteral("310000"));
    const Ref<INsrItem> foreigner = Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"));
    foreigner->SetHJSZD_SHENG(QStringLiteral("310000"));
    foreigner->SetWJR_XM(QStringLiteral("史密斯"));
    ASSERT_EQ(Save({person, foreigner}), 0) << Message().toStdString();
    // Makes the manager read the persons again, so the test sees what was stored and not what was
    // left in memory.
    Manager()->ReSet();
    const INsrItem *const stored = Manager()->FindNsrByID(person->NSRID());
    // The sum is empty only if all three are. CJZH goes because SFCJ was not set.
    EXPECT_EQ(stored->WJR_SSSY() + stored->CJZH() + stored->RZNDJYQK(), QString());
    EXPECT_EQ(stored->HJSZD_SHENG(), QStringLiteral("310000"));
    const INsrItem *const smith = Manager()->FindNsrByID(foreigner->NSRID());
    EXPECT_EQ(smith->HJSZD_SHENG(), QString());
    EXPECT_EQ(smith->WJR_XM(), QStringLiteral("史密斯"));
}

TEST_F(PersonsTest, DoesNotBlameTheUserForADamagedDictionary)
{
    // The file has to be replaced before UpdateDict. The outcome of that call is ignored, because
    // the check of the person must report the trouble by itself.
    m_system.ReplaceData(QStringLiteral("Configs/gjhdqGz.dat"), "damaged");
    (void)GetGJDQCodeDict()->UpdateDict(0);
    QString question;
    const Ref<INsrItem> person = Person(QStringLiteral("林一"), Lin);
    EXPECT_EQ(person->VerifyByParams(question, {}), -1);
    EXPECT_EQ(person->ErrorInfo()->GetMessage(), GetGJDQCodeDict()->GetErrorInfo()->GetMessage());
    // Two empty messages would be equal too.
    EXPECT_FALSE(person->ErrorInfo()->GetMessage().isEmpty());
}

} // namespace
