#include "YearTest.h"
#include "frame/services/CodeDictService.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(YearTest, GoesThroughAYear)
{
    Enter("0101", "N1", {{"SRE", "30000"}});
    Enter("0101", "N2", {{"SRE", "20000"}});
    EXPECT_THAT(Marked(), ElementsAre("N1", "N2"));
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 750.00", "N2 0101 450.00"));
    EXPECT_THAT(Marked(), ElementsAre());
    EXPECT_EQ(Manager("0101")->GetCurrentYBTSE(), 1200);

    // Last month's rows are taken over. Somebody joins, a bonus is paid and labour is hired.
    EnterMonth("202402");
    QString text;
    EXPECT_EQ(Manager("0101")->ImportFromPreMonth("202402", text, nullptr, nullptr), 0) << Message(Manager("0101"));
    Run("UPDATE KRV_NSRJCXXZB SET RZSGRQ='2024-02-10' WHERE NSRID='N3'");
    GetTaxNsrManager()->ReSet();
    Enter("0101", "N3", {{"SRE", "10000"}});
    Enter("0103", "N1", {{"SRE", "36000"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 1730.00", "N2 0101 450.00", "N3 0101 150.00", "N1 0103 1080.00"));

    // January was wrong: February and March follow.
    EnterMonth("202401");
    const Ref<IIncomeRow> january = Load(Manager("0101"))->GetTaxItem(0);
    january->SetSRE(25000);
    (void)january->CalcTax({});
    EXPECT_EQ(Save(Manager("0101"), {january}, "SAVETYPE=UPDATE;"), 0) << Message(Manager("0101"));
    EXPECT_THAT(Marked(), ElementsAre("N1"));
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 600.00", "N2 0101 450.00"));
    EnterMonth("202402");
    EXPECT_TRUE(GetYKYJUnevenTaxManager()->Prepare(nullptr));
    EXPECT_THAT(Marked(), ElementsAre("N1"));
    EXPECT_EQ(Calculate()[0], "N1 0101 1380.00");
    EnterMonth("202403");
    Enter("0101", "N1", {{"SRE", "30000"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 2500.00"));

    // Who has left by then keeps the deduction of the months he was here.
    Run("UPDATE KRV_NSRJCXXZB SET LZRQ='2024-02-29' WHERE NSRID='N1'");
    GetTaxNsrManager()->ReSet();
    EXPECT_TRUE(GetYKYJUnevenTaxManager()->Prepare(nullptr));
    EXPECT_THAT(Marked(), ElementsAre("N1"));
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 3000.00"));
}

// The register has only the employment of today: who left in February and is back since 5 March was here in February.
TEST_F(YearTest, CalculatesAnOldMonthWithTheEmploymentOfItsTime)
{
    EnterMonth("202312");
    Enter("0101", "N2", {{"SRE", "5000"}});
    EnterMonth("202401");
    Enter("0101", "N1", {{"SRE", "5000"}});
    Calculate();
    Run("UPDATE KRV_NSRJCXXZB SET RZSGRQ='2024-03-05'");
    GetTaxNsrManager()->ReSet();
    EnterMonth("202402");
    Enter("0101", "N1", {{"SRE", "5500"}});
    Enter("0101", "N2", {{"SRE", "5500"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 15.00", "N2 0101 15.00"));
    QString caption;
    const Ref<IIncomeRow> newcomer = Row(Manager("0101"), "N3", "0101", {{"SRE", "5500"}});
    EXPECT_EQ(Manager("0101")->VerifyObject(newcomer.Get(), caption, {}), -1);

    // Whoever declares is asked whether that is so.
    IKRV_YKYJ_DeclareManager *const declarations = GetYKYJCategoryManager()->GetYKYJDeclareManager();
    EXPECT_EQ(declarations->Check(nullptr, "Check=WholeClerk;"), 1);
    QFile report(declarations->GetErrorInfo()->GetMessage());
    ASSERT_TRUE(report.open(QIODevice::ReadOnly));
    const QString text = FromGbk(report.readAll());
    EXPECT_TRUE(text.contains("王芳 [31N1] 1月、2月")) << text.toStdString();
    EXPECT_TRUE(text.contains("[31N2] 2月")) << text.toStdString();
}

// He left in February, got the rest in March and is back since July: March is none of his months, whenever it is
// calculated. What the register still says of his first job doesn't hold any more.
TEST_F(YearTest, CountsNoMonthThatWasOnlyPaidLate)
{
    const auto employ = [](const char *values) {
        Run(QStringLiteral("UPDATE KRV_NSRJCXXZB SET %1 WHERE NSRID='N1'").arg(values));
        GetTaxNsrManager()->ReSet();
    };
    employ("RZNDJYQK='01',LZRQ='2024-02-20'");
    for (const char *month : {"202401", "202402", "202403"}) {
        EnterMonth(month);
        Enter("0101", "N1", {{"SRE", "10000"}});
        EXPECT_THAT(Calculate(), ElementsAre(month == std::string("202403") ? "N1 0101 300.00" : "N1 0101 150.00"));
    }
    employ("RZSGRQ='2024-07-01',LZRQ=''");
    EXPECT_TRUE(GetYKYJUnevenTaxManager()->Prepare(nullptr));
    EXPECT_THAT(Marked(), ElementsAre());
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 300.00"));
    employ("RZSGLX=29"); // also when he is back for other work
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 300.00"));
    employ("RZSGLX=10");
    for (const char *month : {"202404", "202405", "202406"}) {
        EnterMonth(month);
        Enter("0101", "N2", {{"SRE", "0"}});
        Calculate();
    }
    EnterMonth("202407");
    Enter("0101", "N1", {{"SRE", "10000"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 150.00"));
}

// January is forgotten: entered, but neither calculated nor declared.
TEST_F(YearTest, WithholdsAForgottenMonthOnce)
{
    Enter("0101", "N1", {{"SRE", "20000"}});
    EnterMonth("202402");
    Enter("0101", "N1", {{"SRE", "20000"}});
    IYKYJPreviousTaxManager *const earlier = GetYKYJPreviousTaxManager();
    EXPECT_EQ(earlier->FindOpenMonths(), 1);
    EXPECT_EQ(earlier->GetErrorInfo()->GetMessage(),
              "【2024年01月】有1人的税款尚未计算，累计数据中不包含其该月收入，请先计算并申报该月。");
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 300.00"));
    EnterMonth("202401");
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 450.00"));
    EnterMonth("202402");
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 450.00"));

    // What was calculated for nothing isn't withheld from an income that came later.
    EnterMonth("202403");
    Enter("0101", "N1", {{"SRE", "0"}});
    Calculate();
    Enter("0101", "N1", {{"SRE", "20000"}});
    EnterMonth("202404");
    Enter("0101", "N1", {{"SRE", "20000"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 580.00"));
}

TEST_F(YearTest, StoresNothingThatChangedSinceItWasCalculated)
{
    Enter("0101", "N1", {{"SRE", "30000"}});
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    ASSERT_EQ(tax->Calculate({}, {}, nullptr, {}), 0);
    Enter("0101", "N1", {{"SRE", "40000"}});
    ASSERT_TRUE(tax->StoreResults(nullptr));
    EXPECT_THAT(Marked(), ElementsAre("N1"));
    EXPECT_THAT(Taxes(), ElementsAre("N1 0101 0.00"));
}

TEST_F(YearTest, MarksAnAnnuityThatIsPaidAtOnce)
{
    Enter("0110", "N1", {{"SRE", "12000"}, {"LQFS", "01"}});
    Calculate();
    EXPECT_THAT(Marked(), ElementsAre());
    const Ref<IIncomeRow> row = Load(Manager("0110"))->GetTaxItem(0);
    row->SetPropValueByName("SFYCXLQ", "1");
    EXPECT_EQ(Save(Manager("0110"), {row}, "SAVETYPE=UPDATE;"), 0) << Message(Manager("0110"));
    EXPECT_THAT(Marked(), ElementsAre("N1"));
}

TEST_F(YearTest, KeepsItemsApartThatShareATable)
{
    Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=21 WHERE NSRID='N2'");
    Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=29 WHERE NSRID='N3'");
    GetTaxNsrManager()->ReSet();
    Enter("0402", "N2", {{"SRE", "20000"}});
    Enter("0401", "N3", {{"SRE", "4000"}});
    EXPECT_TRUE(As<IKRV_YKYJ_TaxItemManagerLWBC>(Manager("0402")));
    EXPECT_FALSE(As<IKRV_YKYJ_TaxItemManagerLWBCAccumulate>(Manager("0400")));
    EXPECT_EQ(Manager("0400")->SaveObjects(nullptr, "SAVETYPE=DELFFYF;", nullptr), 0) << Message(Manager("0400"));
    EXPECT_THAT(Taxes(), ElementsAre("N2 0402 0.00"));
}

TEST_F(YearTest, TakesWhatAFormWritesBack)
{
    IKRV_YKYJ_TaxItemManager *const wages = Manager("0101");
    ASSERT_EQ(wages->Init(), 0) << Message(wages);
    const Ref<IIncomeRow> row = Row(wages, "N1", "0101", {{"SRE", "20000"}});
    const std::tuple<const char *, const char *, const char *> cells[] = {
        {"BQZXKC.ZFGJJ", "1200.5", "1200.50"},
        {"BQZXKC.BQZXKCHJ", "7", "1200.50"}, // computed
        {"LJZXFJKC.ZNJYZC", "-", "0.00"},
        {"SYGS", "－请选择－", ""},
    };
    for (const auto &[property, typed, shown] : cells) {
        wages->SetItemValueByPropName(row.Get(), property, typed);
        (void)row->CalcTax({});
        EXPECT_EQ(wages->GetItemValueByPropName(row.Get(), property), shown) << property;
    }
    EXPECT_FALSE(row->HasProperty("FTYFS"));
}

TEST_F(YearTest, MeasuresDonationsByTheWholeYear)
{
    Enter("0101", "N1", {{"SRE", "15000"}});
    Calculate();
    EnterMonth("202402");
    const std::pair<const char *, int> amounts[] = {{"6000", 0}, {"6000.01", 1}, {"20000.01", -1}};
    for (const auto &[amount, result] : amounts) {
        const Ref<IIncomeRow> row = Row(Manager("0101"), "N1", "0101", {{"SRE", "15000"}, {"ZYKCDJZE", amount}});
        QString caption;
        EXPECT_EQ(Manager("0101")->VerifyObject(row.Get(), caption, {}), result) << amount;
    }
}

// The schedule tells which donations may go beyond 30 %.
TEST_F(YearTest, DeclaresDonationsWithinTheirLimit)
{
    Enter("0101", "N1", {{"SRE", "20000"}, {"ZYKCDJZE", "6000"}}); // of 15,000
    Enter("0103", "N1", {{"SRE", "10000"}, {"ZYKCDJZE", "3000.01"}});
    Calculate();
    const std::tuple<const char *, const char *, double> cases[] = {{"0101", "1500.00", 1500}, {"0103", "0.01", 0.01}};
    for (const auto &[item, excess, inFull] : cases) {
        EXPECT_FALSE(Manager(item)->CanDeclare());
        EXPECT_EQ(Message(Manager(item)), std::string("【王芳】准予扣除的捐赠额超过限额") + excess + "元，请核对。");
        Run("INSERT INTO KRV_FLSD_JZMXB(KJYWRID,SDYF,NSRID,SDXM,MKLX,JZLX,KCJE) VALUES(?,'202401','N1',?,1,?,?)",
            {Company(), QString(item), GetYXLZJZECodeDict()->IndexOfFullDeduction(), inFull});
        EXPECT_TRUE(Manager(item)->CanDeclare()) << Message(Manager(item));
    }
}

// A reduction that was taken back isn't held against what was calculated with it.
TEST_F(YearTest, DeclaresReductionsUpToTheTax)
{
    Enter("0101", "N1", {{"SRE", "4000"}, {"JMSE", "100"}});
    EXPECT_TRUE(Manager("0101")->CanDeclare()) << "nothing is calculated yet";
    Calculate();
    EXPECT_FALSE(Manager("0101")->CanDeclare());
    EXPECT_EQ(Message(Manager("0101")), "【王芳】减免税额不能大于应纳税额。");
    Enter("0101", "N1", {{"SRE", "4000"}, {"JMSE", "0"}});
    EXPECT_TRUE(Manager("0101")->CanDeclare()) << Message(Manager("0101"));
}

// A child that is known since January only makes the year's tax 0; what January was reduced by is no fault of May.
TEST_F(YearTest, DeclaresAMonthWhoseYearWasReducedBefore)
{
    Enter("0101", "N1", {{"SRE", "8000"}, {"JMSE", "50"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 40.00"));
    EnterMonth("202402");
    Enter("0101", "N1", {{"SRE", "8000"}, {"LJZXFJKC.ZNJYZC", "8000"}});
    Calculate();
    EXPECT_TRUE(Manager("0101")->CanDeclare()) << Message(Manager("0101"));
}

// The first row knows what was earned before it; the next ones stand on the row before.
TEST_F(YearTest, AddsUpTheShareIncentivesOfAYear)
{
    EnterMonth("202403");
    Enter("0109", "N1", {{"SRE", "50000"}, {"LJSRE", "100000"}, {"YKJSE", "7480"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 5600.00")); // 150,000 at 20 %
    EnterMonth("202404");
    Enter("0109", "N1", {{"SRE", "10000"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 2000.00"));
    EnterMonth("202406");
    Enter("0109", "N1", {{"SRE", "10000"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 2000.00"));

    // A month that is corrected counts at once, also before those after it are.
    EnterMonth("202403");
    const Ref<IIncomeRow> first = Load(Manager("0109"))->GetTaxItem(0);
    first->SetPropValueByName("SRE", "200000");
    (void)first->CalcTax({});
    EXPECT_EQ(Save(Manager("0109"), {first}, "SAVETYPE=UPDATE;"), 0) << Message(Manager("0109"));
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 35600.00"));
    EnterMonth("202406");
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 3000.00")); // 320,000 at 25 %

    // Nothing is left of rows that were deleted.
    for (const char *month : {"202403", "202404"}) {
        EnterMonth(month);
        EXPECT_EQ(Manager("0109")->SaveObjects(nullptr, "SAVETYPE=DELFFYF;", nullptr), 0) << Message(Manager("0109"));
    }
    EnterMonth("202406");
    EXPECT_TRUE(GetYKYJUnevenTaxManager()->Prepare(nullptr));
    EXPECT_THAT(Marked(), ElementsAre("N1"));
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 300.00"));
    // But what somebody enters stays.
    const Ref<IIncomeRow> row = Load(Manager("0109"))->GetTaxItem(0);
    row->SetPropValueByName("LJSRE", "26000");
    (void)row->CalcTax({});
    EXPECT_EQ(Save(Manager("0109"), {row}, "SAVETYPE=UPDATE;"), 0) << Message(Manager("0109"));
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 1080.00"));
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 1080.00"));
}

// Rows that wait for an amount: wages for employees, and for agents and brokers what each of them gets.
TEST_F(YearTest, PreparesRowsForWhoExpectsAnIncome)
{
    for (const char *nsrid : {"N4", "N5", "N6"})
        AddPerson(nsrid, nsrid, "李梅");
    Run("UPDATE KRV_NSRJCXXZB SET RZSGRQ='2020-01-01', RZSGLX=CASE NSRID WHEN 'N2' THEN 21 WHEN 'N3' THEN 22 WHEN "
        "'N4' THEN 23 WHEN 'N5' THEN 29 ELSE 10 END");
    Run("UPDATE KRV_NSRJCXXZB SET LZRQ='2023-12-31' WHERE NSRID='N6'");
    GetTaxNsrManager()->ReSet();
    for (const char *paid : {"202401", "202402"}) { // this month, and a past one
        GlobalSystemBusinessInfo()->SetKJYF(paid);
        for (const char *item : {"0101", "0402"}) {
            Ref<INsrItems> persons = GetTaxNsrManager()->NewNsrItems();
            ASSERT_EQ(Manager(item)->LoadNsrByOption(persons, true, nullptr, prWithoutRows, nullptr, {}), 0);
            EXPECT_EQ(persons->GetCount(), *item == '0' && QString(item) == "0101" ? 1 : 2);
            ASSERT_EQ(Manager(item)->GenerateZeroSRObjects(persons.Get(), nullptr, nullptr, "SDXM=0101;"), 0)
                << Message(Manager(item));
        }
        EXPECT_THAT(Taxes(), ElementsAre("N1 0101 0.00", "N2 0402 0.00", "N3 0403 0.00")) << paid;
        Run("DELETE FROM KRV_YKYJ_GZXJB");
        Run("DELETE FROM KRV_YKYJ_FGZXJB");
        (void)GetYKYJCategoryManager()->ReSet();
    }

    EnterMonth("202401");
    // He was corrected to an employee, with the day of hiring that he had as a student.
    Run("INSERT INTO KRV_NSRRZLSB VALUES(?,'N1',23,'2020-01-01','2019-12-31')", {Company()});
    const std::tuple<const char *, const char *, bool> labour[] = {
        {"N2", "0402", true}, {"N2", "0403", false}, {"N4", "0402", false}, {"N4", "0403", false},
        {"N4", "0489", true}, {"N5", "0402", false}, {"N1", "0489", true},  {"N1", "0402", false}};
    for (const auto &[nsrid, item, isAllowed] : labour) {
        QString caption;
        const Ref<IIncomeRow> row = Row(Manager("0402"), nsrid, item, {{"SRE", "1000"}});
        EXPECT_EQ(Manager("0402")->VerifyObject(row.Get(), caption, {}) == 0, isAllowed) << nsrid << item;
    }
}

// But that of who does other work from a day within the month.
TEST_F(YearTest, CopiesNoWageOfWhoHasLeft)
{
    for (const char *nsrid : {"N1", "N2", "N3"})
        Enter("0101", nsrid, {{"SRE", "10000"}});
    Run("UPDATE KRV_NSRJCXXZB SET LZRQ='2024-01-31' WHERE NSRID='N1'");
    Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=29,RZSGRQ='2024-02-15' WHERE NSRID='N3'");
    Run("INSERT INTO KRV_NSRRZLSB VALUES(?1,'N3',10,'2020-01-01',''),(?1,'N1',29,'2024-03-10','')", {Company()});
    GetTaxNsrManager()->ReSet();
    EnterMonth("202402");
    QString text;
    IKRV_YKYJ_TaxItemManager *const wages = Manager("0101");
    ASSERT_EQ(wages->ImportFromPreMonth("202402", text, nullptr, nullptr), 0) << Message(wages);
    EXPECT_THAT(Report(wages).toStdString(), HasSubstr("31N1]，人员已于[2024-01-31]离职。"));
    EXPECT_THAT(Taxes(), ElementsAre("N2 0101 0.00", "N3 0101 0.00"));
    Run("DELETE FROM KRV_YKYJ_GZXJB WHERE SDYF='202402'");
    EnterMonth("202402");
    Ref<INsrItems> persons = GetTaxNsrManager()->NewNsrItems();
    ASSERT_EQ(wages->LoadNsrByOption(persons, true, nullptr, prWithoutRows, nullptr, {}), 0);
    ASSERT_EQ(wages->GenerateZeroSRObjects(persons.Get(), nullptr, nullptr, "SDXM=0101;"), 0) << Message(wages);
    EXPECT_THAT(Taxes(), ElementsAre("N2 0101 0.00", "N3 0101 0.00"));
}

// He was entered as 其他 and put right with the day that he had; that he does other work from March on is known
// already.
TEST_F(YearTest, CopiesWhoWasEnteredAsTheWrongKind)
{
    Enter("0101", "N1", {{"SRE", "10000"}});
    Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=21,RZSGRQ='2024-03-01' WHERE NSRID='N1'");
    Run("INSERT INTO KRV_NSRRZLSB VALUES(?1,'N1',29,'2020-01-01',''),(?1,'N1',10,'2020-01-01','')", {Company()});
    GetTaxNsrManager()->ReSet();
    EnterMonth("202402");
    QString text;
    ASSERT_EQ(Manager("0101")->ImportFromPreMonth("202402", text, nullptr, nullptr), 0) << Message(Manager("0101"));
    EXPECT_THAT(Taxes(), ElementsAre("N1 0101 0.00")) << Report(Manager("0101")).toStdString();
}

// What he was paid as a student until he was put right is taxed as before when it is amended: three months are
// deducted.
TEST_F(YearTest, KeepsTheMonthsOfWhoWasEnteredAsTheWrongKind)
{
    Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=23,RZSGRQ='2024-01-05' WHERE NSRID='N1'");
    GetTaxNsrManager()->ReSet();
    for (const auto &[month, amount] : {std::pair{"202401", "6250"}, {"202402", "6250"}, {"202403", "12500"}}) {
        EnterMonth(month);
        Enter("0489", "N1", {{"SRE", amount}});
        Calculate();
    }
    EXPECT_THAT(Taxes(), ElementsAre("N1 0489 150.00"));
    Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=10 WHERE NSRID='N1'");
    Run("INSERT INTO KRV_NSRRZLSB VALUES(?,'N1',23,'2024-01-05','')", {Company()});
    GetTaxNsrManager()->ReSet();
    EnterMonth("202403");
    EXPECT_THAT(Calculate(), ElementsAre("N1 0489 150.00"));
}

// A whole column is changed at once, within what its form would take.
TEST_F(YearTest, ChangesDonationsWithinTheirLimit)
{
    Enter("0101", "N1", {{"SRE", "15000"}}); // taxed on 10,000
    IKRV_YKYJ_TaxItemManager *const wages = Manager("0101");
    const std::tuple<const char *, const char *, const char *> cases[] = {
        {"3000", "成功编辑[1]条", "王芳]："},
        {"3000.01", "成功编辑[1]条", "超过应纳税所得额的30%"},
        {"10000.01", "成功编辑[0]条", "准予扣除的捐赠额不能大于应纳税所得额。"},
    };
    for (const auto &[amount, count, message] : cases) {
        const Ref<IIncomeRows> rows = Load(wages);
        (void)wages->ModifyEntireColumn(rows.Get(), "=", "准予扣除的捐赠额", amount, nullptr);
        const QString report = Report(wages);
        EXPECT_TRUE(report.contains(count)) << report.toStdString();
        EXPECT_EQ(report.contains(message), QString(amount) != "3000") << report.toStdString();
    }
    // What a trigger keeps from the table isn't called done.
    Run("CREATE TRIGGER KEEP BEFORE UPDATE ON KRV_YKYJ_GZXJB BEGIN SELECT RAISE(ABORT,'locked'); END");
    (void)wages->ModifyEntireColumn(Load(wages).Get(), "=", "本期收入", "9000", nullptr);
    EXPECT_TRUE(Report(wages).contains("成功编辑[0]条"));
}

TEST_F(YearTest, GivesEverybodyOneBonusAYear)
{
    Enter("0103", "N1", {{"SRE", "36000"}});
    const std::tuple<const char *, const char *, int> cases[] = {
        {"202401", "N1", 0}, {"202405", "N1", -1}, {"202405", "N2", 0}, {"202501", "N1", 0}};
    for (const auto &[month, nsrid, result] : cases) {
        EnterMonth(month);
        QString caption;
        const Ref<IIncomeRow> row = Row(Manager("0103"), nsrid, "0103", {{"SRE", "100"}});
        EXPECT_EQ(Manager("0103")->VerifyObject(row.Get(), caption, "SAVETYPE=UPDATE;"), result) << month << nsrid;
        EXPECT_EQ(QString::fromStdString(Message(Manager("0103"))).contains("一个纳税年度内只能使用一次。"),
                  result != 0);
    }
}

TEST_F(YearTest, FillsShareIncentivesFromEarlierRows)
{
    Enter("0109", "N1", {{"SRE", "100000"}});
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 7480.00"));
    EnterMonth("202402");
    const Ref<IIncomeRow> row = Row(Manager("0109"), "N1", "0109", {{"SRE", "100000"}});
    auto *const incentives = As<IKRV_YKYJ_TaxItemManagerGQJL>(Manager("0109"));
    ASSERT_TRUE(incentives);
    EXPECT_EQ(incentives->PrepareGQJL(row.Get()), 0);
    EXPECT_EQ(row->YKJSE(), 7480);
    EXPECT_EQ(Save(Manager("0109"), {row}), 0);
    EXPECT_THAT(Calculate(), ElementsAre("N1 0109 15600.00"));
    Ref<IYKYJCalcItems> items;
    ASSERT_EQ(GetYKYJUnevenTaxManager()->LoadCalcItems("0109", items, {}), 0);
    EXPECT_EQ(items->GetItem(0)->LJSRE(), 100000);
}

TEST_F(YearTest, ClearsWhatMayNotBeDeducted)
{
    for (const char *month : {"202401", "202402"}) {
        Run("INSERT INTO KRV_YKYJ_QNJMXB(KJYWRID,WYID,NSRID,SDYF,SDXM,SRE,NJ,QT,BQQTKCHJ,KCJJCHJ,SYJKBX,SYYLBX,GXBZ) "
            "VALUES(?,?,'N1',?,'0103',1000,30,5,35,35,0,0,0)",
            {Company(), QString(month), QString(month)});
    }
    bool ofBonuses = false;
    bool donations = true;
    EXPECT_EQ(GetYKYJCategoryManager()->ClearForbiddenDeductions(ofBonuses, donations), 0);
    EXPECT_TRUE(ofBonuses);
    EXPECT_FALSE(donations);
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(SDYF||' '||NJ||' '||BQQTKCHJ||' '||GXBZ) FROM KRV_YKYJ_QNJMXB"),
              "202401 0 5 1,202402 30 35 0");
    EXPECT_EQ(GetYKYJCategoryManager()->ClearForbiddenDeductions(ofBonuses, donations), 0);
    EXPECT_FALSE(ofBonuses);
}

} // namespace
