/*
 * Runs the whole life of a monthly declaration for foreign employees against a practice tax
 * authority and a local database. Income rows are entered and saved, and the category manager
 * turns them into a declaration record that is declared, answered, amended, revoked or
 * invalidated. The tests then compare three places: the local tables, the files that were sent and
 * the reasons given to the user. Much of this depends on order: people must be known before rows
 * are entered, treaty schedules are filled after their rows, and a month has to be accepted before
 * it can be amended. The later tests move between March, April and May 2024 to see how yearly sums
 * follow a change in an earlier month.
 */
#include "fixtures/DeclaredMonthTest.h"
#include "fixtures/Foreigners.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/nonresident/IEarlierMonths.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// What a company does each month for its foreigners, with a practice tax authority that knows them.
class DeclareTest : public ForeignersTest<DeclaredMonthTest<&KRV_FJM_CategoryManager>> {
protected:
    // Puts three people on file with the authority under the company's own number. ZZHM is "P"
    // plus the id, so F1 becomes PF1, which a later test expects to see beside the name.
    DeclareTest()
    {
        const QString company = GetGlobalVars()->GetKjywrInfo()->DJXH();
        // Only the first entry spells out its type; the others are converted to that same pair.
        for (const auto &[nsrid, name] : {std::pair{"F1", "Anna Keller"}, {"F2", "Bo Lind"}, {"F3", "Cem Ak"}}) {
            m_authority.SetDocument("person", company + "/31" + nsrid, company,
                                    {{"XM", name}, {"ZZHM", QString("P") + nsrid}});
        }
        // Reset after the documents are in place, so that the manager starts from an authority
        // that already has these people.
        GetTaxNsrManager()->ReSet();
    }

    // Completes a treaty schedule item for each royalty row with a treaty rate. Call it after such
    // rows are entered and before declaring. The month is fixed, so it serves only tests that work
    // in May 2024.
    static void FillSchedules()
    {
        IKRV_FJM_JMXXManager *const schedules = KRV_FJM_JMXXManager();
        ASSERT_EQ(schedules->Init("202405", {}), 0) << schedules->GetErrorInfo()->GetMessage().toStdString();
        for (int index = 0; index < schedules->GetSSXDItems()->GetCount(); ++index) {
            IKRV_FJM_SSXDItem *const item = schedules->GetSSXDItems()->GetItem(index);
            // The "<" in SM is deliberate: it has to survive both the XML that is sent and the
            // restoring of an amendment, and tests read it back unchanged.
            for (const auto &[property, value] : {std::pair{"XDNR", "07"},
                                                  {"SSXDDM", "276001"},
                                                  {"JMG_DQ", "040"},
                                                  {"ZCBH", "第四条"},
                                                  {"SM", "a < b"}})
                item->SetPropValueByName(property, value);
            EXPECT_EQ(schedules->SaveSSXDObject(item, {}), 0) << schedules->GetErrorInfo()->GetMessage().toStdString();
        }
    }
};

