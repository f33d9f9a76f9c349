/*
 * Drives reports on equity incentives through their manager and a practice authority: checking,
 * sending and correcting, querying, voiding, deleting, and carrying persons to and from Excel. A
 * report is built in memory, filled by property name and sent; feedback then settles its state,
 * and a query shows what the store holds, so object and store can be compared. The text of an
 * outcome is read from the manager's error info, so Said() belongs right behind the call it is
 * about.
 */
#include "FilingsTest.h"
#include "fixtures/Workbook.h"
#include "frame/Gbk.h"

namespace {

class IncentiveTest : public FilingsTest {
protected:
    using Report = Ref<IKRV_YHBA_GQJLQKBGBSBInfo>;

    static IKRV_YHBA_GQJLQKBGBManager &Manager() { return *GetYHBAGQJLQKBGBManager(); }
    static std::string Said() { return Manager().GetErrorInfo()->GetMessage().toStdString(); }

    // The caller's values are set after the defaults, so a test names only what differs. Nothing
    // is stored here.
    static void AddPerson(const Report &report, int person, Values values = {})
    {
        const Ref<IKRV_YHBA_BJLDXJBQKItem> row = Manager().NewBJLDXJBQKItem();
        row->SetFiling(report.Get());
        row->SetPerson(Person(person));
        // Granted yesterday and exercisable in 300 days, which keeps the rule that the exercise
        // day can't lie before the grant.
        Set(row.Get(), {{"ZW", "1"}, {"SYGS", "100"}, {"SYRQ", Day(-1)}, {"KXQRQ", Day(300)}});
        Set(row.Get(), values);
        report->List()->Add(row.Get());
    }
    static Report NewReport(const QString &name = "甲公司", Values values = {})
    {
        Report report = Manager().NewSBInfo();
        Set(report.Get(),
            {{"SSQYMC", "乙公司"},
             {"SSQYNSRSBH", "91"},
             {"SSQYGJ", "156"},
             {"BDQYMC", name},
             {"BDQYGJ", "276"},
             {"SSQYBDQYGX", "1"},
             {"GQJLXS", "4"},
             {"JDSSGQJLJHRQ", Day(-2)}});
        Set(report.Get(), values);
        // A new report already holds a blank row at index 0, so this person stands at index 1 and
        // the next one at index 2. The blank row isn't stored and goes with a successful import,
        // after which the indexes are one lower.
        AddPerson(report, 0);
        return report;
    }
    static int Send(const Report &report) { return Manager().Declare(report.Get()); }
    static int Ask(const Report &report) { return Manager().GetFeedback(List(report.Get()).Get(), nullptr); }
    // The code and the text have to agree: 0 comes with an empty message, -1 with a filled one.
    static std::string Check(const Report &report)
    {
        QString message;
        const int result = report->Verify(message);
        EXPECT_EQ(result, message.isEmpty() ? 0 : -1);
        return message.toStdString();
    }
    // Empty bounds and an empty name leave the search open. The state -1 is also the code of the
    // "please choose" entry, so it doesn't filter either.
    static Ref<IItems> Query(const QString &from, const QString &to, const QString &name = {}, int state = -1)
    {
        const Ref<IKRV_YHBA_BJLDXJBQKQueryCondition> condition = Manager().NewQueryCondition();
        condition->SetBGSJ_Q(from);
        condition->SetBGSJ_Z(to);
        condition->SetQYMC(name);
        condition->SetSBZT(state);
        Ref<IItems> found = Manager().NewSBInfos();
        EXPECT_EQ(Manager().QueryReports(found.Get(), condition.Get(), nullptr), 0) << Said();
        return found;
    }
};

} // namespace

