/*
 * Tests the global hub and the services reached through it: start and failed start, values seen by
 * threads, sub-application folders, the user log, database error handling and stored companies.
 * Each test has its own test system, and the hub is expected to be started by the time the test
 * body runs. Tests change state through the objects the hub hands out, then read it back through
 * the same objects or with a query on the database.
 */
#include "fixtures/ModalDriver.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/Error.h"
#include "frame/ForThread.h"
#include "frame/Module.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfos.h"
#include "interfaces/globals/INetManager.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QDir>
#include <QSemaphore>
#include <QThread>

#include <atomic>

#include <gtest/gtest.h>

namespace {

class HubTest : public testing::Test {
protected:
    // Must stay above m_hub: members are built in order of declaration, so the system exists
    // before the hub is asked for.
    TestSystem m_system;
    IGlobalVars *m_hub = GetGlobalVars();
};

TEST_F(HubTest, Starts)
{
    EXPECT_TRUE(m_hub->GetInited());
    EXPECT_FALSE(m_hub->GetIniting());
    EXPECT_EQ(m_hub->GetStartType(), "0");
    EXPECT_EQ(m_hub->GetRunFlag(), 3);
    EXPECT_EQ(m_hub->GetCurAppMechanism(), m_hub->GetDKDJMechanism());
    EXPECT_EQ(m_hub->GetKjywrInfo()->BZ(), "UnLocalInit");
    // These compare pointers, not contents: the two managers must be separate objects, while the
    // shared query must be the same object on each call.
    EXPECT_NE(m_hub->GetNetManager(), m_hub->GetNetManager2());
    EXPECT_NE(m_hub->GetJsonHttpClient(), m_hub->GetCloudHttpClient());
    EXPECT_EQ(m_hub->GetSharedQuery(), m_hub->GetSharedQuery());
    EXPECT_EQ(GetServiceFactory()->SharedValues()->Value("CommEncryptType"), "1");
}

// The home page asks the tax authority on threads of its own while the user changes the month.
TEST_F(HubTest, ThreadsKeepTheCompanyAndMonthTheyBeganWith)
{
    m_hub->GetKjywrInfo()->SetDJXH("10110000000000000001");
    m_hub->GetSystemBusinessInfo()->SetSDYF("202601");
    QSemaphore started;
    std::atomic<int> changes = 0;
    // Needs no atomic: only the worker writes it while running, and the test reads it after wait()
    // has returned.
    bool isSame = true;
    const std::unique_ptr<QThread> thread(QThread::create(ForThread([&] {
        // Goes on past 20000 rounds until 100 changes were made, so reads surely overlap with
        // writes, however the threads are scheduled.
        for (int round = 0; round < 20000 || changes < 100; ++round) {
            isSame = isSame && GetGlobalVars()->GetSystemBusinessInfo()->SDYF() == u"202601"
                && GetGlobalVars()->GetKjywrInfo()->DJXH() == u"10110000000000000001";
            if (round == 0)
                started.release();
        }
    })));
    thread->start();
    // Waits until the worker has read both values once, so no change can come before its first
    // round.
    started.acquire();
    for (int round = 0; !thread->isFinished(); ++round) {
        // Gives 202602 to 202609 and never 202601, so a month leaking into the worker is always
        // noticed.
        m_hub->GetSystemBusinessInfo()->SetSDYF(QString::number(202602 + round % 8));
        m_hub->GetKjywrInfo()->SetDJXH(QString::number(round));
        ++changes;
    }
    thread->wait();
    EXPECT_TRUE(isSame);
    EXPECT_NE(m_hub->GetSystemBusinessInfo()->SDYF(), "202601");
}

TEST_F(HubTest, EverySubApplicationHasItsOwnDescriptor)
{
    const ISubAppInfo *business = m_hub->GetSubAppInfo95();
    EXPECT_EQ(m_hub->GetSubAppInfoB2()->Code(), "B2");
    EXPECT_EQ(business->Code(), "95");
    EXPECT_EQ(business->ShortName(), "生产经营所得");
    EXPECT_EQ(business->ProductCode(), "95");
    EXPECT_EQ(business->DataPath(), m_system.User() + "/95/Data/");
    EXPECT_TRUE(business->Enable());
    EXPECT_EQ(business->DKDJPath(), m_hub->GetDKDJSubAppInfo()->Path());
    EXPECT_EQ(m_hub->GetCurSubAppInfo(), m_hub->GetDKDJSubAppInfo());
}

TEST_F(HubTest, TemporaryFilesGoAtStartAndNeverLater)
{
    // Made before this test first asks for the 95 descriptor, whose temporary folder must then be
    // found empty.
    QDir old(m_system.User() + "/95/temp/sub"); // of the last run
    ASSERT_TRUE(old.mkpath("."));
    EXPECT_TRUE(QDir(m_hub->GetSubAppInfo95()->TempPath()).isEmpty());

    ISubAppInfo *application = m_hub->GetDKDJSubAppInfo();
    const QString name = application->MakeTempFileName(".xml", "sub");
    QFile file(name);
    // Opening for writing creates the file on disk; its survival shows that the updates below did
    // not empty the folder.
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    EXPECT_EQ(application->UpdateByAppCode("57", {}), 0); // the same folder by another code
    EXPECT_EQ(application->UpdateByAppCode({}, {}), -1); // has no folder, so nothing is emptied either
    EXPECT_TRUE(file.exists());
    // The failed update must leave the code of the one before it in place.
    EXPECT_EQ(application->Code(), "57");
}

TEST_F(HubTest, TellsWhyItCannotStart)
{
    IPlatformManager *platform = m_hub->GetPlatformManager();
    // Closed first, since an open database file can keep its folder from being removed on Windows,
    // and so that Init has to open it anew.
    m_hub->GetDKDJMechanism()->Database()->SetOpen(false);
    QDir(platform->SubAppPath("M9") + "Data").removeRecursively();
    QFile blocker(platform->SubAppPath("M9") + "Data"); // a file where the folder should be
    ASSERT_TRUE(blocker.open(QIODevice::WriteOnly));
    // The hub had already started, so a failed Init must also take back the inited state, and must
    // not leave the initing state set.
    EXPECT_EQ(m_hub->Init("STARTTYPE=;"), -1);
    EXPECT_EQ(m_hub->GetErrorInfo()->GetCode(), 2000001);
    EXPECT_EQ(m_hub->GetErrorInfo()->GetMessage(),
              "连接代扣代缴数据库失败！数据文件无法打开，请检查文件权限和磁盘后重试。");
    EXPECT_FALSE(m_hub->GetInited());
    EXPECT_FALSE(m_hub->GetIniting());
}

TEST_F(HubTest, LogsWhatTheUserDid)
{
    PracticeAuthority authority;
    authority.Connect(m_system);
    const PracticeLogin login(lkAccount);
    // Stops here if nobody is logged in, as the later comparison of user names would then prove
    // little.
    ASSERT_NE(GetIdentityManager()->Name(), "");
    // The quotes are deliberate: the text must reach the table unchanged, which fails if it is
    // pasted into a quoted SQL literal.
    m_hub->WriteDKDJLog("导入'张三'的收入");
    const Ref<IDBQuery> query = m_hub->GetDKDJMechanism()->NewQuery();
    ASSERT_TRUE(query->Open("SELECT * FROM RZB"));
    ASSERT_EQ(query->RecordCount(), 1);
    EXPECT_EQ(query->Record()->Value("CZNR")->AsText(), "导入'张三'的收入");
    EXPECT_EQ(query->Record()->Value("YHM")->AsText(), GetIdentityManager()->Name());
    EXPECT_EQ(query->Record()->Value("KJYWRID")->AsInteger(), m_hub->GetKjywrInfo()->KJYWRID());
    EXPECT_LT(query->Record()->Value("CZSJ")->AsDateTime().secsTo(QDateTime::currentDateTime()), 60);
}

TEST_F(HubTest, DatabaseFailuresGoToTheirHandler)
{
    // Static, so the handler can count without capturing anything; reset below because it outlives
    // a single run of the test.
    static int calls;
    calls = 0;
    const QString failure = "保存出错：执行数据库操作失败，请重试。";
    m_hub->SetDBErrorHandler([](QString &, int) {
        ++calls;
        GlobalUIService()->ShowInfo("执行数据库操作失败"); // a second one while the first is handled
    });
    ModalDriver user{[](QWidget &box) { box.close(); }, [](QWidget &box) { box.close(); }};
    GlobalUIService()->ShowInfo(failure);
    EXPECT_EQ(calls, 1);
    // The same text as a warning must leave the count at 1: only ShowInfo passes it to the
    // handler.
    GlobalUIService()->ShowWarning(failure);
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(user.Done());

    // The handler now leaves by an exception, which must reach the caller. Whatever marks a
    // failure as being handled has to be lifted on that way out too, or the second call would not
    // throw.
    m_hub->SetDBErrorHandler([](QString &, int) { throw Error("x"); });
    EXPECT_THROW(GlobalUIService()->ShowInfo(failure), Error);
    EXPECT_THROW(GlobalUIService()->ShowInfo(failure), Error); // not taken for a second one
}

TEST_F(HubTest, KeepsCompaniesAndTheirRules)
{
    ICompanyStore *store = GetCompanyStore();
    EXPECT_EQ(m_hub->DoCheckDKDJReged(""), 3);
    const auto save = [&](const char *code, int position) {
        Ref<IKjywrInfo> company = m_hub->NewKjywrInfo();
        company->SetKJYWRBM(code);
        // Differs from the code by its "T", so the checks below can tell which of the two is
        // looked up: "T一" gives 0, while "一" gives 3.
        company->SetSWDJZH(QString("T") + code);
        company->SetCINDEX(position);
        company->SetGSGBZE(Money::FromCount(1005000));
        // A leap day with a time of day, so a store that loses either is noticed when the record
        // is loaded.
        company->SetDJRQ(QDateTime(QDate(2020, 2, 29), QTime(1, 2, 3)));
        EXPECT_TRUE(store->Save(company.Get())) << store->ErrorInfo()->GetMessage().toStdString();
        return company;
    };
    // Saved first but with position 2, so the order of the list must come from the position and
    // not from the order of saving.
    const Ref<IKjywrInfo> second = save("二", 2);
    const Ref<IKjywrInfo> first = save("一", 1);
    EXPECT_NE(first->KJYWRID(), second->KJYWRID());
    EXPECT_EQ(m_hub->DoCheckDKDJReged("T一"), 0);
    EXPECT_EQ(m_hub->DoCheckDKDJReged("一"), 3);
    // Has to be compared as plain text; as part of the statement its quote would end the literal
    // and the condition would hold for every row.
    EXPECT_EQ(m_hub->DoCheckDKDJReged("' OR 1=1 --"), 3);

    // A company with this flag off is left out of Load, which then returns one entry; saving it
    // with the flag on brings it back.
    first->SetYXBZ(false);
    EXPECT_TRUE(store->Save(first.Get()));
    const Ref<IKjywrInfos> companies = store->Load();
    ASSERT_EQ(companies->Count(), 1);
    EXPECT_EQ(companies->First()->KJYWRBM(), "二");
    EXPECT_EQ(companies->First()->GSGBZE(), Money::FromCount(1005000));
    EXPECT_EQ(companies->First()->DJRQ(), second->DJRQ());

    first->SetYXBZ(true);
    EXPECT_TRUE(store->Save(first.Get()));
    EXPECT_TRUE(store->EnterLast());
    EXPECT_EQ(m_hub->GetKjywrInfo()->KJYWRBM(), "一"); // the first of the list
    EXPECT_TRUE(store->Enter(second.Get()));
    // Changes only the current company. EnterLast must still return to 二, the one that went
    // through Enter.
    m_hub->SetKjywrInfo(first.Get());
    EXPECT_TRUE(store->EnterLast());
    EXPECT_EQ(m_hub->GetKjywrInfo()->KJYWRBM(), "二");

    EXPECT_TRUE(store->SaveRule(second->KJYWRID(), "gjjxxGz", R"({"a":"旧"})"));
    // The same company and rule name again: the text is overwritten, so the query finds one row
    // holding the newer value.
    EXPECT_TRUE(store->SaveRule(second->KJYWRID(), "gjjxxGz", R"({"a":"新"})"));
    const Ref<IDBQuery> rules = m_hub->GetDKDJMechanism()->NewQuery();
    ASSERT_TRUE(rules->Open("SELECT GZXX FROM PZB_NEW WHERE KJYWRID=?", {second->KJYWRID()}));
    ASSERT_EQ(rules->RecordCount(), 1);
    EXPECT_EQ(rules->Record()->Value(0)->AsText(), R"({"a":"新"})");
}

} // namespace