TEST_F(DeclareTest, WalksTheMonth)
{
    Enter("F1", "0102", {{"SRE", "30000"}});
    // The treaty rate is a percentage: 50000 less a fifth for expenses is 40000, and 10 % of that
    // is 4000. The salary above gives (30000 - 5000) × 20 % - 1410 = 3590.
    Enter("F2", "0600", {{"SRE", "50000"}, {"XDSL", "10"}, {"BZ", "专利"}});
    EXPECT_EQ(Record()->SBRS(), 2);
    EXPECT_EQ(Record()->SRE(), Money(80000));
    EXPECT_EQ(Record()->YBTSE(), Money(7590)); // 3590 and 4000

    // The records are as before when the tax authority sends the declaration back.
    Enter("F3", "1003", {{"SRE", "100"}, {"BZ", "退回申报"}});
    // The remark on the 1003 row makes the practice authority reject the declaration, while the
    // treaty schedule belongs to the royalty row entered earlier.
    FillSchedules();
    ASSERT_EQ(Manager()->Declare(Record(), nullptr), 0) << Reason();
    // While the first declaration waits for its answer, a second one is refused with a reason.
    EXPECT_EQ(Manager()->Declare(Record(), nullptr), -1);
    EXPECT_EQ(Reason(), "当前申报记录不可执行申报操作。");
    // Zero means only that an answer was fetched. That the authority rejected the declaration
    // shows in the caption alone.
    ASSERT_EQ(Manager()->Feedback(Record(), nullptr), 0) << Reason();
    EXPECT_EQ(Caption(), "申报失败");
    // The row that provokes the rejection has to go before the next attempt; the tax due is then
    // 7590 again.
    ASSERT_EQ(Save(ManagerOf("1003"), {Load(ManagerOf("1003"))->GetTaxItem(0)}, "SAVETYPE=DELETE;"), 0);

    DeclareAndGetAccepted();
    EXPECT_EQ(Caption(), "申报成功,待缴款");
    // Of these, 055 carries the treaty schedule and 020 the rows of income, as
    // ReportsEachKindOfRow reads them.
    EXPECT_EQ(SentFiles(Record()->SBLSH()).keys(),
              QStringList({"TaxMLBd_A061001054.xml", "TaxMLBd_A061001055.xml", "TaxMLBd_A061005020.xml"}));
    // Payments are filed under SBXH, whereas the sent files are looked up by SBLSH.
    EXPECT_EQ(m_authority.Document("payment", Record()->SBXH())["ybtye"], "7590.00");
    EXPECT_NE(Save(ManagerOf("0102"), {NewRow("F3", "0102", {{"SRE", "1"}})}), 0); // declared

    // Revoking an amendment brings back rows and schedules.
    ASSERT_EQ(Manager()->StartAmend(Record(), nullptr), 0) << Reason();
    // The amendment is made to differ from what was declared in both rows and schedules, so that
    // revoking it has something to restore in each.
    ASSERT_EQ(ManagerOf("0600")->SaveObjects(Load(ManagerOf("0600")).Get(), "SAVETYPE=DELETE;", nullptr), 0);
    // With the royalty row gone, a forced Init followed by ClearZeroList leaves no schedule
    // behind, which the count below confirms.
    ASSERT_EQ(KRV_FJM_JMXXManager()->Init("202405", "FORCEUPDATE"), 0);
    ASSERT_EQ(KRV_FJM_JMXXManager()->ClearZeroList(), 0);
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FJM_SSXDSXB"), "0");
    ASSERT_EQ(Manager()->RevokeAmend(Record(), nullptr), 0) << Reason();
    // Joins the content code 07 and the note "a < b", so one comparison covers both restored
    // columns.
    EXPECT_EQ(Read("SELECT XDNRDM||SM FROM KRV_FJM_SSXDSXB"), "07a < b");
    EXPECT_EQ(ManagerOf("0600")->GetCurrentSRE(), Money(50000));

    // Invalidating an accepted declaration returns the month to its undeclared state, from where
    // it can be declared anew.
    ASSERT_EQ(Manager()->InvalidDeclare(Record(), nullptr), 0) << Reason();
    EXPECT_EQ(Caption(), "待申报");
    DeclareAndGetAccepted();
}

// Another computer has declared the month: it is amended as it stands there, or not at all.
TEST_F(DeclareTest, AmendsWhatWasDeclaredElsewhereAsAWhole)
{
    // Rows of both income tables and the declaration record itself are what the other computer has
    // and this one is to lack.
    const QStringList tables{"KRV_FJM_LDSDB", "KRV_FJM_FLDSDB", "KRV_FJM_SBZB"};
    // Sorting by SDXM makes the text independent of the order in which rows were restored. Without
    // any rows GROUP_CONCAT yields null, which is compared as an empty text.
    const auto rows = [] {
        return Read("SELECT GROUP_CONCAT(SDXM||' '||SRE||' '||YBTSE) FROM (SELECT SDXM,SRE,YBTSE FROM KRV_FJM_LDSDB "
                    "UNION ALL SELECT SDXM,SRE,YBTSE FROM KRV_FJM_FLDSDB ORDER BY 1)");
    };
    Enter("F1", "0102", {{"SRE", "30000"}});
    Enter("F3", "0401", {{"SRE", "10000"}});
    // The share and the rate in these two rows are typed in, so comparing the tax as well as the
    // income shows more than that the rows exist.
    Enter("F3", "0701", {{"SRE", "10000"}, {"JJBL", "50"}});
    Enter("F3", "0801", {{"SRE", "5000"}, {"SL", "10"}});
    const QString declared = rows();
    DeclareAndGetAccepted();
    ASSERT_EQ(AmendFromElsewhere(tables), 0) << Reason();
    EXPECT_EQ(rows(), declared);
    Enter("F2", "0600", {{"SRE", "30000"}, {"XDSL", "10"}});
    FillSchedules();
    DeclareAndGetAccepted();
    // The treaty's schedules can't be had from the authority, so the amendment is refused and the
    // tables stay empty instead of receiving only the rows.
    EXPECT_EQ(AmendFromElsewhere(tables), -1);
    EXPECT_THAT(Reason(), HasSubstr("附表")) << "the treaty";
    EXPECT_EQ(rows(), "");
}