TEST_F(IncentiveTest, ChecksReports)
{
    // Each case changes a valid report, and an empty message means that it still passes. The tax
    // number is demanded with country 156 but not with 276.
    const struct {
        Values values;
        const char *message;
    } heads[] = {
        {{}, ""},
        {{{"SSQYNSRSBH", ""}}, "【实施企业纳税人识别号】不能为空。"},
        {{{"SSQYNSRSBH", ""}, {"SSQYGJ", "276"}}, ""},
        {{{"BDQYGJ", "156"}, {"BDQYNSRSBH", "92"}}, "【标的企业所在省（市）】不能为空。"},
        {{{"SSQYBDQYGX", "0"}}, "【实施企业是标的企业的】不能为空。"},
        {{{"GQJLXS", "9"}}, "【其他形式说明】不能为空。"},
        {{{"JDSSGQJLJHRQ", Day(1)}}, "【决定实施股权激励计划日期】不能晚于今天。"},
    };
    for (const auto &one : heads)
        EXPECT_EQ(Check(NewReport("甲公司", one.values)), one.message);
    const struct {
        const char *form;
        Values values;
        const char *message;
    } rows[] = {
        {"4", {{"KXQRQ", ""}}, ""},
        {"1", {{"KXQRQ", ""}}, "第3行：【可行权日】不能为空。"},
        {"3", {{"KXQRQ", Day(-1)}}, ""},
        {"3", {{"KXQRQ", Day(-2)}}, "第3行：【可行权日】不能早于【授予日】。"},
        {"2", {{"SYJG", "-0.000001"}}, "第3行：【授予（行权）价格（元）】不能小于0。"},
        {"2", {{"SYGS", "0"}}, "第3行：【授予股数】应大于0。"},
        {"2", {{"ZW", ""}}, "第3行：【职务】不能为空。"},
    };
    for (const auto &one : rows) {
        const Report report = NewReport("甲公司", {{"GQJLXS", one.form}});
        AddPerson(report, 1, one.values);
        EXPECT_EQ(Check(report), one.message);
    }
}

// A report comes into the store by being sent, and only so.
TEST_F(IncentiveTest, StoresWhatItSends)
{
    const Report report = NewReport();
    // A refused first sending must leave no trace, so the query behind it finds nothing.
    m_authority.Fail("NA001", {.kind = Failure::Refused, .errorMessage = "系统维护中"});
    EXPECT_EQ(Send(report), -1);
    EXPECT_EQ(Query({}, {})->GetCount(), 0);
    // The report arrives and only the reply is lost. That counts as sent, and a second sending is
    // barred until the feedback has been fetched.
    m_authority.Fail("NA001", {.kind = Failure::LostReply});
    EXPECT_EQ(Send(report), 0) << Said();
    EXPECT_EQ(report->ZT(), fisSent);
    EXPECT_EQ(Send(report), -1);
    EXPECT_EQ(Said(), "该报告正在处理，请先获取反馈。");
    EXPECT_EQ(Ask(report), 0) << Said();
    EXPECT_EQ(m_authority.Count("filing", PracticeLogin::Company), 1);
    EXPECT_EQ(Send(report), -1);
    EXPECT_EQ(Said(), "报告内容未修改，无需更正。");

    const QString number = report->BABH();
    // Index 1 is the person on the screen; the same person is index 0 in the stored copy below.
    report->List()->At<IBusinessObject>(1)->SetPropValueByName("SYJG", "12.345679");
    m_authority.Fail("NA001", {.kind = Failure::Refused, .errorMessage = "系统维护中"});
    EXPECT_EQ(Send(report), -1);
    // The refused correction hasn't touched the stored version, which still shows the price that
    // was never filled in.
    EXPECT_EQ(Query({}, {})->At<IFiling>(0)->List()->At<IBusinessObject>(0)->GetPropValueByName("SYJG"), "0.00");
    ASSERT_EQ(Send(report), 0) << Said();
    ASSERT_EQ(Ask(report), 0) << Said();
    const Ref<IItems> found = Query({}, {});
    const auto &stored = *found->At<IFiling>(0);
    EXPECT_EQ(stored.List()->At<IBusinessObject>(0)->GetPropValueByName("SYJG"), "12.345679");
    EXPECT_TRUE(stored.GZBZ());
    EXPECT_EQ(stored.BABH(), number);

    // The program ended between storing and sending: the authority knows nothing of it.
    const Report lost = NewReport("丙公司");
    ASSERT_EQ(Send(lost), 0) << Said();
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // With a sending number unknown to the authority, the feedback finds nothing and puts the
    // report back to new, so that it can be sent again.
    ASSERT_TRUE(command->Execute("UPDATE KRV_YHBA_SBB SET FSLSH='LOST' WHERE WYSBH=?", {lost->WYSBH()}));
    EXPECT_EQ(Ask(lost), 0) << Said();
    EXPECT_EQ(lost->ZT(), fisNew);
    ASSERT_EQ(Send(lost), 0) << Said();
    EXPECT_EQ(Ask(lost), 0) << Said();
    EXPECT_EQ(lost->ZT(), fisAccepted);
    // Four sendings got through, but a correction and a repeated sending replace their filing
    // instead of adding one.
    EXPECT_EQ(m_authority.Count("filing", PracticeLogin::Company), 2);
}

