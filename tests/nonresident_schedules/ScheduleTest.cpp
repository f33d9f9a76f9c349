/*
 * Runs the schedule managers against May 2024 income of non-residents: treaty records, reductions,
 * transfers of shares and donations. A typical test enters income rows, loads what the manager
 * derives from them, fills in a copy, stores it and asks whether the month can be declared. Return
 * codes, error texts and plain SQL reads then show the outcome. The database, the managers and the
 * Excel service are shared by these steps, so a test that alters tables by SQL has to load again
 * before it looks at a manager's lists.
 */
#include "fixtures/Foreigners.h"
#include "fixtures/Workbook.h"
#include "frame/CommonObjects.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ScheduleManager.h"
#include "income/Dictionaries.h"
#include "interfaces/income/IKRV_DeclareManager.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;

// The attached schedules of non-residents' income, May 2024.
class NonResidentScheduleTest : public ForeignersTest<IncomeMonthTest> {
protected:
    template <class Manager>
    static std::string ErrorOf(Manager *manager)
    {
        return manager->GetErrorInfo()->GetMessage().toStdString();
    }
    static void SetDeclared(bool declared)
    {
        // The old row goes first, so calling this twice leaves one declaration at most, and false
        // leaves none.
        Run("DELETE FROM KRV_FJM_SBZB");
        if (declared)
            Run("INSERT INTO KRV_FJM_SBZB(KJYWRID,SDYF,SBCS,SBBZ,SBFKBZ) VALUES(?,'202405',1,2,3)", {Company()});
        // The table was changed by SQL, behind the managers' backs. Clearing what the declare
        // manager holds has to come last, or an answer from before the change could survive.
        KRV_FJM_CategoryManager()->GetDeclareManager()->ClearDeclareInfo();
    }
    // A failed ASSERT leaves just this function; the calling test runs on with whatever the lists
    // hold then. That macro also needs a function returning void.
    void Init() const { ASSERT_EQ(m_manager->Init("202405", "FORCEUPDATE"), 0) << ErrorOf(m_manager); }
    // What the clerk does with a record: change a copy and store it.
    int Fill(int index, const QString &company) const
    {
        // The index refers to the current GetSSXDItems list and must lie within it. The listed
        // record stays untouched until SaveSSXDObject takes the copy, whose result is handed back.
        // Callers may add up results, since a refusal is -1 and two of them cannot cancel out.
        const Ref<IKRV_FJM_SSXDItem> copy = m_manager->NewSSXDItem();
        copy->AssignFrom(m_manager->GetSSXDItems()->GetItem(index));
        // Compared before anything is set, so a difference can only come from AssignFrom.
        EXPECT_EQ(copy->JMSE(), m_manager->GetSSXDItems()->GetItem(index)->JMSE());
        copy->SetPropValueByName("XDNR", GetJMXXCodeDict()->GetRoyaltyCode());
        // The codes come as one text separated by line breaks; section 0 is the first of them.
        copy->SetPropValueByName("SSXDDM", GetJMXXCodeDict()->GetValidTreatyCodes().section("\r\n", 0, 0));
        copy->SetPropValueByName("JMG_MC", company);
        return m_manager->SaveSSXDObject(copy.Get(), {});
    }

    // The pointer is const, the manager behind it is not, which is why the const helpers can still
    // load and save.
    IKRV_FJM_JMXXManager *const m_manager = KRV_FJM_JMXXManager();
    // Each test gets a fixture of its own and so a fresh directory, removed with its files when
    // the fixture goes.
    const QTemporaryDir m_files;
};

