/*
 * Tests how notices get from the authority into the local table and out of it again. Send() puts a
 * notice at the authority, GetNotices() fetches and stores, and Titles() reads only what is
 * stored, so a test has to fetch before it looks. The cases cover lost replies, read marks,
 * searches, a second thread that writes during a transaction, and a row that the database refuses.
 * Two notices come with the authority itself and are part of the counts.
 */
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NoticeManager.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/messages/INoticeInfo.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

class NoticesTest : public testing::Test {
protected:
    NoticesTest()
    {
        m_authority.Connect(m_system, 5);
        m_login.emplace(lkDeclarePassword);
    }

    // Without a condition the query stays as created and finds all stored notices. A condition
    // narrows it before it is run.
    static QStringList Titles(const std::function<void(INoticeQuery &)> &condition = [](INoticeQuery &) {})
    {
        const Ref<INoticeQuery> query = GetNoticeManager()->NewNoticeQuery();
        condition(*query);
        Ref<INoticeInfos> infos;
        EXPECT_EQ(GetNoticeManager()->LoadNotices(query.Get(), infos), 0);
        QStringList titles;
        for (int index = 0; infos && index < infos->Count(); ++index)
            titles << infos->Get(index)->BT();
        return titles;
    }

    void Send(int number, const char *type, const QString &title, const QJsonObject &extra = {})
    {
        const QDateTime time = QDateTime::currentDateTime().addSecs(60 + number); // after those of the beginning
        // The number makes the identity: 1 gives the key "901" and the xxid 901. Sending the same
        // number again therefore replaces the notice instead of adding one.
        m_authority.SetDocument(QStringLiteral("notice"), QStringLiteral("90%1").arg(number), PracticeLogin::Company,
                                {{"xxid", 900 + number},
                                 {"xxlx", type},
                                 {"xxbt", title},
                                 {"xxnr", QString::fromLatin1(QByteArray("内容").toBase64())},
                                 {"xxfssj", time.toString(QStringLiteral("yyyy-MM-dd hh:mm:ss"))},
                                 {"ywkzzd", extra}});
    }

    TestSystem m_system;
    PracticeAuthority m_authority;
    std::optional<PracticeLogin> m_login;
};

TEST_F(NoticesTest, ComeFromTheAuthorityAndKeepTheirReadState)
{
    INoticeManager *manager = GetNoticeManager();
    Send(1, "ZYSS", QStringLiteral("申诉100%_"));
    Send(2, "FXTS", QStringLiteral("过期"), {{"_expireTime", "2020-01-01 00:00:00"}});
    m_authority.Fail(QStringLiteral("NO003"), {Failure::LostReply});
    // A failed fetch still returns 0; that nothing came is told only by the error info.
    EXPECT_EQ(manager->GetNotices({}), 0);
    EXPECT_EQ(manager->GetErrorInfo()->GetMessage(), QStringLiteral("没有连接到税务局，请检查网络后重试。"));
    EXPECT_EQ(manager->MarkCurrentNoticeRead(), 0); // none has been opened
    EXPECT_EQ(Titles().size(), 0);

    ASSERT_EQ(manager->GetNotices({}), 0);
    EXPECT_EQ(Titles().size(), 3); // all but the expired warning
    EXPECT_EQ(Titles().first(), QStringLiteral("申诉100%_"));
    EXPECT_EQ(manager->UpdateXHDState(), 3);
    EXPECT_EQ(Titles([](INoticeQuery &query) { query.SetXXLXList(QStringLiteral("ZYSS;FXTS")); }).size(), 2);
    // Percent sign and underscore are wildcards in an SQL LIKE and must be searched as plain
    // characters here. The quote in the next search must not end the literal, and its underscore
    // must not match any character.
    EXPECT_EQ(Titles([](INoticeQuery &query) { query.SetXXBT(QStringLiteral("0%_")); }).size(), 1);
    EXPECT_EQ(Titles([](INoticeQuery &query) { query.SetXXBT(QStringLiteral("'_")); }).size(), 0);

    ASSERT_EQ(manager->MarkedNoticeRead(), 0);
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    ASSERT_TRUE(command->Execute(QStringLiteral("UPDATE MSG_TZGGXXB SET FBGXSJ='2020-01-01 00:00:00'"))); // ask for all
    Send(1, "ZYSS", QStringLiteral("申诉已更新"));
    ASSERT_EQ(manager->GetNotices({}), 0);
    EXPECT_EQ(Titles([](INoticeQuery &query) { query.SetISREAD(QStringLiteral("0")); }).first(),
              QStringLiteral("申诉已更新"));
    // The replaced notice counts as unread although the notices were marked before it came. The
    // total stays at 3, because its number was known already.
    EXPECT_EQ(manager->UpdateXHDState(), 2);
    EXPECT_EQ(Titles().size(), 3);
}

TEST_F(NoticesTest, AreKeptWhenTheUserUndoesSomethingElseMeanwhile)
{
    // Held in an optional so that the test can end it at a chosen moment. It is never committed,
    // so its end undoes what belongs to it, and the notices fetched meanwhile must not.
    std::optional<Transaction> undone(std::in_place, GlobalDKDJMechanism());
    std::thread news([] { EXPECT_EQ(GetNoticeManager()->GetNotices({}), 0); });
    std::this_thread::sleep_for(std::chrono::milliseconds(300)); // by now it waits to write
    EXPECT_EQ(GetNoticeManager()->UpdateXHDState(), 0) << "the window doesn't wait with it";
    // This has to come before join(): the thread waits for the transaction, and waiting for the
    // thread first would never end.
    undone.reset();
    news.join();
    EXPECT_EQ(Titles().size(), 2);
}

TEST_F(NoticesTest, AreKeptWithoutTheOneThatCannotBeWritten)
{
    INoticeManager *manager = GetNoticeManager();
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // Lets the database refuse one row and no other. FAIL stops the statement in SQLite without
    // rolling back what was written before it.
    ASSERT_TRUE(command->Execute(QStringLiteral("CREATE TRIGGER REFUSE BEFORE INSERT ON MSG_TZGGXXB WHEN NEW.BT='坏'"
                                                " BEGIN SELECT RAISE(FAIL,'no'); END")));
    Send(1, "ZYSS", QStringLiteral("坏"));
    Send(2, "ZYSS", QStringLiteral("好"));
    EXPECT_EQ(manager->GetNotices({}), 0) << "one bad message doesn't keep the list shut";
    EXPECT_EQ(Titles().size(), 3);

    const Ref<INoticeInfos> notices = manager->NewNoticeInfos();
    // The refused one stands in the middle, so the test also shows that saving goes on after it.
    for (const char *title : {"一", "坏", "二"}) {
        const Ref<INoticeInfo> notice = manager->NewNoticeInfo();
        notice->SetID(notices->Count() + 1);
        notice->SetBT(QString::fromUtf8(title));
        notices->Add(notice.Get());
    }
    // Unlike GetNotices, a direct save reports the refused row. The two others are kept
    // nevertheless: 3 + 2 = 5.
    EXPECT_EQ(manager->SaveNotices(notices.Get()), -1);
    EXPECT_EQ(manager->GetErrorInfo()->GetCode(), ecDatabase);
    EXPECT_EQ(manager->GetErrorInfo()->GetMessage(), QStringLiteral("执行数据库操作失败，请联系主管税务机关。"));
    EXPECT_EQ(Titles().size(), 5);
}

} // namespace