TEST_F(IncentiveTest, FindsVoidsAndDeletesReports)
{
    const Report first = NewReport("Alpha"), second = NewReport("Beta"), checked = NewReport("核查中");
    // The three differ only in their names. The third, "under check", is the one that can't be
    // voided below.
    for (const Report &report : {first, second, checked}) {
        ASSERT_EQ(Send(report), 0) << Said();
        ASSERT_EQ(Ask(report), 0) << Said();
    }
    EXPECT_EQ(Query(Day(0), Day(0))->GetCount(), 3) << "until the end of the day";
    EXPECT_EQ(Query(Day(0), Day(0))->At<IFiling>(0)->WYSBH(), checked->WYSBH()) << "the newest comes first";
    EXPECT_EQ(Query(Day(-5), Day(-1))->GetCount(), 0);
    EXPECT_EQ(Query(Day(1), {})->GetCount(), 0);
    // The name is found regardless of upper and lower case.
    EXPECT_EQ(Query({}, {}, "BETA")->GetCount(), 1);
    EXPECT_EQ(Query({}, {}, {}, Manager().GetSBZTCode("作废"))->GetCount(), 0);
    EXPECT_EQ(Manager().GetSBZTCode("－请选择－"), -1);

    const Ref<IItems> all = List(first.Get(), second.Get(), checked.Get());
    // One failure makes the result -1, but the other reports are voided all the same.
    EXPECT_EQ(Manager().VoidReports(all.Get(), nullptr), -1);
    EXPECT_EQ(QString::fromStdString(Said()).count("\r\n"), 2) << Said();
    // Packs three states into one number: 4 for the two voided reports, 2 for the one that stays
    // as it was.
    EXPECT_EQ(first->ZT() * 100 + second->ZT() * 10 + checked->ZT(), 442);
    EXPECT_EQ(Manager().DeleteReports(all.Get(), nullptr), -1);
    EXPECT_EQ(Said().substr(0, Said().find('\r')), "删除成功0条，失败3条。");
    EXPECT_NE(Said().find("）：已申报，不能删除。"), std::string::npos) << Said();
    EXPECT_EQ(Send(first), -1);
    EXPECT_EQ(Said(), "该报告已作废。");
}

// Puts the store back to before a correction, as if another program had sent it, and expects the
// voiding to be refused.
TEST_F(IncentiveTest, VoidsNothingThatSomebodyElseHasCorrected)
{
    const auto execute = [](const char *sql) {
        EXPECT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(sql, {})) << sql;
    };
    const Report report = NewReport("Alpha");
    ASSERT_EQ(Send(report), 0) << Said();
    ASSERT_EQ(Ask(report), 0) << Said();
    // Keeps the sending number of the first version; the later UPDATE writes it back over that of
    // the correction.
    execute("CREATE TABLE OLD AS SELECT WYSBH,FSLSH FROM KRV_YHBA_SBB");
    // Without a change of content the second sending would be refused.
    AddPerson(report, 1);
    ASSERT_EQ(Send(report), 0) << Said();
    ASSERT_EQ(Ask(report), 0) << Said();
    execute("UPDATE KRV_YHBA_SBB SET FSLSH=(SELECT FSLSH FROM OLD WHERE OLD.WYSBH=KRV_YHBA_SBB.WYSBH)");
    EXPECT_EQ(Manager().VoidReports(List(report.Get()).Get(), nullptr), -1);
    EXPECT_NE(Said().find("税务局已受理该备案更新的版本"), std::string::npos) << Said();
    // The result -1 alone would also fit a voiding that failed halfway, so the authority's own
    // document is looked at too.
    EXPECT_NE(m_authority.Document("filing", report->WYSBH())["clzt"].toString(), "4");
}