// Takes three records from unfilled to filled one at a time and watches the error text narrow,
// then reloads, searches, declares and changes company.
TEST_F(NonResidentScheduleTest, EachIncomeRowHasATreatyRecordOfItsOwn)
{
    EXPECT_TRUE(m_manager->GetCanDeclare()) << "there is nothing to fill in";
    Enter("F1", "0600", {{"SRE", "50000"}, {"XDSL", "10"}});
    Enter("F1", "0600", {{"SRE", "60000"}, {"XDSL", "10"}});
    Enter("F2", "0799", {{"SRE", "1000"}, {"XDSL", "10"}});
    // This row has no XDSL and asks for no record: four rows are entered, but three records are
    // expected below.
    Enter("F3", "0600", {{"SRE", "50000"}});
    EXPECT_FALSE(m_manager->GetCanDeclare());
    EXPECT_EQ(ErrorOf(m_manager), "减免事项附表未填写，请完成后再进行申报。");
    // Fetched once and used even after Init, so the manager has to refill this list rather than
    // replace it with another object.
    IKRV_FJM_SSXDItems *const records = m_manager->GetSSXDItems();
    ASSERT_EQ(records->GetCount(), 3);
    // 50000 less a fifth is 40000. The monthly table gives 40000 × 30 % − 4410 = 7590, ten per
    // cent gives 4000, and the difference is 3590.
    EXPECT_EQ(records->GetItem(0)->JMSE(), 3590);

    // The apostrophe would end a string literal if the name were pasted into SQL. It is read back
    // here and again after Init.
    ASSERT_EQ(Fill(0, "It's A"), 0) << ErrorOf(m_manager);
    EXPECT_EQ(records->GetItem(0)->GetTXZT(), fsFilled);
    EXPECT_EQ(records->GetItem(1)->GetTXZT(), fsUnfilled) << "another royalty of the same person";
    // The proposal borrows the content of the record just filled for F1 but keeps the FLDBID of
    // the record it is meant for; otherwise saving it would hit the wrong income row.
    const Ref<IKRV_FJM_SSXDItem> proposal = m_manager->ProposeSSXDItem(*records->GetItem(1));
    ASSERT_TRUE(proposal);
    EXPECT_EQ(proposal->GetPropValueByName("JMG_MC"), "It's A");
    EXPECT_EQ(proposal->GetPropValueByName("FLDBID"), records->GetItem(1)->GetPropValueByName("FLDBID"));
    EXPECT_FALSE(m_manager->ProposeSSXDItem(*records->GetItem(2))) << "nobody has said anything of him";
    ASSERT_EQ(Fill(1, "B"), 0) << ErrorOf(m_manager);
    EXPECT_FALSE(m_manager->GetCanDeclare());
    // With a single gap left, the message names the person and the income item instead of the
    // schedule as a whole.
    EXPECT_EQ(ErrorOf(m_manager),
              "证件类型[外国护照] 证件号码[PF2] 姓名[Bo Lind] "
              "原因：[其他利息、股息、红利所得]所得项目的税收协定明细未填写。");
    QString text;
    m_manager->GetUnfilledInfo(text);
    EXPECT_EQ(text, "【Bo Lind:PF2】税收协定【其他利息、股息、红利所得】未填写。\r\n");
    ASSERT_EQ(Fill(2, "C"), 0) << ErrorOf(m_manager);
    EXPECT_TRUE(m_manager->GetCanDeclare()) << ErrorOf(m_manager);

    // Loading anew shows that the names were stored, each with its own income row.
    Init();
    EXPECT_EQ(records->GetItem(0)->GetPropValueByName("JMG_MC"), "It's A");
    EXPECT_EQ(records->GetItem(1)->GetPropValueByName("JMG_MC"), "B");
    EXPECT_EQ(records->GetItem(1)->SRE(), 60000);
    EXPECT_FALSE(records->GetItem(1)->SSXDMCJTK().isEmpty());

    const Ref<IKRV_JMQueryCondition> condition = m_manager->NewJMQueryCondition();
    // Part of the name is enough: "Bo" has to find "Bo Lind" and leave out both records of F1.
    condition->SetXM("Bo");
    Ref<IKRV_FJM_SSXDItems> found;
    ASSERT_EQ(m_manager->LoadSSXDObjects(condition.Get(), found, nullptr), 0);
    EXPECT_EQ(found->GetCount(), 1);

    SetDeclared(true);
    EXPECT_EQ(Fill(0, "late"), -1);
    EXPECT_THAT(ErrorOf(m_manager), HasSubstr("数据已经申报，不能修改明细数据！"));
    // The qualifier selects the base class's Enter, which takes a company; the three-argument one
    // used above adds an income row.
    IncomeMonthTest::Enter("B");
    EXPECT_EQ(m_manager->GetSSXDItems()->GetCount(), 0) << "another company's";
}

