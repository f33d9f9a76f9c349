/*
 * Checks who has to agree before a declaration may go out, and how those persons are invited to do
 * so. The tests put objections, consents and trust into the practice authority with Tell(), ask
 * the notice manager, and compare the "person:state" texts that States() makes of its list. The
 * manager changes the list it is given in place and leaves the outcome in its error info, which
 * has to be read before the next call.
 */
#include "fixtures/ManyPersons.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/Gbk.h"
#include "frame/services/NoticeManager.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"

#include <QFile>

#include <gtest/gtest.h>

namespace {

// Person 7 becomes "310000" followed by "000000000007". The authority files its documents under
// this number.
QString Archive(int person)
{
    return QStringLiteral("310000%1").arg(person, 12, 10, QLatin1Char('0'));
}

// Person 7 becomes "N000007". States() cuts off the letter and reads the rest as a number, which
// gives 7 again.
QString Key(int person)
{
    return QStringLiteral("N%1").arg(person, 6, 10, QLatin1Char('0'));
}

class ConfirmationsTest : public testing::Test {
protected:
    // The authority has to be connected before anybody logs in, so the login waits in an optional
    // until then. Being declared after the authority and the system, it is also destroyed before
    // them.
    ConfirmationsTest()
    {
        authority.Connect(system, 5);
        login.emplace(lkDeclarePassword);
        AddPersons(GlobalKjywrInfo()->KJYWRID(), 60);
    }

    // The document is taken by value because the person's number is added to it; the caller gives
    // only what matters to the case.
    void Tell(const char *kind, int person, QJsonObject document)
    {
        document["zrrdah"] = Archive(person);
        authority.SetDocument(QString::fromLatin1(kind), PracticeLogin::Company + '/' + Archive(person),
                              PracticeLogin::Company, document);
    }

    // "person:state" of everybody who has to agree.
    static QStringList States(const IDeclareConfirmationItems *persons)
    {
        QStringList states;
        for (int index = 0; persons && index < persons->GetCount(); ++index) {
            const IDeclareConfirmationItem *person = persons->GetItem(index);
            states << QString::number(person->NSRID().mid(1).toInt()) + ':' + person->QRZT();
        }
        return states;
    }

