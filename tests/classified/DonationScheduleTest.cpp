/*
 * Exercises donation entry and declaration on rows put into a test database. Two managers work on
 * the same stored donations: m_manager keeps one summary per person who deducts donations, and
 * GetScheduleManager() turns a month into schedules that can be declared. A typical test adds
 * income rows, calls Init so that the summaries exist, enters donations with Give and then reads
 * the month back with LoadMonth or Declared. Init has to follow every direct change of the tables,
 * since the summaries are built from what it reads.
 */
#include "ScheduleTest.h"
#include "frame/services/ScheduleManager.h"

#include <QFile>

namespace {

// The helpers work on the manager's own summaries and not on copies, so what Give adds also counts
// for GetCanDeclare and GetTXZT of the same manager.
class DonationScheduleTest : public ScheduleTest {
protected:
    // Fills all that VerifyJZXXSummary asks for, so a test can spoil one value and know which
    // check answers. The apostrophe in the name shows that texts reach the database and come back
    // unharmed. A jzlx of 0 is a donation under the limit, 1 one that is deductible in full.
    Ref<IKRV_JZXXItem> Donation(const char *voucher, int amount, int jzlx = 0) const
    {
        const Ref<IKRV_JZXXItem> item = m_manager->NewJZXXItem();
        item->SetXMMC("project");
        item->SetSJZDWMC("it's a school");
        item->SetSJZDWKJYWRBM("5131");
        item->SetJZPZH(voucher);
        item->SetJZJE(amount);
        item->SetJZLX(jzlx);
        return item;
    }
    // Needs an earlier Init that found a deduction for nsrid, otherwise there is no summary to add
    // to. A failing ASSERT leaves only this helper; the calling test goes on with the failure
    // recorded.
    void Give(const char *nsrid, const std::vector<Ref<IKRV_JZXXItem>> &donations) const
    {
        IKRV_JZXXSummery *const donor = m_manager->GetJZXXSummerys()->FindByNSRID(nsrid);
        ASSERT_TRUE(donor) << nsrid;
        for (const Ref<IKRV_JZXXItem> &donation : donations)
            donor->GetJZXXItems()->Add(donation.Get());
        ASSERT_EQ(m_manager->SaveObject(donor, {}), 0) << ErrorOf(m_manager);
    }
    ResultCode Init(const char *params = "FORCEUPDATE") const { return m_manager->Init("202405", params); }
    // Both references are output: schedules gets the persons whose income deducts donations,
    // invalid those with stored donations that no income deducts any more.
    static void LoadMonth(Ref<IDonationSchedules> &schedules, Ref<IDonationSchedules> &invalid)
    {
        ASSERT_EQ(GetScheduleManager()->LoadMonth(schedules, invalid, nullptr, "202405", dkClassified), 0)
            << ErrorOf(GetScheduleManager());
    }

    // The donations of the first person: voucher, income item, given and deducted.
    static QStringList Declared()
    {
        Ref<IDonationSchedules> schedules;
        Ref<IDonationSchedules> invalid;
        LoadMonth(schedules, invalid);
        // Reads GetDeclaredItems, where a donation is split by income item, and not GetItems,
        // which keeps it as entered. Only the first schedule is read, so the month needs at least
        // one person. The pointer is no Ref, so schedules has to stay in scope while it is used.
        const IDonationItems *const parts = schedules->GetSchedule(0)->GetDeclaredItems();
        QStringList declared;
        for (int index = 0; index < parts->GetCount(); ++index) {
            const IDonationItem &part = *parts->GetItem(index);
            declared += QStringList{part.JZPZH(), part.SDXM(), part.JZJE().ToText(), part.KCJE().ToText()}.join(' ');
        }
        return declared;
    }