// As a corrected list brings them: in another order, one of them with a new amount.
TEST_F(NonResidentScheduleTest, RowsThatReplaceOthersKeepTheirTreaties)
{
    Enter("F1", "0600", {{"SRE", "50000"}, {"XDSL", "10"}});
    Enter("F1", "0600", {{"SRE", "60000"}, {"XDSL", "10"}});
    Init();
    ASSERT_EQ(Fill(0, "A") + Fill(1, "B"), 0) << ErrorOf(m_manager);
    // One comma-separated text with the WYID of both stored rows, which the save below names as
    // the rows to be replaced.
    const QString replaced = Read("SELECT GROUP_CONCAT(WYID) FROM KRV_FJM_LDSDB");
    ASSERT_EQ(Save(ManagerOf("0600"),
                   {NewRow("F1", "0600", {{"SRE", "70000"}, {"XDSL", "10"}}),
                    NewRow("F1", "0600", {{"SRE", "50000"}, {"XDSL", "10"}}),
                    NewRow("F1", "0600", {{"SRE", "90000"}, {"XDSL", "10"}})},
                   QStringLiteral("SAVETYPE=INSERT;REPLACES=%1;").arg(replaced).toUtf8()),
              0)
        << Message(ManagerOf("0600"));
    Init();
    // Treaties whose rows were replaced must have moved along; one left behind would count as
    // invalid.
    EXPECT_FALSE(m_manager->ExistInvalidData());
    QStringList kept;
    for (int index = 0; index < m_manager->GetSSXDItems()->GetCount(); ++index) {
        const IKRV_FJM_SSXDItem &item = *m_manager->GetSSXDItems()->GetItem(index);
        kept << item.SRE().ToText() + item.GetPropValueByName("JMG_MC");
    }
    // The equal amount is matched first: 50000 keeps A although it now stands second. B, left over
    // from 60000, goes to 70000, the first row without a match, and 90000 gets nothing. Matching
    // by position alone would give A to 70000.
    EXPECT_EQ(kept, QStringList({"70000.00B", "50000.00A", "90000.00"}));
}

// Leaves a treaty record and a reduction without an income row that calls for them, then checks
// that clearing removes both or neither.
TEST_F(NonResidentScheduleTest, ClearsWhatNoRowAsksFor)
{
    Enter("F1", "0600", {{"SRE", "50000"}, {"XDSL", "10"}});
    Enter("F2", "0600", {{"SRE", "50000"}, {"XDSL", "10"}});
    Init();
    ASSERT_EQ(Fill(0, "A") + Fill(1, "B"), 0) << ErrorOf(m_manager);
    EXPECT_FALSE(m_manager->ExistInvalidData());
    // F1's income row carries no such reduction, so this one is surplus from the start.
    Run("INSERT INTO KRV_FJM_JMMXB(KJYWRID,SDYF,NSRID,SDXM,JMSX,JMJE) VALUES(?,'202405','F1','0600','A',1)",
        {Company()});
    // Takes away the income under treaty B, while A keeps its row.
    Run("DELETE FROM KRV_FJM_LDSDB WHERE NSRID='F2'");
    Init();
    ASSERT_EQ(m_manager->GetZeroSSXDItems()->GetCount(), 1);
    EXPECT_TRUE(m_manager->ExistInvalidData());

    // SQLite's RAISE(FAIL) stops the statement without undoing earlier work. A reduction deleted
    // before this point returns only if the manager rolls back its transaction.
    Run("CREATE TRIGGER stop BEFORE DELETE ON KRV_FJM_SSXDSXB BEGIN SELECT RAISE(FAIL,'no'); END");
    EXPECT_EQ(m_manager->ClearZeroList(), -1);
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FJM_JMMXB"), "1") << "all or nothing";
    EXPECT_EQ(m_manager->GetZeroSSXDItems()->GetCount(), 1);
    Run("DROP TRIGGER stop");
    EXPECT_EQ(m_manager->DeleteInvalidData(), 0) << ErrorOf(m_manager);
    EXPECT_FALSE(m_manager->ExistInvalidData());
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FJM_JMMXB"), "0");
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(JMG_MC) FROM KRV_FJM_SSXDSXB"), "A");
}