TEST_F(DeclareTest, ReportsEachKindOfRow)
{
    // Income of earlier months is reported together with that of this month: 60000 + 60000 gives
    // the 120000 expected under sre.
    Enter("F1", "0109", {{"SRE", "60000"}, {"LJXQSR", "60000"}});
    Enter("F2", "0600", {{"SRE", "50000"}, {"XDSL", "10"}, {"BZ", "a & b"}});
    Enter("F3", "0401", {{"SRE", "10000"}});
    Enter("F3", "0701", {{"SRE", "10000"}, {"JJBL", "50"}});
    // The special number stands for no single person, hence the empty name in the last place of
    // nsrxm.
    Enter(GetZZLXCodeDict()->GetHzsbSpecialNo().toUtf8(), "0703", {{"SRE", "1000"}});
    FillSchedules();
    DeclareAndGetAccepted();
    const auto files = SentFiles(Record()->SBLSH());
    const QByteArray report = files["TaxMLBd_A061005020.xml"];
    // Each list holds one text per row in the order of sdxmdm, with "" for an element left empty.
    // hjSre and sffbmsb occur once in the file. Percentages are sent as fractions, so 10 becomes
    // 0.1 and 50 becomes 0.5. The relief of 3590 is the ordinary tax, 40000 × 30 % - 4410 = 7590,
    // less the 4000 due under the treaty.
    const struct {
        const char *element;
        QStringList texts;
    } cases[] = {
        {"nsrxm", {"Anna Keller", "Bo Lind", "Cem Ak", "Cem Ak", ""}},
        {"sdxmdm", {"0109", "0600", "0401", "0701", "0703"}},
        {"sre", {"120000", "50000", "10000", "10000", "1000"}},
        {"fy", {"", "10000", "2000", "", ""}},
        {"sl1", {"0.2", "0.3", "0.1", "0.2", "0.2"}},
        {"jmse", {"0", "3590", "0", "0", "0"}},
        {"xdsl", {"", "0.1", "", "", ""}},
        {"jjbl", {"", "", "", "0.5", ""}},
        {"bz", {"", "a & b", "", "", ""}},
        {"hjSre", {"191000.00"}},
        {"sffbmsb", {"N"}},
    };
    for (const auto &test : cases)
        EXPECT_EQ(Texts(report, test.element), test.texts) << test.element;

    // Only the royalty has a treaty, so each list has one entry. Of the code 276001 just the
    // leading 276 is sent, and the article goes out as a code instead of its text.
    const QByteArray treaties = files["TaxMLBd_A061001055.xml"];
    EXPECT_EQ(Texts(treaties, "gjhdqszdm"), QStringList("040"));
    EXPECT_EQ(Texts(treaties, "xdgjhdqDm"), QStringList("276"));
    EXPECT_EQ(Texts(treaties, "jmse"), QStringList("3590"));
    EXPECT_EQ(Texts(treaties, "fjmnszcyj"), QStringList("3"));
    EXPECT_EQ(Texts(treaties, "qsm"), QStringList("a < b"));
}