    // Initialised after the base class, whose constructor has therefore finished before the
    // manager is asked for.
    IKRV_JZXXManager *const m_manager = KRV_FLSD_JZXXManager();
};

TEST_F(DonationScheduleTest, AsksWhoDeductsDonations)
{
    // With no income rows the month loads without error and has nothing to fill, which is not the
    // same as unfilled.
    EXPECT_EQ(Init(), 0) << ErrorOf(m_manager);
    EXPECT_EQ(m_manager->GetJZXXSummerys()->GetTXZT(), fsNothingToFill);

    // The two rows of N1 become one summary: 30 + 20 = 50 deducted and 100 + 20 = 120 given, and
    // the kinds 0 and 1 together give the mixed kind 2. N2 gave 5 but deducts nothing, so no
    // summary is asked for and the count stays 1.
    AddIncome("N1", "1001", {{"ZYKCJZE", "30"}, {"SJJZE", "100"}, {"JZLX", "0"}});
    AddIncome("N1", "0701", {{"ZYKCJZE", "20"}, {"SJJZE", "20"}, {"JZLX", "1"}});
    AddIncome("N2", "1001", {{"SJJZE", "5"}});
    ASSERT_EQ(Init(), 0);
    ASSERT_EQ(m_manager->GetJZXXSummerys()->GetCount(), 1);
    // The person is found whatever the case of the letters; the summary belongs to N1.
    IKRV_JZXXSummery *const donor = m_manager->GetJZXXSummerys()->FindByNSRID("n1");
    ASSERT_TRUE(donor);
    EXPECT_EQ(donor->JZLXHZ(), 2);
    EXPECT_EQ(donor->ZYKCJZEHZ(), 50);
    EXPECT_EQ(donor->SJJZJEHZ(), 120);
    EXPECT_EQ(donor->GetTXZT(), fsUnfilled);
    EXPECT_FALSE(m_manager->GetCanDeclare());

    // A gift above its limit is complete when the gift itself is accounted for.
    donor->GetJZXXItems()->Add(Donation("V1", 50).Get());
    // 50 of the 120 given is partly filled, although it already covers the 50 deducted. With the
    // second donation, 50 + 70 = 120, the summary is filled.
    EXPECT_EQ(donor->GetTXZT(), fsPartly);
    donor->GetJZXXItems()->Add(Donation("V2", 70).Get());
    EXPECT_EQ(donor->GetTXZT(), fsFilled);
    EXPECT_TRUE(m_manager->GetCanDeclare()) << ErrorOf(m_manager);

    const Ref<IKRV_JZXXQueryCondition> condition = m_manager->NewJZXXQueryCondition();
    const Ref<IKRV_JZXXSummerys> shown = m_manager->NewJZXXSummerys();
    // The underscore is a real character of N1's GH, "A_1".
    condition->SetGH("_");
    condition->SetTXZT(fsFilled);
    ASSERT_EQ(m_manager->LoadObjects(condition.Get(), shown.Get(), nullptr), 0);
    EXPECT_EQ(shown->GetCount(), 1);
    // This begins the name of N3 and not of N1, yet the expected count stays 1: a name set beside
    // the GH must not lower it.
    condition->SetXM("赵");
    ASSERT_EQ(m_manager->LoadObjects(condition.Get(), shown.Get(), nullptr), 0);
    EXPECT_EQ(shown->GetCount(), 1);
}

TEST_F(DonationScheduleTest, NamesWhatIsWrong)
{
    AddIncome("N1", "1001", {{"ZYKCJZE", "30"}, {"SJJZE", "100"}});
    ASSERT_EQ(Init(), 0);
    const Ref<IKRV_JZXXItem> nameless = Donation("V1", 100);
    // The amount matches the 100 given, so the missing name is all that can be reported.
    nameless->SetSJZDWMC({});
    // Each case breaks one rule against the 100 given. "v1" and "V1" add up to 100 and differ only
    // in case, so they count as the same voucher. In the case with 100 and 0 the voucher is
    // repeated too, but the missing amount is reported, so that check comes before the one for
    // duplicates. Kind 2 is valid for a summary of mixed income, not for a single donation.
    const struct {
        std::vector<Ref<IKRV_JZXXItem>> donations;
        const char *message;
    } cases[] = {
        {{}, "捐赠金额总额不等于【实际捐赠额】，无法保存。"},
        {{Donation("V1", 30)}, "捐赠金额总额不等于【实际捐赠额】，无法保存。"},
        {{Donation("v1", 30), Donation("V1", 70)}, "【行1】与【行2】的捐赠凭证号相同，请勿重复添加。"},
        {{Donation("V1", 100), Donation("V1", 0)}, "行【2】【捐赠金额】未填写，无法保存"},
        {{Donation("V1", 100, 2)}, "行【1】【扣除类型】未填写，无法保存"},
        {{nameless}, "行【1】【受赠单位名称】未填写，无法保存"},
    };
    for (const auto &each : cases) {
        // A fresh copy for each case keeps the donations of one case out of the next and out of
        // the manager's own summary, which stays empty.
        const Ref<IKRV_JZXXSummery> donor = m_manager->NewJZXXSummery();
        donor->AssignFrom(m_manager->GetJZXXSummerys()->GetItem(0));
        for (const Ref<IKRV_JZXXItem> &donation : each.donations)
            donor->GetJZXXItems()->Add(donation.Get());
        EXPECT_EQ(m_manager->VerifyJZXXSummary(donor.Get()), -1);
        EXPECT_EQ(ErrorOf(m_manager), each.message);
    }
}

// Beyond 30 % of the income only donations count that are deductible in full.
TEST_F(DonationScheduleTest, HoldsBackWhatIsAboveTheLimit)
{
    AddIncome("N1", "1001", {{"SRE", "10000"}, {"ZYKCJZE", "4000"}, {"SJJZE", "4000"}});
    ASSERT_EQ(Init(), 0);
    // The limit is 30 % of 10000 = 3000. V1 counts with 3000 of its 3001 and V2 with all of its
    // 999, together 3999 of the 4000 deducted, hence the 1.00 in the message. Give still succeeds:
    // the limit stops the declaration, not the saving.
    Give("N1", {Donation("V1", 3001), Donation("V2", 999, 1)});
    EXPECT_FALSE(m_manager->GetCanDeclare());
    EXPECT_THAT(ErrorOf(m_manager), testing::HasSubstr("超过限额1.00元"));
    // Moves 1 from the limited donation to the unlimited one, so 3000 + 1000 covers the 4000. The
    // change bypasses the manager, so Init must read again.
    Run("UPDATE KRV_FLSD_JZMXB SET JZJE=CASE JZPZH WHEN 'V1' THEN 3000 ELSE 1000 END");
    ASSERT_EQ(Init(), 0);
    EXPECT_TRUE(m_manager->GetCanDeclare()) << ErrorOf(m_manager);
}

TEST_F(DonationScheduleTest, WhatIsEnteredIsWhatIsDeclared)
{
    AddIncome("N1", "1001", {{"ZYKCJZE", "30"}, {"SJJZE", "100"}, {"JZLX", "0"}});
    AddIncome("N1", "0701", {{"ZYKCJZE", "20"}, {"SJJZE", "20"}, {"JZLX", "1"}});
    ASSERT_EQ(Init(), 0);
    Ref<IDonationSchedules> schedules;
    Ref<IDonationSchedules> invalid;
    LoadMonth(schedules, invalid);
    ASSERT_EQ(schedules->GetCount(), 1);
    EXPECT_EQ(schedules->GetTXZT(), fsUnfilled);
    EXPECT_FALSE(GetScheduleManager()->CanDeclare(schedules.Get()));
    // When CanDeclare refuses, the message is the path of a report file and not the text itself.
    // The test opens that file and removes it afterwards.
    QFile report(GetScheduleManager()->GetErrorInfo()->GetMessage());
    ASSERT_TRUE(report.open(QIODevice::ReadOnly));
    EXPECT_TRUE(report.readAll().contains("姓名【王芳】"));
    report.remove();

    Give("N1", {Donation("V1", 100), Donation("V2", 20, 1)});
    // The schedules from before Give don't know the new donations, so the month is loaded again.
    LoadMonth(schedules, invalid);
    EXPECT_EQ(schedules->GetTXZT(), fsFilled);
    EXPECT_EQ(schedules->GetPersonCount(), 1);
    EXPECT_TRUE(GetScheduleManager()->CanDeclare(schedules.Get())) << ErrorOf(GetScheduleManager());
    IDonationItems *const items = schedules->GetSchedule(0)->GetItems();
    ASSERT_EQ(items->GetCount(), 2);
    const IDonationItem *const first = items->GetItem(0);
    const IDonationItem *const second = items->GetItem(1);
    EXPECT_EQ(first->SZDWMC(), "it's a school");
    // The kinds are numbered differently on the two sides: JZLX 0 becomes KCBL 1 and JZLX 1
    // becomes KCBL 2.
    EXPECT_EQ(first->KCBL(), 1);
    EXPECT_EQ(second->KCBL(), 2);
    EXPECT_EQ(first->SDXM(), "1001");
    EXPECT_EQ(second->SDXM(), "0701");
    // V1 deducts the 30 of item 1001 and V2 the 20 of item 0701, though 120 was given.
    EXPECT_EQ(first->KCJE() + second->KCJE(), 50);

    // And the other way round.
    const Ref<IDonationItem> third = items->NewItem();
    // Only voucher and date are set, which is enough for Save; completeness is a matter for the
    // checks. Deleting index 1 removes V2, so V3 takes its place behind V1.
    third->SetJZPZH("V3");
    third->SetJZRQ(QDate(2024, 5, 3));
    items->Delete(1);
    items->Add(third.Get());
    ASSERT_EQ(GetScheduleManager()->Save(schedules->GetSchedule(0), dkClassified), 0) << ErrorOf(GetScheduleManager());
    // Init is not forced here: what the schedule manager has saved must show up in the other
    // manager all the same.
    ASSERT_EQ(Init(""), 0);
    IKRV_JZXXItems *const stored = m_manager->GetJZXXSummerys()->GetItem(0)->GetJZXXItems();
    ASSERT_EQ(stored->GetCount(), 2);
    EXPECT_EQ(stored->GetItem(1)->JZPZH(), "V3");
}

TEST_F(DonationScheduleTest, ADonationOfSeveralItemsIsDeclaredInParts)
{
    AddIncome("N1", "1001", {{"ZYKCJZE", "30"}, {"SJJZE", "100"}});
    AddIncome("N1", "0701", {{"ZYKCJZE", "20"}, {"SJJZE", "20"}});
    ASSERT_EQ(Init(), 0);
    Give("N1", {Donation("V1", 20), Donation("V2", 100)});
    Ref<IDonationSchedules> schedules;
    Ref<IDonationSchedules> invalid;
    LoadMonth(schedules, invalid);
    IDonationSchedule *const schedule = schedules->GetSchedule(0);
    EXPECT_EQ(schedule->GetItems()->GetCount(), 2) << "as they were entered";
    EXPECT_TRUE(GetScheduleManager()->CanDeclare(schedules.Get())) << ErrorOf(GetScheduleManager());
    // Item 1001 has 100 given and 30 deducted. V1 takes 20 of both, which leaves 80 and 10 for V2.
    // The other 20 of V2 go to item 0701 with its 20. The parts add up to 120 given and 50
    // deducted.
    EXPECT_EQ(Declared(), QStringList({"V1 1001 20.00 20.00", "V2 1001 80.00 10.00", "V2 0701 20.00 20.00"}));
}

TEST_F(DonationScheduleTest, EachDonationGoesToTheIncomeOfItsOwnKind)
{
    // In the first case V1 is of kind 1 and skips item 1001 for 0701, although it was entered
    // first. The expected lists follow the order of the donations, not that of the income. In the
    // second case one row of kind 2 takes both donations.
    const struct {
        std::vector<Values> rows; // of different income items
        std::vector<Ref<IKRV_JZXXItem>> donations;
        QStringList declared;
    } cases[] = {
        {{{{"SRE", "100"}, {"ZYKCJZE", "30"}, {"SJJZE", "100"}, {"JZLX", "0"}},
          {{"SRE", "100"}, {"ZYKCJZE", "20"}, {"SJJZE", "20"}, {"JZLX", "1"}}},
         {Donation("V1", 20, 1), Donation("V2", 100)},
         {"V1 0701 20.00 20.00", "V2 1001 100.00 30.00"}},
        // 3,000 of the first row are for donations with a limit, what is beyond for the one without.
        {{{{"SRE", "10000"}, {"ZYKCJZE", "4000"}, {"SJJZE", "5000"}, {"JZLX", "2"}}},
         {Donation("V1", 4000), Donation("V2", 1000, 1)},
         {"V1 1001 4000.00 3000.00", "V2 1001 1000.00 1000.00"}},
    };
    for (const auto &each : cases) {
        // Both tables are emptied, or the rows of the case before would add to the sums of this
        // one.
        Run("DELETE FROM KRV_FLSD_MXB");
        Run("DELETE FROM KRV_FLSD_JZMXB");
        // The row number picks the income item, so a case can have two rows at most.
        const char *const items[] = {"1001", "0701"};
        for (size_t row = 0; row < each.rows.size(); ++row)
            AddIncome("N1", items[row], each.rows[row]);
        ASSERT_EQ(Init(), 0);
        Give("N1", each.donations);
        EXPECT_EQ(Declared(), each.declared);
    }
}

// A voucher of 100 that January deducts in part can't bring more than the rest later.
TEST_F(DonationScheduleTest, AVoucherDeductsNoMoreThanWasGiven)
{
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,NSRID,SDXM,WYID,SRE,ZYKCJZE,SJJZE) "
        "VALUES(?,'202401','N1','1001','J',200,60,"
        "100)",
        {Company()});
    // This row has no KCJE; the 60 it uses up come from the January income row. The voucher is
    // written in lower case and still has to be matched with "V1".
    Run("INSERT INTO KRV_FLSD_JZMXB(KJYWRID,SDYF,NSRID,MKLX,SJZDWMC,JZPZH,JZJE) VALUES(?,'202401','N1',2,'c','v1',100)",
        {Company()});
    // The same voucher under another MKLX, with 10 deducted in March. So 60 + 10 are used and 30
    // are left for May.
    Run("INSERT INTO KRV_FLSD_JZMXB(KJYWRID,SDYF,NSRID,MKLX,SDXM,JZPZH,JZJE,KCJE) VALUES(?,'202403','N1',1,'0101','V1',"
        "100,10)",
        {Company()});
    Run("INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,SDYF,NSRID,SDXM,WYID,ZYKCDJZE) VALUES(?,'202403','N1','0101','M',10)",
        {Company()});
    // 60 + 10 + 30 = 100 is just possible, 60 + 10 + 31 = 101 is not. The failing value comes last
    // because the message checked after the loop is the one it leaves.
    for (const auto &[deducted, isPossible] : {std::pair{"30", true}, {"31", false}}) {
        // Only May is cleared. The rows of January and March have to stay, as they are what uses
        // up the voucher.
        for (const char *table : {"KRV_FLSD_MXB", "KRV_FLSD_JZMXB"})
            Run(QStringLiteral("DELETE FROM %1 WHERE SDYF='202405'").arg(table));
        AddIncome("N1", "1001", {{"SRE", "1000"}, {"ZYKCJZE", deducted}, {"SJJZE", "100"}});
        ASSERT_EQ(Init(), 0);
        Give("N1", {Donation("V1", 100)});
        EXPECT_EQ(m_manager->GetCanDeclare(), isPossible) << ErrorOf(m_manager);
        // The check of one summary, that of the whole month and that of the schedule manager must
        // agree.
        EXPECT_EQ(m_manager->VerifyJZXXSummary(m_manager->GetJZXXSummerys()->GetItem(0)), isPossible ? 0 : -1);
        Ref<IDonationSchedules> schedules;
        Ref<IDonationSchedules> invalid;
        LoadMonth(schedules, invalid);
        EXPECT_EQ(GetScheduleManager()->CanDeclare(schedules.Get()), isPossible);
    }
    EXPECT_THAT(ErrorOf(m_manager), testing::HasSubstr("【V1】本年度在各月份及各类申报中共扣除101.00元"));
}