// Puts made-up rows into a copy of the month's summary and compares the verdict with the expected
// start of the message. Nothing is saved.
TEST_F(NonResidentScheduleTest, ChecksReductions)
{
    Enter("F1", "0102", {{"SYGS", "0"}, {"JNTS", "31"}, {"JNZF", "30000"}, {"JMSE", "50"}});
    Init();
    ASSERT_EQ(m_manager->GetJMSESummarys()->GetCount(), 1);
    const char *const hardship = "SXA031900042";
    struct Row {
        const char *jmsx, *jmxz;
        int amount;
    };
    // Apart from the last case the amounts add up to the 50 of the income row, such as 20 + 10 +
    // 20, so the total cannot be what fails. The last has 20 and trips that check alone.
    const struct {
        std::vector<Row> rows;
        const char *message;
    } cases[] = {
        {{{"A", "1", 20}, {"A", "2", 30}}, ""},
        {{{"A", "1", 20}, {"B", "1", 10}, {"A", "1", 20}}, "第1行与第3行减免事项与性质均相同，请检查。"},
        {{{"A", "1", 50}, {"B", "1", 0}}, "第2行减免税额不能为0，请检查。"},
        {{{"A", "", 50}}, "第1行减免事项、减免性质不能为空，请检查。"},
        {{{hardship, "0005012710", 50}}, "该人员在【人员信息采集】中未采集对应的残孤烈信息"},
        {{{"A", "1", 20}}, "共填写了【1】条减免事项，但总减免税额[20.00]元与【无住所个人正常工资薪金】"},
    };
    for (const auto &test : cases) {
        // A new summary for each case keeps rows of the previous one from counting.
        const Ref<IKRV_JMSummary> summary = m_manager->NewJMSummary();
        summary->AssignFrom(m_manager->GetJMSESummarys()->GetItem(0));
        for (const Row &row : test.rows) {
            const Ref<IKRV_JMItem> item = m_manager->NewJMItem();
            item->SetJMSX(row.jmsx);
            item->SetJMXZ(row.jmxz);
            item->SetJMJE(row.amount);
            summary->GetJMItems()->Add(item.Get());
        }
        // An empty message stands for a case that passes. StartsWith accepts any text for it, so
        // there the return code alone decides.
        EXPECT_EQ(m_manager->VerifyJMSummary(summary.Get()), *test.message ? -1 : 0);
        EXPECT_THAT(ErrorOf(m_manager), testing::StartsWith(test.message));
    }
}

TEST_F(NonResidentScheduleTest, FillsInTheExemptPartOfAuthorsPay)
{
    // The exempt part is 30 % of the income less a fifth: 10000 gives 8000 and 2400, 5000 gives
    // 4000 and 1200. One stored record must carry the sum, 3600.
    Enter("F1", "0500", {{"SRE", "10000"}, {"MSSD", "2400"}});
    Enter("F1", "0500", {{"SRE", "5000"}, {"MSSD", "1200"}});
    Ref<IKRV_JMSummarys> made;
    ASSERT_EQ(m_manager->GetNeedAutoCreateJMItemsForGCSD("202405", made), 0) << ErrorOf(m_manager);
    ASSERT_EQ(m_manager->SaveAutoCreateJMItemsForGCSD(made.Get(), nullptr), 0) << ErrorOf(m_manager);
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(SDXM||' '||JMJE) FROM KRV_FJM_JMMXB"), "0500 3600") << "of both rows";
    EXPECT_TRUE(m_manager->GetCanDeclare()) << ErrorOf(m_manager);
}