// Incentives are taxed with what the year has brought before: an amended month changes those after it.
TEST_F(DeclareTest, AmendsLaterIncentivesWithTheSumsOfNow)
{
    IIncomeItemManager *const incentives = ManagerOf("0109");
    // Every move sets all stored declaration times back five minutes, so a month declared before
    // the move is clearly older than one declared after it. The category manager is reset once the
    // month has changed.
    const auto go = [&](const char *month) {
        Run("UPDATE KRV_FJM_SBZB SET SBSJ=DATETIME(SBSJ,'-5 minutes')"); // time goes by
        SwitchTo(month);
        (void)KRV_FJM_CategoryManager()->ReSet();
    };
    go("202403");
    Enter("F1", "0109", {{"SRE", "60000"}});
    DeclareAndGetAccepted();
    const auto enter = [&](const char *month) {
        go(month);
        const Ref<IIncomeRow> row = NewRow("F1", "0109", {{"SRE", "50000"}});
        ASSERT_EQ(incentives->UpdateTaxItemBasicData(row.Get(), nullptr, 0) + row->CalcTax({}), 0);
        ASSERT_EQ(Save(incentives, {row}), 0) << Message(incentives);
    };
    enter("202404");
    DeclareAndGetAccepted();
    // May is saved but not declared, with sums that still rest on March's 60000.
    enter("202405");
    go("202403");
    ASSERT_EQ(Manager()->StartAmend(Record(), nullptr), 0) << Reason();
    const Ref<IIncomeRow> march = Load(incentives)->GetTaxItem(0);
    march->SetSRE(80000);
    ASSERT_EQ(march->CalcTax({}), 0);
    ASSERT_EQ(Save(incentives, {march}, "SAVETYPE=UPDATE;"), 0) << Message(incentives);
    DeclareAndGetAccepted();

    go("202405"); // an amendment may be started from another month
    // The call succeeds and still leaves a reason: it names the people whose sums were changed by
    // the amended March.
    ASSERT_EQ(Manager()->StartAmend(Manager()->LoadData("202404").Get(), nullptr), 0) << Reason();
    EXPECT_THAT(Reason(), HasSubstr("Anna Keller"));
    go("202404");
    const Ref<IIncomeRow> amended = Load(incentives)->GetTaxItem(0);
    EXPECT_EQ(amended->GetPropValueByName("LJXQSR"), "80000.00");
    EXPECT_EQ(amended->YKJSE(), march->YBTSE());
    // A fresh row with March's new income and tax typed in serves as the yardstick, so no tax
    // amount has to be written into the test.
    const Ref<IIncomeRow> anew = NewRow("F1", "0109", {{"SRE", "50000"}, {"LJXQSR", "80000"}});
    anew->SetYKJSE(march->YBTSE());
    ASSERT_EQ(anew->CalcTax({}), 0);
    EXPECT_EQ(amended->YBTSE(), anew->YBTSE());
    EXPECT_EQ(Record()->YBTSE(), anew->YBTSE());
    DeclareAndGetAccepted();

    // May isn't declared yet: its page brings it up to date, once.
    go("202405");
    auto *const earlier = As<IEarlierMonths>(incentives);
    // The first call corrects the saved row and names the person; the second finds nothing left to
    // do.
    EXPECT_THAT(earlier->FollowAmendments().toStdString(), HasSubstr("Anna Keller"));
    EXPECT_EQ(earlier->FollowAmendments(), "");
    EXPECT_EQ(earlier->FindOutdatedSums(), QStringList());
    const Ref<IIncomeRow> may = Load(incentives)->GetTaxItem(0);
    // March's amended 80000 plus April's 50000.
    EXPECT_EQ(may->GetPropValueByName("LJXQSR"), "130000.00");
    EXPECT_EQ(may->YKJSE(), march->YBTSE() + amended->YBTSE());
    EXPECT_EQ(Record()->YBTSE(), may->YBTSE());
}