TEST_F(DonationScheduleTest, DonationsThatNothingDeductsGo)
{
    // Leaves donations in the two ways they can lose their income: the row of N2 no longer deducts
    // anything and the row of N3 is gone. The donations are saved first, since Give needs a
    // summary that only a deducting row brings.
    const auto fill = [this] {
        Run("DELETE FROM KRV_FLSD_MXB");
        AddIncome("N1", "1001", {{"ZYKCJZE", "30"}, {"SJJZE", "30"}});
        AddIncome("N2", "1001", {{"ZYKCJZE", "30"}, {"SJJZE", "30"}});
        AddIncome("N3", "1001", {{"ZYKCJZE", "30"}, {"SJJZE", "30"}});
        ASSERT_EQ(Init(), 0);
        for (const char *nsrid : {"N1", "N2", "N3"})
            Give(nsrid, {Donation("V", 30)});
        Run("UPDATE KRV_FLSD_MXB SET ZYKCJZE=0 WHERE NSRID='N2'");
        Run("DELETE FROM KRV_FLSD_MXB WHERE NSRID='N3'");
        ASSERT_EQ(Init(), 0);
        ASSERT_EQ(m_manager->GetUseLessSummerys()->GetCount(), 2);
    };
    fill();
    ASSERT_EQ(m_manager->DeleteUseLessData("202405"), 0) << ErrorOf(m_manager);
    // GROUP_CONCAT joins all that is left, so "N1" means exactly one row has remained.
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(NSRID) FROM KRV_FLSD_JZMXB"), "N1");
    ASSERT_EQ(Init(), 0);
    EXPECT_EQ(m_manager->GetUseLessSummerys()->GetCount(), 0);

    // The lambda clears only the income table, so the donation left from the first round is
    // removed here. The second round then deletes through the schedule manager and must end the
    // same.
    Run("DELETE FROM KRV_FLSD_JZMXB");
    fill();
    Ref<IDonationSchedules> schedules;
    Ref<IDonationSchedules> invalid;
    LoadMonth(schedules, invalid);
    ASSERT_EQ(invalid->GetCount(), 2);
    ASSERT_EQ(GetScheduleManager()->DeleteInvalid(invalid.Get()), 0) << ErrorOf(GetScheduleManager());
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(NSRID) FROM KRV_FLSD_JZMXB"), "N1");
}