// Exports the template, checks the items it offers, fills in two lines as a user would and brings
// the file back through import and save.
TEST_F(NonResidentScheduleTest, SheetsKnowTheItemsOfNonResidents)
{
    const QString file = m_files.filePath("a.xls");
    Enter("F1", "0102", {{"SYGS", "0"}, {"JNTS", "31"}, {"JNZF", "30000"}, {"JMSE", "50"}});
    Enter("F1", "0500", {{"SRE", "10000"}, {"MSSD", "2400"}});
    Init();
    ASSERT_EQ(m_manager->ExportTemplate({}, file, nullptr), 0) << ErrorOf(m_manager);
    ASSERT_TRUE(GetExcelService()->Open(file));
    QSet<QString> offered; // on the sheet to look things up
    // Cell calls take the column first and the row second, both counted from 0.
    for (int row = 2; row < GetExcelService()->Sheets()->Sheet(1)->RowCount(); ++row)
        offered << GetExcelService()->Sheets()->Sheet(1)->Cells()->Text(1, row);
    for (const char *item : {"0102", "0500", "0701", "0801", "0999", "1008"})
        EXPECT_TRUE(offered.contains(ItemName(item))) << item;
    for (const char *item : {"0707", "0708"}) // declared no more
        EXPECT_FALSE(offered.contains(ItemName(item))) << item;
    IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(0)->Cells();
    const Ref<IJMXXYHCodeDict> reductions = GetJMXXYHCodeDict();
    int line = 1;
    for (const auto &[name, way, sdxm, amount] : std::initializer_list<std::array<const char *, 4>>{
             {"正常工资薪金", "减免税额", "0102", "50"}, {"稿酬所得", "免税收入", "0500", "2400"}}) {
        // The kind follows from the line, 0 for the tax reduction and 1 for the exempt income, so
        // the order of the two entries above matters.
        const int kind = line - 1;
        QStringList codes = reductions->GetItemCodeList(kind, sdxm).split("\r\n", Qt::SkipEmptyParts);
        // The first code left is used without a further look, so the disability item has to be out
        // of the list by then.
        codes.removeOne(GetJMXXCodeDict()->GetDisabilityItemCodeFixed());
        ASSERT_FALSE(codes.isEmpty());
        // The order is that of the sheet's columns; the loop below writes each text to the column
        // of its index.
        const QStringList texts{"Anna Keller",
                                "外国护照",
                                "PF1",
                                name,
                                way,
                                codes[0],
                                reductions->GetNatureCodes(kind, sdxm, codes[0]).section("\r\n", 0, 0),
                                amount};
        for (int column = 0; column < texts.size(); ++column)
            cells.WriteText(column, line, texts[column]);
        ++line;
    }
    ASSERT_TRUE(GetExcelService()->SaveAs(file));
    Ref<IKRV_JMSummarys> imported;
    ASSERT_EQ(m_manager->ImportJMFromFile(file, imported, nullptr), 0) << ErrorOf(m_manager);
    // Both lines belong to one person but to different income items, hence two summaries.
    EXPECT_EQ(imported->GetCount(), 2) << ErrorOf(m_manager);
    ASSERT_EQ(m_manager->SaveObjects(imported.Get(), {}, nullptr), 0) << ErrorOf(m_manager);
    EXPECT_TRUE(m_manager->GetCanDeclare()) << ErrorOf(m_manager);
}