// March was forgotten. April was declared without it, or with it when it had been entered already.
TEST_F(DeclareTest, AmendsIncentivesWithAMonthThatWasDeclaredLate)
{
    IIncomeItemManager *const incentives = ManagerOf("0109");
    const auto go = [&](const char *month) {
        Run("UPDATE KRV_FJM_SBZB SET SBSJ=DATETIME(SBSJ,'-5 minutes')"); // time goes by
        SwitchTo(month);
        (void)KRV_FJM_CategoryManager()->ReSet();
    };
    go("202404");
    Enter("F1", "0109", {{"SRE", "50000"}});
    DeclareAndGetAccepted();
    go("202403");
    Enter("F1", "0109", {{"SRE", "60000"}});
    // March's tax, which April should count as already withheld.
    const Money withheld = Load(incentives)->GetTaxItem(0)->YBTSE();
    DeclareAndGetAccepted();
    go("202404");
    // In the first round April knows nothing of March, so starting the amendment adds the sums and
    // says so. In the second the declared row has them already, so the figures are the same but
    // there is no news.
    for (const bool isNews : {true, false}) {
        EXPECT_EQ(incentives->GetCurrentYKJSE(), isNews ? Money() : withheld);
        ASSERT_EQ(Manager()->StartAmend(Record(), nullptr), 0) << Reason();
        EXPECT_EQ(QString::fromStdString(Reason()).contains("Anna Keller"), isNews);
        EXPECT_EQ(Load(incentives)->GetTaxItem(0)->GetPropValueByName("LJXQSR"), "60000.00");
        EXPECT_EQ(incentives->GetCurrentYKJSE(), withheld) << "which the sending page shows";
        // Revoking restores April from this table. Writing March's sums into it first makes the
        // restored row one that had been declared with them, which the second round starts from.
        if (isNews)
            Run("UPDATE KRV_FJM_LDSDBBG SET LJXQSR=60000,YKJSE=?", {withheld});
        ASSERT_EQ(Manager()->RevokeAmend(Record(), nullptr), 0) << Reason();
    }
}

// Nothing is added each time that the page opens.
TEST_F(DeclareTest, LeavesTheSumsOfAnOpenMonthWhenNoTaxHasChanged)
{
    IIncomeItemManager *const incentives = ManagerOf("0109");
    const auto go = [&](const char *month) {
        Run("UPDATE KRV_FJM_SBZB SET SBSJ=DATETIME(SBSJ,'-5 minutes')");
        SwitchTo(month);
        (void)KRV_FJM_CategoryManager()->ReSet();
    };
    go("202404");
    // The exempt 50000 and 10000 cover the whole income of 60000. The amendment below moves all of
    // it to MSSD, so the amounts shift but the tax stays the same.
    Enter("F1", "0109", {{"SRE", "60000"}, {"MSSD", "50000"}, {"QT", "10000"}});
    DeclareAndGetAccepted();
    ASSERT_EQ(Manager()->StartAmend(Record(), nullptr), 0) << Reason();
    const Ref<IIncomeRow> april = Load(incentives)->GetTaxItem(0);
    april->SetPropValueByName("MSSD", "60000");
    april->SetPropValueByName("QT", "0");
    ASSERT_EQ(april->CalcTax({}), 0);
    ASSERT_EQ(Save(incentives, {april}, "SAVETYPE=UPDATE;"), 0) << Message(incentives);
    DeclareAndGetAccepted();
    go("202405");
    Enter("F1", "0109", {{"SRE", "90000"}, {"LJXQSR", "60000"}, {"MSSD", "60000"}});
    // Opened twice, because an amount wrongly added at each opening would build up.
    for (int opened = 0; opened < 2; ++opened)
        EXPECT_EQ(As<IEarlierMonths>(incentives)->FollowAmendments(), "");
    EXPECT_EQ(Load(incentives)->GetTaxItem(0)->MSSD(), Money(60000));
}

