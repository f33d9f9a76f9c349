#include "FilingsTest.h"
#include "fixtures/Workbook.h"

namespace {

// The two kinds of filings about technology: shares, and money.
class AchievementTest : public FilingsTest {
protected:
    using Filing = Ref<IFiling>;

    static IKRV_YHBA_KJCGBAManager &Shares() { return *GetYHBAKJCGBAManager(); }
    static IKRV_YHBA_KJCGZHXJJLBAManager &Money() { return *GetYHBAKJCGZHXJJLBAManager(); }
    static std::string Said(IAchievementFilings &manager) { return manager.GetErrorInfo()->GetMessage().toStdString(); }

    static void AddPerson(const Filing &filing, int person, Values values = {})
    {
        const Ref<IKRV_YHBA_KJCGBAHJRYItem> row = Shares().NewHJRYItem();
        if (person >= 0) {
            row->SetPerson(Person(person));
            Set(row.Get(), {{"ZW", "研究员"}, {"HJSJ", Day(0)}, {"GFSL", "100"}, {"SJDWMC", "甲"}, {"HJJE", "50000"}});
        }
        Set(row.Get(), values);
        filing->List("HJRY")->Add(row.Get());
    }
    static Filing NewAward(const QString &description = "说明")
    {
        Filing filing = Shares().NewSBInfo();
        Set(filing.Get(), {{"DZ", "川沙路1号"}, {"LXR", "王芳"}, {"LXDH", "58990000"}});
        AddPerson(filing, 0);
        const Ref<IKRV_YHBA_KJCGBAJBQKItem> item = Shares().NewJBQKItem();
        Set(item.Get(), {{"KJCGMC", "电池"}, {"JBQKSM", description}});
        filing->List("JBQK")->Add(item.Get());
        return filing;
    }

    struct Paid {
        QString day, amount;
    };
    static Filing NewReward(const QString &income, const QString &day, std::initializer_list<Paid> rewards)
    {
        Filing filing = Money().NewSBInfo();
        Set(filing.Get(),
            {{"KJYWRLX", "01"},
             {"KJCGMC", "电池"},
             {"KJCGLX", "1"},
             {"ZHFS", "1"},
             {"JSHTXMMC", "项目"},
             {"ZHSRE", income},
             {"ZHSRSJ", day},
             {"GSJGWJMC", "公示"}});
        int person = 0;
        for (const Paid &paid : rewards) {
            const Ref<IKRV_YHBA_KJCGZHXJJLBAItem> row = Money().NewItem();
            row->SetPerson(Person(person++));
            Set(row.Get(), {{"XJJLJE", paid.amount}, {"XJJLQDSJ", paid.day}});
            filing->List()->Add(row.Get());
        }
        return filing;
    }
    static std::string Check(IAchievementFilings &manager, const Filing &filing)
    {
        return manager.VerifySBInfo(filing.Get()) == 0 ? "" : Said(manager);
    }
    static Ref<IItems> All(IAchievementFilings &manager)
    {
        Ref<IItems> filings = manager.NewSBInfos();
        EXPECT_EQ(manager.LoadSBInfos(filings.Get(), nullptr), 0) << Said(manager);
        return filings;
    }
    // Sent, and asked for.
    static std::string File(IAchievementFilings &manager, const Filing &filing)
    {
        const Ref<IItems> list = List(filing.Get());
        EXPECT_EQ(manager.SaveSBInfo(filing.Get(), {}), 0) << Said(manager);
        EXPECT_EQ(manager.Declare(list.Get(), nullptr), 0) << Said(manager);
        EXPECT_EQ(manager.Feedback(list.Get(), nullptr), 0) << Said(manager);
        return Said(manager);
    }
};

} // namespace