TEST_F(NonResidentScheduleTest, ReportsTreaties)
{
    // A slash cannot stand in a file name. The archive entry is expected with "_" in its place,
    // while the form further down still shows "A/B".
    Run("UPDATE KRV_NSRJCXXZB SET XM='A/B' WHERE NSRID='F1'");
    for (int row = 0; row < 7; ++row)
        Enter("F1", "0600", {{"SRE", QString::number(50000 + row)}, {"XDSL", "10"}});
    Init();
    const QString archive = m_files.filePath("a.zip");
    EXPECT_EQ(m_manager->ExportSSXDReports(m_manager->GetSSXDItems(), archive, nullptr), -1);
    EXPECT_EQ(ErrorOf(m_manager), "没有可以导出的数据，请先填写完整税收协定附表。");
    // Two of seven records are filled, and the archive must hold just those two. The refusal above
    // came from having none.
    ASSERT_EQ(Fill(0, "K") + Fill(1, "K"), 0);
    ASSERT_EQ(m_manager->ExportSSXDReports(m_manager->GetSSXDItems(), archive, nullptr), 0) << ErrorOf(m_manager);
    OpenFromArchive(m_files.path(), "a.zip", "A_B_外国护照_PF1.xls");
    EXPECT_EQ(QDir(m_files.filePath("out")).entryList(QDir::Files).size(), 2) << "of one person";
    EXPECT_EQ(Cells("信息报告表", 4, {1}) + Cells("信息报告表", 7, {1}) + Cells("信息报告表", 10, {1}),
              "K德国50000.00");

    const Ref<IExportInfo> info = CreateExportInfo();
    info->SetFileName(m_files.filePath("form.xls"));
    info->SetExportKind(1);
    ASSERT_EQ(m_manager->ExportObjects(nullptr, nullptr, info.Get(), nullptr), 0) << ErrorOf(m_manager);
    ASSERT_TRUE(GetExcelService()->Open(info->FileName()));
    constexpr char form[] = "减免事项报告表";
    // Cells are joined by "/", and the name contains one too: this is 7, "A/B" and the country.
    // The seventh record sits in row 28, so subtotal and total have to follow in 29 and 30.
    EXPECT_EQ(Cells(form, 28, {0, 1, 4}), "7/A/B/德国");
    EXPECT_EQ(Cells(form, 29, {0}) + Cells(form, 30, {0}), "小计合计");
    EXPECT_EQ(Cells(form, 29, {8}), Cells(form, 30, {8}));
    // Without this, two empty sums would pass as equal.
    EXPECT_NE(Cells(form, 30, {8}), "0.00");
}

// Follows one transfer record from the income row that requires it to the refusal once the month
// is declared.
TEST_F(NonResidentScheduleTest, KeepsTransfersOfShares)
{
    IFJM_GQZRFB_Manager *const manager = FJM_GQZRFB_Manager();
    EXPECT_TRUE(manager->GetCanDeclare());
    Enter("F1", "0905", {{"SRE", "1000"}, {"CCYZ", "400"}});
    EXPECT_FALSE(manager->GetCanDeclare()) << "the row came later";
    ASSERT_EQ(manager->GetGQZRItems()->GetCount(), 1);
    const Ref<IGQZR_Item> record = manager->GetGQZRItems()->GetItem(0)->Clone();
    record->SetBTZQYKJYWRBM("91310115MA10000028");
    record->SetGQZRSJ(QDate(2024, 5, 9));
    const Ref<IGQZR_MXItem> row = manager->NewMXItem();
    row->SetCRF_ZRHTBH("a1");
    row->SetCRF_GQZRFE(1);
    row->SetCRF_ZRGQZQYZGFBZ(Money::FromCount(123412));
    // Money counts ten-thousandths here, so this is 999.99 against an income of 1000. The cent is
    // what CheckZfbjeYzx objects to, though GetCanDeclare still agrees.
    row->SetCRF_GQZRHTXYJG(Money::FromCount(9999900));
    row->SetCRF_GQYZ(400);
    row->SetSRF_KJYWRBM("code");
    row->SetSRF_KJYWRMC("name");
    row->SetSRF_SZSF("310000");
    record->GetMXItems()->Add(row.Get());
    ASSERT_EQ(manager->SaveObject(record.Get(), false), 0) << ErrorOf(manager);
    EXPECT_TRUE(manager->GetCanDeclare()) << ErrorOf(manager);
    EXPECT_FALSE(manager->CheckZfbjeYzx());
    EXPECT_THAT(ErrorOf(manager), HasSubstr("收入合计值，不等于"));

    // Both changes are easy to overlook: one differs in letter case alone, the other turns 12.3412
    // into 12.3436, which are the same when rounded to cents.
    for (const auto &[property, value] : std::initializer_list<std::pair<const char *, const char *>>{
             {"CRF_ZRHTBH", "A1"}, {"CRF_ZRGQZQYZGFBZ", "12.3436"}}) {
        const Ref<IGQZR_Item> changed = record->Clone();
        EXPECT_TRUE(changed->IsSameAs(record.Get()));
        changed->GetMXItems()->GetItem(0)->SetPropValueByName(property, value);
        EXPECT_FALSE(changed->IsSameAs(record.Get())) << "a change that would be lost";
    }
    SetDeclared(true);
    EXPECT_EQ(manager->SaveObject(record.Get(), true), -1);
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FJM_GQZR_MXB"), "1");
}

