#include "YearTest.h"

namespace {

using testing::ElementsAre;

// January is amended while February is declared.
class AmendmentTest : public YearTest {
protected:
    AmendmentTest()
    {
        Enter("0101", "N1", {{"SRE", "12000"}, {"ZNJYZC", "2000"}});
        Calculate();
        const char *const declare = "INSERT INTO KRV_YKYJ_SBZB(WYSBH,KJYWRID,SDYF,KJYF,SBCS,SBLX,SBBZ,SBFKBZ,SBLSH) "
                                    "VALUES(?,?,?,?,?,?,?,?,?)";
        Run("DELETE FROM KRV_YKYJ_SBZB");
        Run(declare, {QString("1"), Company(), QString("202401"), QString("202402"), 1, 0, 2, 3, QString("S1")});
        Run(declare, {QString("2"), Company(), QString("202402"), QString("202403"), 1, 0, 2, 3, QString("S2")});
        Run(declare, {QString("3"), Company(), QString("202401"), QString("202402"), 2, 1, 0, 0, QString()});
        Run("INSERT INTO KRV_YKYJ_GZXJBBG SELECT * FROM KRV_YKYJ_GZXJB");
        EnterMonth("202401");
    }
    static int Change(const char *nsrid, const Values &values)
    {
        return Save(Manager("0101"), {Row(Manager("0101"), nsrid, "0101", values)});
    }
};

TEST_F(AmendmentTest, BringsNoNewPersonsAndNoOtherDeductions)
{
    EXPECT_EQ(Change("N1", {{"SRE", "15000"}, {"ZNJYZC", "2000"}}), 0) << Message(Manager("0101"));
    EXPECT_EQ(Change("N1", {{"SRE", "15000"}, {"ZNJYZC", "1000"}}), -1);
    EXPECT_THAT(
        Message(Manager("0101")),
        testing::AllOf(testing::StartsWith("由于后期已申报，本期申报表更正时，不允许新增人员和修改累计专项附加扣除额"),
                       testing::HasSubstr("王芳"), testing::HasSubstr("【撤销更正】")));
    EXPECT_EQ(Change("N2", {{"SRE", "15000"}}), -1);
    Run("UPDATE KRV_YKYJ_SBZB SET ZFBZ=1 WHERE SDYF='202402'"); // voided: nothing is based on this month any more
    EXPECT_EQ(Change("N2", {{"SRE", "15000"}}), 0) << Message(Manager("0101"));
}

// The payroll is imported again, and knows nothing of deductions.
TEST_F(AmendmentTest, GivesRowsThatAreMadeAgainWhatIsDeclared)
{
    Run("UPDATE KRV_YKYJ_GZXJBBG SET GRYLJ=1000");
    IKRV_YKYJ_TaxItemManager *const wages = Manager("0101");
    ASSERT_EQ(wages->SaveObjects(nullptr, "SAVETYPE=DELFFYF;", nullptr), 0) << Message(wages);
    const auto row = [&](const char *nsrid, const Values &values) { return Row(wages, nsrid, "0101", values); };
    EXPECT_EQ(Save(wages, {row("N1", {{"SRE", "15000"}}), row("N2", {{"SRE", "15000"}})}), -1);
    EXPECT_THAT(Message(wages), testing::HasSubstr("涉及1人：Li"));
    EXPECT_EQ(Save(wages, {row("N1", {{"SRE", "15000"}, {"ZNJYZC", "1000"}})}), -1);
    EXPECT_EQ(Save(wages, {row("N1", {{"SRE", "15000"}})}), 0) << Message(wages);
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 210.00")); // of 15,000 - 5,000 - 2,000 - 1,000

    // The same when nothing follows: who has settled the year may not be declared otherwise in its December.
    Run("UPDATE KRV_YKYJ_SBZB SET ZFBZ=1 WHERE SDYF='202402'");
    ASSERT_EQ(wages->SaveObjects(nullptr, "SAVETYPE=DELFFYF;", nullptr), 0) << Message(wages);
    EXPECT_EQ(Save(wages, {row("N1", {{"SRE", "15000"}}), row("N2", {{"SRE", "15000"}})}), 0) << Message(wages);
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 210.00", "N2 0101 300.00"));
    EXPECT_EQ(Change("N1", {{"SRE", "15000"}, {"ZNJYZC", "0"}}), 0) << Message(wages);
    EXPECT_THAT(Calculate(), ElementsAre("N1 0101 300.00", "N2 0101 300.00")) << "a row that is there changes";
}

// Somebody's particulars have changed since: the later months were calculated with the old ones.
TEST_F(AmendmentTest, KeepsTheBasicDeductionIfAsked)
{
    Run("UPDATE KRV_NSRJCXXZB SET SFKCJCFY=0");
    GetTaxNsrManager()->ReSet();
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    const std::pair<const char *, const char *> cases[] = {{"JCFY=0;", "N1 0101 150.00"},
                                                           {"JCFY=1;", "N1 0101 300.00"}};
    for (const auto &[params, expected] : cases) {
        ASSERT_TRUE(tax->Prepare(nullptr));
        EXPECT_THAT(Marked(), ElementsAre("N1")) << params;
        ASSERT_EQ(tax->Calculate({}, {}, nullptr, params), 0);
        ASSERT_TRUE(tax->StoreResults(nullptr));
        EXPECT_THAT(Taxes(), ElementsAre(expected));
        ASSERT_TRUE(tax->Prepare(nullptr));
        EXPECT_THAT(Marked(), ElementsAre()) << params;
        Run("UPDATE KRV_YKYJ_GZXJB SET GXBZ=1");
    }
}

} // namespace
