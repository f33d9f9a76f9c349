#include "classified/ScheduleTest.h"
#include "frame/CommonObjects.h"
#include "frame/TextFiles.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ExcelService.h"

namespace {

// Reductions of May 2024 in workbooks.
class ReductionSheetsTest : public ScheduleTest {
protected:
    ReductionSheetsTest()
    {
        const Ref<IJMXXYHCodeDict> reductions = GetJMXXYHCodeDict();
        for (const QString &code : reductions->GetItemCodeList(0, "1001").split("\r\n", Qt::SkipEmptyParts)) {
            if (code != GetJMXXCodeDict()->GetDisabilityItemCodeFixed())
                m_items << code;
        }
    }

    QString Path(const char *name) const { return m_files.filePath(QString::fromUtf8(name)); }
    QString Nature(const QString &item) const
    {
        return GetJMXXYHCodeDict()->GetNatureCodes(0, "1001", item).section("\r\n", 0, 0);
    }
    void Reduce(const char *nsrid, int item, int amount) const
    {
        Run("INSERT INTO KRV_FLSD_JMMXB(KJYWRID,SDYF,SDXM,NSRID,JMFS,JMSX,JMXZ,JMJE) "
            "VALUES(?,'202405','1001',?,0,?,?,?)",
            {Company(), QString(nsrid), m_items[item], Nature(m_items[item]), amount});
    }
    int Export(const char *name, int kind) const
    {
        const Ref<IExportInfo> info = CreateExportInfo();
        info->SetFileName(Path(name));
        info->SetExportKind(kind);
        return m_manager->ExportObjects(m_manager->GetJMSESummarys(), m_manager->GetMSSDSummarys(), info.Get(),
                                        nullptr);
    }
    // The report of the import; the first line of its end when it is refused.
    std::string Import(const char *name)
    {
        if (m_manager->ImportJMFromFile(Path(name), m_imported, nullptr) != 0)
            return ErrorOf(m_manager);
        const QString report = ReadTextFile(m_manager->GetErrorInfo()->GetMessage());
        EXPECT_EQ(m_manager->GetErrorInfo()->GetCode(), ecResultFile);
        return report.toStdString();
    }
    // Changes cells of a sheet: column, row, text.
    void Edit(const char *name, std::initializer_list<std::tuple<int, int, QString>> cells) const
    {
        ASSERT_TRUE(GetExcelService()->Open(Path(name)));
        for (const auto &[column, row, text] : cells)
            GetExcelService()->Sheets()->Sheet(0)->Cells()->WriteText(column, row, text);
        ASSERT_TRUE(GetExcelService()->SaveAs(Path(name)));
    }

