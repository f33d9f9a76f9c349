/*
 * Tests the schedules that explain the reductions claimed by income rows. Init groups the claims
 * of a month into summaries, a test adds items to them, and their sum decides whether a summary is
 * filled and the month can be declared. The cases cover saving, deleting and checking summaries,
 * and what the manager holds after a failed load or save or a change of month or company.
 */
#include "ScheduleTest.h"

namespace {

// Unlike "A" or "B", this item needs further data on the person: VerifyJMSummary refuses it
// without them, while SaveObjects only leaves a message.
const char Hardship[] = "SXA031900042";

class ReductionScheduleTest : public ScheduleTest {
protected:
    // The apostrophe in JMXZ is there to be stored and read back unchanged.
    Ref<IKRV_JMItem> Item(const char *jmsx, int amount) const
    {
        const Ref<IKRV_JMItem> item = m_manager->NewJMItem();
        item->SetJMSX(jmsx);
        item->SetJMXZ("it's");
        item->SetJMJE(amount);
        return item;
    }
    ResultCode Init(const char *params = "FORCEUPDATE") const { return m_manager->Init("202405", params); }

    IKRV_JMXXManager *const m_manager = KRV_FLSD_JMXXManager();
};

TEST_F(ReductionScheduleTest, AsksForWhatTheIncomeRowsClaim)
{
    // N1 claims 30 + 20.5 = 50.5 in JMSE, which gives one summary. MSSD is counted apart and gives
    // two, for N1 and N2. N3 and the HZSB row claim JMSE as well but must not appear.
    AddIncome("N1", "1001", {{"JMSE", "30"}, {"MSSD", "7"}});
    AddIncome("N1", "1001", {{"JMSE", "20.5"}});
    AddIncome("N2", "0701", {{"MSSD", "100"}});
    AddIncome("N3", "1001", {{"JMSE", "9"}});
    Run("UPDATE KRV_NSRJCXXZB SET SBFS=2 WHERE NSRID='N3'"); // is declared in the company's summary
    AddIncome("HZSB0000000000_50", "0701", {{"JMSE", "5"}});
    EXPECT_EQ(m_manager->GetJMSESummarys()->GetTXZT(), fsNothingToFill);

    ASSERT_EQ(Init(), 0) << ErrorOf(m_manager);
    IKRV_JMSummarys *const reduced = m_manager->GetJMSESummarys();
    ASSERT_EQ(reduced->GetCount(), 1);
    // Money counts in ten-thousandths, so 50.5 is 505000.
    EXPECT_EQ(reduced->FindSummary("N1", "1001", 0)->JMJE(), Money::FromCount(505000));
    // All parts of the key must match exactly, including the case of the person's id.
    EXPECT_FALSE(reduced->FindSummary("n1", "1001", 0));
    EXPECT_FALSE(reduced->FindSummary("N1", "1001", 1));
    EXPECT_EQ(m_manager->GetMSSDSummarys()->GetCount(), 2);
    EXPECT_FALSE(m_manager->GetCanDeclare());
    QString text;
    m_manager->GetUnfilledInfo(text);
    EXPECT_TRUE(text.startsWith("【王芳:31N1】减免税额【")) << text.toStdString();
    // One line for the JMSE summary and two for MSSD.
    EXPECT_EQ(text.count("未填写。\r\n"), 3) << text.toStdString();

    // The rows move to the other month with their MSSD unchanged, and still no summary is asked
    // for there.
    GlobalSystemBusinessInfo()->SetSDYF("201905");
    Run("UPDATE KRV_FLSD_MXB SET SDYF='201905'");
    ASSERT_EQ(m_manager->Init("201905", {}), 0);
    EXPECT_EQ(m_manager->GetMSSDSummarys()->GetCount(), 0);
}

TEST_F(ReductionScheduleTest, StoresOneSummaryAtATime)
{
    AddIncome("N1", "1001", {{"JMSE", "50"}});
    AddIncome("N2", "1001", {{"JMSE", "70"}});
    ASSERT_EQ(Init(), 0);
    // Editing a copy leaves the manager's summary alone until it is saved. 30 of 50 is partly
    // filled, 30 + 20 is filled.
    const Ref<IKRV_JMSummary> edited = m_manager->NewJMSummary();
    edited->AssignFrom(m_manager->GetJMSESummarys()->FindSummary("N1", "1001", 0));
    edited->GetJMItems()->Add(Item("A", 30).Get());
    EXPECT_EQ(edited->GetTXZT(), fsPartly);
    edited->GetJMItems()->Add(Item("B", 20).Get());
    EXPECT_EQ(edited->GetTXZT(), fsFilled);
    EXPECT_EQ(m_manager->GetJMSESummarys()->GetTXZT(), fsUnfilled); // the copy has its own rows

    // The second pass saves the same summary again and must still find two items: an update
    // replaces the stored rows and doesn't add to them.
    for (int time = 0; time < 2; ++time) {
        ASSERT_EQ(m_manager->SaveObject(edited.Get(), "SAVETYPE=UPDATE;"), 0) << ErrorOf(m_manager);
        ASSERT_EQ(Init(), 0);
        const IKRV_JMSummary *const stored = m_manager->GetJMSESummarys()->FindSummary("N1", "1001", 0);
        ASSERT_EQ(stored->GetJMItems()->GetCount(), 2);
        EXPECT_EQ(stored->GetJMItems()->GetItem(0)->JMXZ(), "it's");
        EXPECT_EQ(m_manager->GetJMSESummarys()->GetTXZT(), fsPartly); // the other person is missing
    }
    // The save type is accepted in mixed case.
    ASSERT_EQ(m_manager->SaveObject(edited.Get(), "SAVETYPE=Delete;"), 0);
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JMMXB"), "0");
}

TEST_F(ReductionScheduleTest, RowsOfARemovedPersonCanBeDeleted)
{
    // Three rows make two summaries, as the two of N1 share person, income item and JMFS. No
    // income claims them, so both are useless, though N2 is still in the register.
    Run("INSERT INTO KRV_FLSD_JMMXB(KJYWRID,NSRID,SDYF,SDXM,JMSX,JMJE,JMFS) VALUES(?,'N1','202405','1001','A',1,0),"
        "(?,'N1','202405','1001','B',2,0),(?,'N2','202405','1001','A',3,1)",
        {Company(), Company(), Company()});
    RemovePerson("N1");
    ASSERT_EQ(Init(), 0) << ErrorOf(m_manager);
    IKRV_JMSummarys *const useless = m_manager->GetUseLessSummarys();
    ASSERT_EQ(useless->GetCount(), 2);
    // The summary of a removed person has no person object, so code that reads it must expect
    // null.
    EXPECT_FALSE(useless->GetItem(0)->GetNsr());
    EXPECT_EQ(useless->GetItem(0)->GetJMItems()->GetCount(), 2);
    EXPECT_EQ(m_manager->SaveObjects(useless, "SAVETYPE=DELETE;", nullptr), 0) << ErrorOf(m_manager);
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JMMXB"), "0");
}

TEST_F(ReductionScheduleTest, AFailedLoadIsNotTakenForTheMonth)
{
    AddIncome("N1", "1001", {{"JMSE", "50"}});
    // Loading accepts JMFS 0 and 1; the 2 makes the whole month fail.
    Run("INSERT INTO KRV_FLSD_JMMXB(KJYWRID,NSRID,SDYF,SDXM,JMSX,JMJE,JMFS) VALUES(?,'N1','202405','1001','A',1,2)",
        {Company()});
    // First loads a good month. May then has to fail twice: if the failed attempt were remembered
    // as loaded, the second, unforced Init would return 0.
    ASSERT_EQ(m_manager->Init("202404", {}), 0);
    EXPECT_EQ(Init(""), -1);
    EXPECT_EQ(ErrorOf(m_manager), "有异常数据【减免方式:2】");
    EXPECT_EQ(Init(""), -1);
    EXPECT_FALSE(m_manager->GetCanDeclare());

    Run("UPDATE KRV_FLSD_JMMXB SET JMFS=0");
    ASSERT_EQ(Init(""), 0);
    ASSERT_EQ(m_manager->GetJMSESummarys()->GetCount(), 1);

    // The claims of the first company must vanish without another Init, although the month is the
    // same.
    Enter("B"); // another company, the same month
    EXPECT_EQ(m_manager->GetJMSESummarys()->GetCount(), 0);
    EXPECT_TRUE(m_manager->GetCanDeclare());
}

TEST_F(ReductionScheduleTest, FollowsTheIncomeMonth)
{
    AddIncome("N1", "1001", {{"JMSE", "50"}});
    ASSERT_TRUE(CategoryManager()->GetDeclareManager());
    // Init isn't called in this test. The manager has to find the claim of May by itself and drop
    // it once the month is April, which has no income.
    EXPECT_FALSE(m_manager->GetCanDeclare());
    ASSERT_TRUE(GlobalSystemBusinessInfo()->SwitchSDYF("202404", nullptr));
    EXPECT_TRUE(m_manager->GetCanDeclare());
}

TEST_F(ReductionScheduleTest, AFailedSaveLeavesAllAsItWas)
{
    AddIncome("N1", "1001", {{"JMSE", "50"}});
    AddIncome("N2", "1001", {{"JMSE", "70"}});
    ASSERT_EQ(Init(), 0);
    IKRV_JMSummarys *const list = m_manager->GetJMSESummarys();
    list->FindSummary("N1", "1001", 0)->GetJMItems()->Add(Item(Hardship, 50).Get());
    list->FindSummary("N2", "1001", 0)->GetJMItems()->Add(Item("B", 70).Get());
    // FAIL aborts the insert without undoing earlier statements, so the zero rows expected below
    // mean that nothing saved for N1 was kept either.
    Run("CREATE TRIGGER stop BEFORE INSERT ON KRV_FLSD_JMMXB WHEN NEW.NSRID='N2' BEGIN SELECT RAISE(FAIL,'no'); END");
    EXPECT_EQ(m_manager->SaveObjects(list, "SAVETYPE=INSERT;", nullptr), -1);
    EXPECT_EQ(ErrorOf(m_manager), "批量修改减免事项保存时失败。");
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JMMXB"), "0");

    Run("DROP TRIGGER stop");
    // The same list is saved again, so the failed attempt must have left its items in place.
    EXPECT_EQ(m_manager->SaveObjects(list, "SAVETYPE=INSERT;", nullptr), 0);
    // Saving returns 0 and still leaves a message about N1. N2 has an ordinary item and must not
    // be named.
    EXPECT_NE(ErrorOf(m_manager).find("王芳 ["), std::string::npos) << ErrorOf(m_manager); // isn't known as disabled
    EXPECT_EQ(ErrorOf(m_manager).find("Li"), std::string::npos);
}

TEST_F(ReductionScheduleTest, ChecksASummary)
{
    AddIncome("N1", "1001", {{"JMSE", "50"}});
    ASSERT_EQ(Init(), 0);
    // The claim is 50 and each case but the last adds up to it, so only the intended rule can
    // fail. "A" and "a" count as the same item. The last case has 20 of 50.
    const struct {
        std::vector<Ref<IKRV_JMItem>> items;
        const char *message;
    } cases[] = {
        {{Item("A", 20), Item("B", 30)}, ""},
        {{Item("A", 20), Item("a", 30)}, "行【2】与行【1】【减免事项】重复，请勿重复添加。"},
        {{Item("A", 50), Item("B", 0)}, "行【2】【减免税额】未填写，无法保存。"},
        {{Item(Hardship, 50)}, "该人员在【人员信息采集】中未采集对应的残孤烈信息"},
        {{Item("A", 20)}, "共填写了【1】条减免事项，但总减免税额[20.00]元与【"},
    };
    for (const auto &each : cases) {
        const Ref<IKRV_JMSummary> summary = m_manager->NewJMSummary();
        summary->AssignFrom(m_manager->GetJMSESummarys()->GetItem(0));
        for (const Ref<IKRV_JMItem> &item : each.items)
            summary->GetJMItems()->Add(item.Get());
        EXPECT_EQ(m_manager->VerifyJMSummary(summary.Get()), *each.message ? -1 : 0);
        // Only the beginning of the message is compared, and the empty text of the valid case is
        // found at 0 in any message.
        EXPECT_EQ(ErrorOf(m_manager).find(each.message), 0U) << ErrorOf(m_manager);
    }
    // N2 has no income row with a reduction, so even an empty summary is refused.
    const Ref<IKRV_JMSummary> other = m_manager->NewJMSummary();
    other->SetNSRID("N2");
    other->SetSDXM("1001");
    EXPECT_EQ(m_manager->VerifyJMSummary(other.Get()), -1);
    EXPECT_NE(ErrorOf(m_manager).find("无需填写减免税事项报告表。"), std::string::npos) << ErrorOf(m_manager);
}

} // namespace