// Head, persons and achievements are stored in one go; what the grid only offers is not.
TEST_F(AchievementTest, KeepsAFilingWhole)
{
    const Filing filing = NewAward();
    AddPerson(filing, 0, {{"HJSJ", Day(-1)}, {"GFSL", ""}, {"CZBL", "0.123457"}});
    AddPerson(filing, -1, {{"SJDWMC", "  "}});
    ASSERT_EQ(Shares().SaveSBInfo(filing.Get(), {}), 0) << Said(Shares());
    EXPECT_EQ(filing->BARS(), 1) << "awarded twice";
    const Ref<IItems> all = All(Shares());
    ASSERT_EQ(all->GetCount(), 1);
    const auto &stored = *all->At<IFiling>(0);
    ASSERT_EQ(stored.List("HJRY")->GetCount(), 2);
    EXPECT_EQ(stored.List("HJRY")->At<IBusinessObject>(1)->GetPropValueByName("CZBL"), "0.123457");
    EXPECT_EQ(stored.List("JBQK")->GetCount(), 1);
    EXPECT_FALSE(stored.IsUnchanged(filing.Get())) << "the blank row counts, too";
    filing->List("HJRY")->Delete(2);
    EXPECT_TRUE(stored.IsUnchanged(filing.Get()));

    EXPECT_NE(File(Shares(), filing).find("申报成功，备案编号：BA"), std::string::npos);
    EXPECT_EQ(Shares().SaveSBInfo(filing.Get(), {}), -1);
    EXPECT_EQ(Said(Shares()), "该备案已申报，不能修改。");
    EXPECT_EQ(Shares().SaveSBInfo(filing.Get(), "SAVETYPE=DELETE;"), -1);

    const Filing refused = NewAward("退回");
    EXPECT_NE(File(Shares(), refused).find("科技成果转化备案【电池】（备案时间："), std::string::npos);
    EXPECT_EQ(refused->ZT(), fisRefused);
    refused->List("JBQK")->At<IBusinessObject>(0)->SetPropValueByName("JBQKSM", "新");
    EXPECT_NE(File(Shares(), refused).find("申报成功"), std::string::npos);
}

// What stands in a sheet, what is sent and the total below it agree to the cent.
TEST_F(AchievementTest, SendsAndShowsWholeCents)
{
    const Filing filing = NewReward(
        "1000", "2022-03-31", {{"2022-04-01", "333.3333"}, {"2022-04-01", "333.3333"}, {"2022-04-01", "333.3333"}});
    EXPECT_NE(File(Money(), filing).find("申报成功"), std::string::npos) << Said(Money());
    const QJsonObject sent = m_authority.Document("filing", filing->WYSBH());
    EXPECT_EQ(sent["mxList"][0]["nr"]["XJJLJE"].toString(), "333.33");
    EXPECT_EQ(sent["nr"]["ZHSRE"].toString(), "1000.00");
    const QString book = m_folder.filePath("a.xls");
    ASSERT_EQ(Money().ExportSBInfo(filing.Get(), book), 0) << Said(Money());
    ASSERT_TRUE(GetExcelService()->Open(book));
    const IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(0)->Cells();
    QStringList amounts;
    for (int line = 0; line < cells.RowCount(); ++line) {
        for (int column = 0; column < cells.ColumnCount(); ++column) {
            if (const QString text = cells.Text(column, line); text.contains("333.33") || text.contains("999.99"))
                amounts << text;
        }
    }
    EXPECT_EQ(amounts.join(' '), "333.33 333.33 333.33 999.99");
}

TEST_F(AchievementTest, ChecksAwards)
{
    const struct {
        std::function<void(const Filing &)> change;
        const char *message;
    } cases[] = {
        {[](const Filing &) {}, ""},
        {[](const Filing &filing) {
             Set(filing.Get(), {{"LXR", " "}});
         },
         "【联系人】不能为空。"},
        {[](const Filing &filing) { filing->List("JBQK")->Clear(); }, "请填写科技成果基本情况。"},
        {[](const Filing &filing) { filing->List("HJRY")->Clear(); }, "请填写奖励人员基本情况。"},
        {[](const Filing &filing) {
             AddPerson(filing, -1);
             AddPerson(filing, 1, {{"HJJE", "0"}});
         },
         "奖励人员第3行：【获奖金额】应大于0。"},
        {[](const Filing &filing) {
             AddPerson(filing, -1, {{"ZW", "a"}});
         },
         "奖励人员第2行：请选择人员。"},
        {[](const Filing &filing) { AddPerson(filing, 0); }, "奖励人员第2行与第1行重复。"},
        {[](const Filing &filing) {
             AddPerson(filing, 1, {{"GFSL", ""}});
         },
         "奖励人员第2行：【股份数量】和【出资比例】至少填写一项。"},
        {[](const Filing &filing) {
             AddPerson(filing, 1, {{"GFSL", "0.004"}});
         },
         "奖励人员第2行：【股份数量】和【出资比例】至少填写一项。"},
        {[](const Filing &filing) {
             AddPerson(filing, 1, {{"CZBL", "1.000001"}});
         },
         "奖励人员第2行：【出资比例】不能大于100%。"},
        {[](const Filing &filing) {
             AddPerson(filing, 1, {{"HJSJ", Day(1)}});
         },
         "奖励人员第2行：【获奖时间】不能晚于今天。"},
        {[](const Filing &filing) { filing->List("JBQK")->At<IBusinessObject>(0)->SetPropValueByName("JBQKSM", ""); },
         "科技成果第1行：【基本情况说明】不能为空。"},
    };
    for (const auto &one : cases) {
        const Filing filing = NewAward();
        one.change(filing);
        EXPECT_EQ(Check(Shares(), filing), one.message);
    }
}