// April was declared on another computer: its rows aren't here.
TEST_F(DeclareTest, LaterMonthsKnowWhatAnotherComputerDeclared)
{
    SwitchTo("202404");
    Enter("F1", "0109", {{"SRE", "60000"}});
    Enter("F1", "0104", {{"SRE", "30000"}});
    // The database gives a whole amount without decimals while the property shows two, so this
    // fits only as long as the tax is a whole number.
    const QString withheld = Read("SELECT YBTSE FROM KRV_FJM_LDSDB WHERE SDXM='0109'") + ".00";
    DeclareAndGetAccepted();
    // Wiped only after acceptance: from here on the authority alone knows April.
    for (const char *table : {"KRV_FJM_LDSDB", "KRV_FJM_SBZB", "KRV_SBJLB"})
        Run(QStringLiteral("DELETE FROM ") + table);
    SwitchTo("202405");
    (void)KRV_FJM_CategoryManager()->ReSet();

    // Prepares a row as the entry page would: fetch the sums of earlier months, calculate with
    // them, then verify. Returns the row with its first problem, or an empty text if there is
    // none. Nothing is saved.
    const auto check = [](const char *nsrid, const char *sdxm) {
        const Ref<IIncomeRow> row = NewRow(nsrid, sdxm, {{"SRE", "1000"}});
        EXPECT_EQ(ManagerOf(sdxm)->UpdateTaxItemBasicData(row.Get(), nullptr, 0), 0) << Message(ManagerOf(sdxm));
        EXPECT_EQ(row->CalcTax({}), 0);
        QString property;
        (void)row->Verify(property, {});
        return std::pair(row, row->ErrorMsg().isEmpty() ? std::string() : row->GetFirstVerifyMsg().toStdString());
    };
    const auto [incentive, problem] = check("F1", "0109");
    EXPECT_EQ(problem, "");
    EXPECT_EQ(incentive->GetPropValueByName("LJXQSR"), "60000.00");
    EXPECT_EQ(incentive->GetPropValueByName("YKJSE"), withheld);
    // F1 already had this kind of income in April, and that is found although the local rows are
    // gone.
    EXPECT_THAT(check("F1", "0104").second, HasSubstr("该人员在[2024]年[04]月已填写"));

    // Before the month is sent they are asked for again, however short a time ago that was.
    auto *const earlier = As<IEarlierMonths>(ManagerOf("0109"));
    ASSERT_EQ(Save(ManagerOf("0109"), {incentive}), 0) << Message(ManagerOf("0109"));
    EXPECT_EQ(earlier->FindOutdatedSums(), QStringList());
    SwitchTo("202403");
    Enter("F1", "0109", {{"SRE", "10000"}});
    DeclareAndGetAccepted();
    // Limited to March, so that the May row saved above remains and can be found outdated.
    for (const char *table : {"KRV_FJM_LDSDB", "KRV_FJM_SBZB", "KRV_SBJLB"})
        Run(QStringLiteral("DELETE FROM %1 WHERE SDYF='202403'").arg(table));
    SwitchTo("202405");
    // May was saved with April's 60000 only; the 10000 now declared for March is missing from it.
    EXPECT_EQ(earlier->FindOutdatedSums(), QStringList("Anna Keller【PF1】"));
    m_authority.Fail("NQ005", {.kind = Failure::Refused, .errorCode = "1", .errorMessage = "busy"});
    // F2 earned nothing in either month, but without an answer that can't be known, so the row
    // gets a problem instead of sums taken as zero.
    EXPECT_THAT(check("F2", "0109").second, HasSubstr("本年3月、4月由其他电脑申报，暂时无法从税务局获取其明细"));
}

// One kind of income may not hide or change what belongs to another one.
TEST_F(DeclareTest, OffersWhatTheInstallationHas)
{
    // Flattens the categories into one list of report names, keeping their order.
    const auto names = [](IKRV_CategoryItems *categories) {
        std::vector<std::string> found;
        for (int index = 0; index < categories->GetCount(); ++index) {
            IKRV_ReportItems *const reports = categories->GetItem(index)->GetReportItems();
            for (int report = 0; report < reports->GetCount(); ++report)
                found.push_back(reports->GetItem(report)->GetName().toStdString());
        }
        return found;
    };
    // Counts the reports across all categories, so adding or dropping a kind of income changes
    // this number. The annexes below must match in order as well.
    EXPECT_EQ(names(KRV_FJM_CategoryManager()->GetReportCategories()).size(), 13);
    EXPECT_THAT(names(KRV_FJM_CategoryManager()->GetAnnexCategories()),
                ElementsAre("减免事项附表", "股权转让附表", "捐赠扣除附表"));
}

} // namespace