    TestSystem system;
    PracticeAuthority authority;
    std::optional<PracticeLogin> login;
    INoticeManager *manager = GetNoticeManager();
    // Taken once, so that the dates written into the documents and the time given to the manager
    // share one instant.
    const QDateTime now = QDateTime::currentDateTime();
};

TEST_F(ConfirmationsTest, KnowWhoHasToAgreeToADeclaration)
{
    const QString reply = now.addDays(-60).toString("yyyy-MM-dd hh:mm:ss");
    const QString before = now.addDays(-70).toString("yyyy-MM-dd hh:mm:ss");
    const QString after = now.addDays(-40).toString("yyyy-MM-dd hh:mm:ss");
    // Persons 5 and 8 are declared without an objection, and 999 has one without being declared;
    // none of the three may appear in the first list.
    for (const int person : {1, 2, 3, 4, 6, 7, 999})
        Tell("objection", person, {{"sssj", before}, {"sshfrq", reply}});
    Tell("consent", 1, {{"qrzt", "2"}, {"qrsj", after}});
    Tell("consent", 2, {{"qrzt", "2"}, {"qrsj", before}}); // doesn't count any more
    Tell("consent", 3, {{"qrzt", "1"}});
    Tell("consent", 4, {{"qrzt", "1"}});
    Tell("consent", 6, {{"qrzt", "3"}, {"qrsj", after}});
    Tell("trusted", 4, {});

    QStringList declared;
    for (int person = 1; person <= 8; ++person)
        declared << Key(person);
    Ref<IDeclareConfirmationItems> persons;
    ASSERT_EQ(manager->QueryZyssQrzt4Declare("202401", declared, persons, now, nullptr), 0);
    // Person 1 agreed after the reply and gets 3. Person 2 agreed before it and falls back to 0,
    // like 7, who was never asked. Person 3 was asked and gets 2. Person 4 was asked too, but is
    // trusted and gets 3.
    EXPECT_EQ(States(persons.Get()), (QStringList{"1:3", "2:0", "3:2", "4:3", "6:1", "7:0"}));
    ASSERT_EQ(manager->GetObjectionAppealData(persons.Get(), nullptr, false), 0);
    // Trust counts only for the declaration: on the same list person 4 goes back from 3 to 2.
    EXPECT_EQ(States(persons.Get()), (QStringList{"1:3", "2:0", "3:2", "4:2", "6:1", "7:0"}));
    EXPECT_EQ(persons->GetItemByZRRDAH(Archive(6))->XM(), "人员000006");

    // At high risk everybody has to, and an agreement needs its time.
    GlobalKjywrInfo()->SetSFMYBMDBZ("2");
    GlobalKjywrInfo()->SetMDSZRQ(now.addDays(1).toString("yyyy-MM-dd hh:mm:ss"));
    ASSERT_EQ(manager->QueryZyssQrzt4Declare("202401", declared, persons, now, nullptr), 0);
    EXPECT_EQ(States(persons.Get()), (QStringList{"1:3", "2:0", "3:2", "4:3", "5:0", "6:1", "7:0", "8:0"}));
    GlobalKjywrInfo()->SetSFQRPL("50");
    ASSERT_EQ(manager->QueryZyssQrzt4Declare("202401", declared, persons, now, nullptr), 0);
    EXPECT_EQ(States(persons.Get()).first(), "1:0");
    // The agreement is 40 days old, so 50 days end in ten days, and it counts from the day after:
    // 50 - 40 + 1 = 11.
    EXPECT_EQ(persons->GetItem(0)->SXRQ(), now.date().addDays(11)) << "he has agreed";
    EXPECT_FALSE(persons->GetItem(1)->SXRQ().isValid()) << "before the reply";

    // Without an answer nobody may think that nobody has to.
    authority.Fail("NO011", {Failure::LostReply});
    EXPECT_EQ(manager->QueryZyssQrzt4Declare("202401", declared, persons, now, nullptr), -1);
    EXPECT_LT(manager->GetErrorInfo()->GetCode(), ecException); // a text for the user
    // An empty declaration is an error, not a list on which nobody has to agree.
    EXPECT_EQ(manager->QueryZyssQrzt4Declare("202401", {}, persons, now, nullptr), -1);
    EXPECT_EQ(manager->GetErrorInfo()->GetMessage(), "参数异常，当前未填写收入。");
}

TEST_F(ConfirmationsTest, InvitePersonsInBatches)
{
    // The call returns 0 even if some or all invitations fail. The outcome is in the states of the
    // returned list, where 2 means invited, and in the error info.
    const auto invite = [&](int from, int to) {
        const Ref<IDeclareConfirmationItems> persons = manager->NewDeclareConfirmationItems();
        for (int person = from; person <= to; ++person) {
            const Ref<IDeclareConfirmationItem> item = manager->NewDeclareConfirmationItem();
            item->SetZRRDAH(Archive(person));
            item->SetNSRID(Key(person));
            item->SetXM(Key(person));
            persons->AddItem(item.Get());
        }
        EXPECT_EQ(manager->SendConfirmationInvitationEx("1", "202401", persons.Get(), now, nullptr), 0);
        return persons;
    };
    EXPECT_EQ(States(invite(1, 4).Get()), (QStringList{"1:2", "2:2", "3:2", "4:2"}));
    EXPECT_EQ(manager->GetErrorInfo()->GetMessage(), "发送成功，请及时通知纳税人进行确认。");

    // Every fifth person is the other company's, and the authority knows none beyond the fiftieth.
    const Ref<IDeclareConfirmationItems> persons = invite(1, 59);
    // The first fifty persons without every fifth are 50 - 10 = 40. The other 19 are 11 multiples
    // of five up to 55 and the 8 remaining persons above fifty.
    EXPECT_EQ(States(persons.Get()).filter(":2").size(), 40);
    ASSERT_EQ(manager->GetErrorInfo()->GetCode(), ecResultFile);
    // With the code ecResultFile the message is no text but the path of a report, written in GBK.
    QFile report(manager->GetErrorInfo()->GetMessage());
    ASSERT_TRUE(report.open(QIODevice::ReadOnly));
    const QString text = FromGbk(report.readAll());
    EXPECT_TRUE(text.contains("本次共对59位纳税人发起确认邀请，其中成功40位，失败19位。")) << qPrintable(text);
    EXPECT_TRUE(text.contains("姓名[N000005]证件号码[]未查询到该人员的信息。")) << qPrintable(text);

    // Refused, but not named: who was asked is open.
    authority.Fail(
        "NO013", {.kind = Failure::OtherReply, .text = R"({"type":"SUCCESS","data":{"cgrs":3,"sbrs":1,"sbqdlb":[]}})"});
    // The reply counts three successes and one failure but names nobody. Marking any of the four
    // as invited could hit the wrong one, so all keep their state and only the numbers are
    // reported.
    EXPECT_EQ(States(invite(1, 4).Get()).filter(":2").size(), 0);
    EXPECT_EQ(manager->GetErrorInfo()->GetMessage(), "本次共对4位纳税人发起确认邀请，其中成功3位，失败1位。");

    authority.Fail("NO013", {Failure::LostReply});
    EXPECT_EQ(States(invite(1, 50).Get()).filter(":2").size(), 0);
    // Without a reply there is nothing to list, so the user gets a plain message and no report
    // file.
    EXPECT_EQ(manager->GetErrorInfo()->GetCode(), ecMessage);
}

} // namespace