TEST_F(AchievementTest, ChecksRewards)
{
    const char *const late = "第1行：现金奖励应在取得转化收入之日起36个月内发放。";
    const struct {
        const char *income, *day;
        std::initializer_list<Paid> rewards;
        const char *message;
    } cases[] = {
        {"100", "2022-03-31", {{"2025-03-31", "1"}}, ""},
        {"100", "2022-03-31", {{"2025-04-01", "1"}}, late},
        {"100", "2020-02-29", {{"2023-02-28", "1"}}, ""},
        {"100", "2020-02-29", {{"2023-03-01", "1"}}, late},
        {"100", "2022-03-31", {{"2022-03-30", "1"}}, "第1行：【现金奖励取得时间】不能早于【取得转化收入时间】。"},
        {"100", "2022-03-31", {{"soon", "1"}}, "第1行：【现金奖励取得时间】填写不正确。"},
        {"100", "2022-03-31", {{"", "1"}}, "第1行：【现金奖励取得时间】不能为空。"},
        {"100000", "2022-03-31", {{"2022-04-01", "30000"}, {"2022-04-01", "70000"}}, ""},
        {"100000",
         "2022-03-31",
         {{"2022-04-01", "30000"}, {"2022-04-01", "70000.01"}},
         "现金奖励总额100000.01元大于取得转化收入金额100000.00元。"},
        {"30", "2022-03-31", {{"2022-04-01", "10.004"}, {"2022-04-01", "10.004"}, {"2022-04-01", "10.004"}}, ""},
    };
    for (const auto &one : cases)
        EXPECT_EQ(Check(Money(), NewReward(one.income, one.day, one.rewards)), one.message);

    const Filing filing = NewReward("100", "2022-03-31", {{"2022-04-01", "1"}});
    Set(filing.Get(), {{"KJYWRLX", "99"}});
    EXPECT_EQ(Check(Money(), filing), "【其他类型说明】不能为空。");
    Set(filing.Get(), {{"KJYWRLX", "01"}, {"QT", "left over"}});
    EXPECT_EQ(Money().SaveSBInfo(filing.Get(), {}), 0) << Said(Money());
    EXPECT_EQ(filing->GetPropValueByName("QT"), "");
    const Ref<IKRV_YHBA_KJCGZHXJJLBAItem> blank = Money().NewItem();
    EXPECT_TRUE(blank->IsBlankRow());
    ASSERT_TRUE(blank->Person()) << "a grid asks it for a name";
    EXPECT_EQ(blank->Person()->ZZLX(), "201");
}

// Only the authority knows what other filings have taken of an income.
TEST_F(AchievementTest, FilesRewardsUpToTheIncome)
{
    const QString day = Day(0);
    const auto reward = [&](const char *amount) { return File(Money(), NewReward("1000000", day, {{day, amount}})); };
    EXPECT_NE(reward("600000").find("申报成功"), std::string::npos);
    EXPECT_NE(reward("400000").find("申报成功"), std::string::npos);
    EXPECT_NE(reward("0.01").find("同一项目的现金奖励累计1000000.01元，超过取得转化收入金额1000000.00元。"),
              std::string::npos);
}