TEST_F(NonResidentScheduleTest, KeepsDonations)
{
    IKRV_ScheduleManager *const manager = GetScheduleManager();
    Enter("F1", "0102", {{"SYGS", "0"}, {"JNTS", "31"}, {"JNZF", "30000"}, {"SJJZE", "300"}, {"ZYKCDJZE", "300"}});
    // Reads the month from the database at every call, so changes made by SQL show up. It returns
    // a value, which rules out ASSERT inside it.
    const auto load = [&] {
        Ref<IDonationSchedules> schedules;
        Ref<IDonationSchedules> invalid;
        EXPECT_EQ(manager->LoadMonth(schedules, invalid, nullptr, "202405", dkNonResident), 0) << ErrorOf(manager);
        return schedules;
    };
    ASSERT_EQ(load()->GetCount(), 1);
    EXPECT_FALSE(manager->CanDeclare(load().Get()));
    // The Ref keeps this schedule alive after the list it came from is gone; it is used until the
    // end of the test.
    const Ref<IDonationSchedule> schedule = load()->GetSchedule(0);
    const Ref<IDonationItem> item = schedule->GetItems()->NewItem();
    item->SetSZDWMC("基金会");
    item->SetSZDWNSRSBH("53100000500000000U");
    item->SetJZPZH("V1");
    // Both amounts repeat the 300 of the income row, so details and row agree.
    item->SetJZJE(300);
    item->SetKCJE(300);
    item->SetJZRQ(QDate(2024, 5, 9));
    item->SetSDXM("0102");
    schedule->GetItems()->Add(item.Get());
    ASSERT_EQ(manager->Save(schedule.Get(), dkNonResident), 0) << ErrorOf(manager);
    EXPECT_TRUE(manager->CanDeclare(load().Get())) << ErrorOf(manager);

    // 30 % of 25,000 are 7,500; only what is deductible in full goes beyond.
    Run("UPDATE KRV_FJM_LDSDB SET ZYKCDJZE=9000");
    // Row and details rise together to 9000, so they still agree and the limit is the one thing
    // left to fail. The 25,000 are the pay of 30000 less 5000.
    Run("UPDATE KRV_FLSD_JZMXB SET JZJE=9000,KCJE=9000");
    EXPECT_FALSE(manager->CanDeclare(load().Get()));
    Run("UPDATE KRV_FLSD_JZMXB SET JZLX=1");
    EXPECT_TRUE(manager->CanDeclare(load().Get())) << ErrorOf(manager);
    SetDeclared(true);
    // The same schedule was accepted before; the declaration is what makes the difference.
    EXPECT_EQ(manager->Save(schedule.Get(), dkNonResident), -1);
}

} // namespace