    IKRV_JMXXManager *const m_manager = KRV_FLSD_JMXXManager();
    QStringList m_items;
    Ref<IKRV_JMSummarys> m_imported;

private:
    QTemporaryDir m_files;
};

TEST_F(ReductionSheetsTest, ComeBackAsTheyWent)
{
    ASSERT_GE(m_items.size(), 1);
    AddIncome("N1", "1001", {{"JMSE", "30"}});
    AddIncome("N3", "1001", {{"JMSE", "5"}});
    Reduce("N1", 0, 30);
    ASSERT_EQ(m_manager->Init("202405", "FORCEUPDATE"), 0);
    ASSERT_EQ(Export("list.xls", 0), 0) << ErrorOf(m_manager);
    const std::string report = Import("list.xls");
    EXPECT_THAT(report, testing::HasSubstr("共读取[1]条信息，其中[1]条信息正确，可以导入。"))
        << "the other is left for the user to fill in";
    ASSERT_EQ(m_imported->GetCount(), 1);
    EXPECT_EQ(m_imported->GetItem(0)->GetJMItems()->GetItem(0)->JMSX(), m_items[0]);

    const QString item = m_items.last(), nature = Nature(item);
    ASSERT_TRUE(nature.startsWith("000")) << nature.toStdString();
    Edit("list.xls",
         {{5, 2, GetJMXXYHCodeDict()->GetItemNameByCode(item)},
          {6, 2, nature.sliced(3)}, // as a number cell has it
          {7, 2, "￥5.00"}});
    EXPECT_THAT(Import("list.xls"), testing::HasSubstr("共读取[2]条信息，其中[2]条信息正确"));
    ASSERT_EQ(m_manager->SaveObjects(m_imported.Get(), {}, nullptr), 0) << ErrorOf(m_manager);
    ASSERT_EQ(m_manager->Init("202405", "FORCEUPDATE"), 0);
    EXPECT_TRUE(m_manager->GetCanDeclare()) << ErrorOf(m_manager);
}

TEST_F(ReductionSheetsTest, SaysWhatIsWrongWithALine)
{
    AddIncome("N1", "1001", {{"JMSE", "30"}});
    ASSERT_EQ(m_manager->Init("202405", "FORCEUPDATE"), 0);
    const QString item = GetSDXMCodeDict()->GetNameByCode("1001");
    const QString code = m_items[0];
    const QString nature = Nature(code);
    const QStringList good{"王芳", "居民身份证", "31N1", item, "减免税额", code, nature, "30"};
    const struct {
        int column;
        QString text;
        const char *error;
    } cases[] = {
        {1, "", "行:2 【证件类型】项为空，无法导入，请检查。"},
        {1, "wrong", "行:2 【证件类型】项数据不合法，无法导入，请检查。[wrong]"},
        {2, "9", "行:2 【王芳：9】在系统中不存在，无法导入"},
        {3, "稿酬所得", "行:2 稿酬所得对应的减免事项由系统自动生成，无需导入。"},
        {4, "no", "行:2 【减免方式】项数据不合法，无法导入，请检查。[no]"},
        {5, "no", "行:2 【减免事项】项数据不合法，无法导入，请检查。[no]"},
        {6, "no", "行:2 【减免性质】项数据不合法，无法导入，请检查。[no]"},
        {7, "abc", "行:2 【减免税额/免税收入】填写为非数值，不允许导入。"},
        {7, "-1", "行:2 【减免税额/免税收入】不能小于零。"},
        {7, "20", "【王芳:31N1】共填写了【1】条减免事项，但总"},
        {3, GetSDXMCodeDict()->GetNameByCode("1002"), "错误信息如下："},
    };
    for (const auto &[column, text, error] : cases) {
        ASSERT_EQ(m_manager->ExportTemplate({}, Path("a.xls"), nullptr), 0) << ErrorOf(m_manager);
        for (int place = 0; place < good.size(); ++place)
            Edit("a.xls", {{place, 1, place == column ? text : good[place]}});
        EXPECT_THAT(Import("a.xls"), testing::AllOf(testing::HasSubstr(error), testing::HasSubstr("不可以导入")));
        EXPECT_EQ(m_imported->GetCount(), 0);
    }
    for (int place = 0; place < good.size(); ++place)
        Edit("a.xls", {{place, 1, good[place]}, {place, 3, good[place]}});
    EXPECT_THAT(Import("a.xls"), testing::HasSubstr("行:4 在行2和行4中填写了相同的减免事项，请合并后导入。"));
    EXPECT_EQ(m_imported->GetCount(), 1) << "the first one stays";

    Edit("a.xls", {{7, 0, "金额"}});
    EXPECT_EQ(Import("a.xls"), "您选择的文件缺少【减免税额（免税收入）】列，请补充或修改列名后重新导入。");
    Edit("a.xls", {{9, 0, "减免税额（免税收入）"}, {9, 1, "30"}}); // it may stand elsewhere
    Import("a.xls");
    EXPECT_EQ(m_imported->GetCount(), 1);
    for (int column = 0; column < 7; ++column)
        Edit("a.xls", {{column, 0, column == 2 ? "证件号码" : "x"}});
    EXPECT_EQ(Import("a.xls"), "您选择的文件非系统模板，请下载系统导入模板进行减免事项填写。");
    EXPECT_EQ(Import("none.xls"), "您选择的导入文件[" + Path("none.xls").toStdString() + "]不存在！");
}

TEST_F(ReductionSheetsTest, TheReportFormGrows)
{
    for (int person = 0; person < 7; ++person) {
        const QByteArray nsrid = "P" + QByteArray::number(person);
        AddPerson(nsrid, nsrid, nsrid);
        AddIncome(nsrid, "1001", {{"JMSE", "10"}});
        Reduce(nsrid, 0, 10 + person);
    }
    EXPECT_EQ(Export("none.xls", 1), -1) << "nothing to tell";
    ASSERT_EQ(m_manager->Init("202405", "FORCEUPDATE"), 0);
    ASSERT_EQ(Export("form.xls", 1), 0) << ErrorOf(m_manager);
    ASSERT_TRUE(GetExcelService()->Open(Path("form.xls")));
    const IExcelCells &cells = *GetExcelService()->ActiveSheet()->Cells();
    EXPECT_EQ(cells.Text(0, 1), "所属期：  2024年05月01日 至 2024年05月31日");
    EXPECT_EQ(cells.Text(0, 11) + ' ' + cells.Text(1, 11) + ' ' + cells.Text(8, 11), "7 P6 16.00");
    EXPECT_EQ(cells.Text(0, 12) + ' ' + cells.Text(8, 12) + ' ' + cells.Text(0, 13), "小计 91.00 免税收入");
    EXPECT_EQ(cells.Text(0, 30) + ' ' + cells.Text(8, 30), "合计 91.00");
}

} // namespace