TEST_F(DonationScheduleTest, AMonthThatCannotBeReadCannotBeDeclared)
{
    // Without its table the query fails. There is no income here, so a swallowed error would look
    // like a month with nothing to fill.
    Run("ALTER TABLE KRV_FLSD_JZMXB RENAME TO AWAY");
    EXPECT_EQ(Init(), -1);
    EXPECT_FALSE(m_manager->GetCanDeclare());
    Ref<IDonationSchedules> schedules;
    Ref<IDonationSchedules> invalid;
    EXPECT_EQ(GetScheduleManager()->LoadMonth(schedules, invalid, nullptr, "202405", dkClassified), -1);
    EXPECT_EQ(ErrorOf(GetScheduleManager()), "执行数据库操作失败，请联系主管税务机关。");
    EXPECT_FALSE(GetScheduleManager()->CanDeclare(schedules.Get()));
}

TEST_F(DonationScheduleTest, BusinessIncomeHasPeriods)
{
    IKRV_ScheduleManager *const manager = GetScheduleManager();
    const QDate start(2024, 1, 1);
    const QDate end(2024, 3, 31);
    const Ref<IDonationSchedule> schedule = manager->NewSchedule();
    schedule->SetNSRID("N1");
    schedule->SetPeriod(start, end);
    for (const int kcbl : {1, 1, 2}) {
        const Ref<IDonationItem> item = schedule->GetItems()->NewItem();
        item->SetJZJE(200);
        item->SetKCBL(kcbl);
        schedule->GetItems()->Add(item.Get());
    }
    // The limited donations are 200 + 200 against 30 % of 1000 = 300, the third adds its 200 in
    // full: 500. The first item alone stays below 300, so its limit is its own 200.
    schedule->SetBase(1000);
    EXPECT_EQ(schedule->GetLimit(), 500); // 30 % of the income, and the one that is deducted in full
    EXPECT_EQ(schedule->GetItemLimit(0), 200);
    // 30 + 200 would be 230, but no more than the base of 100 can be deducted. The first item is
    // held to 30 % of it.
    schedule->SetBase(100);
    EXPECT_EQ(schedule->GetLimit(), 100);
    EXPECT_EQ(schedule->GetItemLimit(0), 30);
    ASSERT_EQ(manager->Save(schedule.Get(), dkBusinessAdvance), 0) << ErrorOf(manager);

    // Uses EXPECT because ASSERT can't be used in a lambda that returns a value.
    const auto count = [&](TDonationKind kind, const QDate &to) {
        Ref<IDonationSchedule> loaded;
        EXPECT_EQ(manager->Load(loaded, kind, "N1", start, to), 0) << ErrorOf(manager);
        return loaded->GetItems()->GetCount();
    };
    EXPECT_EQ(count(dkBusinessAdvance, end), 3);
    // A stored schedule is found only by its exact kind and period: the annual kind finds nothing,
    // nor does a period with the same start and another end.
    EXPECT_EQ(count(dkBusinessAnnual, end), 0);
    EXPECT_EQ(count(dkBusinessAdvance, QDate(2024, 6, 30)), 0);

    const Ref<IDonationSchedule> copy = manager->NewSchedule();
    copy->AssignFrom(schedule.Get());
    copy->GetItems()->Clear();
    // Saving replaces what is stored for the person and period, so an empty list deletes the three
    // donations.
    ASSERT_EQ(manager->Save(copy.Get(), dkBusinessAdvance), 0);
    EXPECT_EQ(count(dkBusinessAdvance, end), 0);
}

} // namespace