// A sheet adds to the rows on the screen; one with a fault adds none.
TEST_F(IncentiveTest, ImportsPersons)
{
    const Report source = NewReport();
    AddPerson(source, 1, {{"SYJG", "12.345678"}});
    AddPerson(source, 2);
    const QString file = m_folder.filePath("a.xls");
    ASSERT_EQ(Manager().ExportExcel(source.Get(), file), 0) << Said();
    const Report report = NewReport();
    ASSERT_EQ(Manager().ImportExcel(file, report.Get(), nullptr), 0) << Said();
    // The sheet holds persons 0, 1 and 2, and the report already has person 0.
    EXPECT_EQ(Said(), "成功导入2条，已存在1条。");
    ASSERT_EQ(report->List()->GetCount(), 3) << "the blank row went";
    // This sheet names the same person twice, so the second line meets the first one and not a row
    // of the report.
    const Report twice = NewReport(), empty = Manager().NewSBInfo();
    AddPerson(twice, 0);
    ASSERT_EQ(Manager().ExportExcel(twice.Get(), m_folder.filePath("c.xls")), 0) << Said();
    ASSERT_EQ(Manager().ImportExcel(m_folder.filePath("c.xls"), empty.Get(), nullptr), 0) << Said();
    EXPECT_EQ(Said(), "成功导入1条，已存在1条。");
    EXPECT_EQ(empty->List()->GetCount(), 1);
    EXPECT_EQ(report->List()->At<IBusinessObject>(1)->GetPropValueByName("SYJG"), "12.345678");
    // Importing fills the report in memory only; nothing reaches the store before it is sent.
    EXPECT_EQ(Query({}, {})->GetCount(), 0);

    ASSERT_TRUE(GetExcelService()->Open(file));
    IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(0)->Cells();
    int line = 0;
    while (line < cells.RowCount() && cells.Text(0, line) != "姓名")
        ++line;
    cells.WriteText(5, line + 2, ""); // no price, which isn't a price of 0
    ASSERT_TRUE(GetExcelService()->SaveAs(m_folder.filePath("b.xls")));
    const Report other = NewReport();
    EXPECT_EQ(Manager().ImportExcel(m_folder.filePath("b.xls"), other.Get(), nullptr), -1);
    // Still the blank row and person 0, as before the import.
    EXPECT_EQ(other->List()->GetCount(), 2);
    // When lines are faulty, the message is the path of a GBK text file with the details, not the
    // text itself.
    QFile told(Manager().GetErrorInfo()->GetMessage());
    ASSERT_TRUE(told.open(QIODevice::ReadOnly));
    const QString text = FromGbk(told.readAll());
    EXPECT_TRUE(text.startsWith("共读取3条，有误1条，未导入。")) << qPrintable(text);
    EXPECT_TRUE(text.contains(QString("第%1行：【授予（行权）价格（元）】不能为空。").arg(line + 3)))
        << qPrintable(text);
}

TEST_F(IncentiveTest, ImportsAFilledTemplate)
{
    // A day without leading zeros, such as 2024/1/5, has to be understood.
    const QString file = m_folder.filePath("a.xls"),
                  day = QDate(QDate::currentDate().year(), 1, 5).toString("yyyy/M/d");
    FillTemplate("股权激励情况报告表导入模板", file, {},
                 {{"姓名", Person(0)->XM()},
                  {"身份证件类型", "居民身份证"},
                  {"身份证件号码", Person(0)->ZZHM()},
                  {"职务", "高层"},
                  {"授予股数", "1,000"},
                  {"授予（行权）价格（元）", "0"},
                  {"授予日", day}});
    const Report report = Manager().NewSBInfo();
    ASSERT_EQ(Manager().ImportExcel(file, report.Get(), nullptr), 0) << Said();
    ASSERT_EQ(report->List()->GetCount(), 1);
    const auto &row = *report->List()->At<IKRV_YHBA_BJLDXJBQKItem>(0);
    EXPECT_EQ(row.Person(), Person(0));
    // The caption of the post has become its code, and the thousands separator is gone.
    EXPECT_EQ(row.ZW() + "/" + row.SYGS().ToText(), "1/1000.00");
    EXPECT_EQ(row.SYRQ(), QDate(QDate::currentDate().year(), 1, 5));
}