// Colleagues send their workbooks, and the same folder is read again when one more has come.
TEST_F(AchievementTest, ImportsAFolder)
{
    const QString folder = m_folder.path();
    const auto write = [&](const char *name, const Filing &filing) {
        ASSERT_EQ(Shares().ExportSBInfo(filing.Get(), QDir(folder).filePath(name)), 0) << Said(Shares());
    };
    const Filing good = NewAward();
    AddPerson(good, 1, {{"GFSL", ""}, {"CZBL", "0.123457"}, {"HJJE", "1000.126"}});
    write("a.xls", good);
    IExcelService &excel = *GetExcelService();
    ASSERT_TRUE(excel.Open(QDir(folder).filePath("a.xls")));
    int column = 0, row = 0;
    IExcelCells &cells = *excel.Sheets()->Sheet(0)->Cells();
    while (row < cells.RowCount() && !cells.Text(column, row).startsWith("12.3457"))
        std::tie(column, row) = column < cells.ColumnCount() ? std::pair(column + 1, row) : std::pair(0, row + 1);
    ASSERT_LT(row, cells.RowCount());
    cells.WriteText(column, row, "12.3457％"); // as a Chinese keyboard types it
    ASSERT_TRUE(excel.SaveAs(QDir(folder).filePath("a.xls")));
    const Filing faulty = NewAward("乙");
    AddPerson(faulty, 2, {{"HJJE", "0"}});
    write("b.xls", faulty);
    write("c.xls", NewAward("丙"));
    ASSERT_TRUE(QFile::copy(QDir(folder).filePath("c.xls"), QDir(folder).filePath("~$a.xls")));
    const QString other = Money().NewSBInfo() ? QDir(folder).filePath("d.xls") : QString();
    ASSERT_EQ(Money().ExportSBInfo(NewReward("1", "2022-03-31", {{"2022-04-01", "1"}}).Get(), other), 0);

    Ref<IItems> filings = Shares().NewSBInfos();
    ASSERT_EQ(Shares().ImportSBInfos(folder, filings.Get(), nullptr), 0) << Said(Shares());
    EXPECT_EQ(Said(Shares()),
              "共读取4个文件：导入2个，有误1个，跳过1个。\r\n"
              "【b.xls】奖励人员第2行：【获奖金额】应大于0。\r\n"
              "【d.xls】不是科技成果转化暂不征收个人所得税备案表，已跳过。");
    ASSERT_EQ(filings->GetCount(), 2);
    const auto &read = *filings->At<IFiling>(0)->List("HJRY");
    ASSERT_EQ(read.GetCount(), 2) << "nobody is called 合计";
    EXPECT_EQ(read.At<IFilingRow>(1)->Person(), Person(1));
    EXPECT_EQ(read.At<IBusinessObject>(1)->GetPropValueByName("CZBL"), "0.123457");
    EXPECT_EQ(Shares().ImportSBInfos(folder, filings.Get(), nullptr), -1);
    EXPECT_EQ(Said(Shares()).substr(0, Said(Shares()).find('\r')), "共读取4个文件：导入0个，有误1个，跳过3个。")
        << Said(Shares());
    EXPECT_EQ(All(Shares())->GetCount(), 2);

    ASSERT_EQ(Money().ImportSBInfos(folder, filings.Get(), nullptr), 0) << Said(Money());
    EXPECT_EQ(All(Money())->At<IBusinessObject>(0)->GetPropValueByName("KJCGLX"), "1");
    EXPECT_EQ(Money().ImportSBInfos(QDir(folder).filePath("none"), filings.Get(), nullptr), -1);
    EXPECT_EQ(Said(Money()), "所选文件夹中没有可导入的文件。");
}

TEST_F(AchievementTest, ImportsAFilledTemplate)
{
    FillTemplate("科技成果转化现金奖励备案表模板", m_folder.filePath("a.xls"),
                 {{"扣缴义务人类型", "其他"},
                  {"其他类型说明", "研究所"},
                  {"科技成果名称", "电池"},
                  {"科技成果类型", "植物新品种权"},
                  {"转化方式", "许可使用"},
                  {"技术合同项目名称", "项目"},
                  {"取得转化收入金额", "100,000.00"},
                  {"取得转化收入时间", "2022/3/5"},
                  {"公示结果文件名称", "公示"}},
                 {{"姓名", Person(0)->XM()},
                  {"身份证件类型", "居民身份证"},
                  {"身份证件号码", Person(0)->ZZHM()},
                  {"现金奖励金额", "30000"},
                  {"现金奖励取得时间", "2022.4.1"}});
    const Ref<IItems> filings = Money().NewSBInfos();
    ASSERT_EQ(Money().ImportSBInfos(m_folder.path(), filings.Get(), nullptr), 0) << Said(Money());
    const auto &reward = *filings->At<IKRV_YHBA_KJCGZHXJJLBASBInfo>(0);
    EXPECT_EQ(reward.KJYWRLX() + reward.QT() + reward.KJCGLX() + reward.ZHFS(), "99研究所42");
    EXPECT_EQ(reward.ZHSRSJ() + "/" + reward.XJJLZE().ToText(), "2022-03-05/30000.00");
}
