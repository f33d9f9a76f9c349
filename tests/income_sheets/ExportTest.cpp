#include "SheetsTest.h"

#include "frame/TextFiles.h"

namespace {

int Export(IIncomeItemManager *manager, const Ref<IIncomeRows> &rows, const QString &file)
{
    const Ref<IExportInfo> info = manager->NewExportInfo();
    info->SetFileName(file);
    info->SetExportOption(1);
    info->SetData(rows.Get());
    return manager->ExportObjects(info.Get(), nullptr);
}

} // namespace

TEST_F(SheetsTest, ExportsRowsAsTheyAreShown)
{
    IIncomeItemManager *const manager = KRV_FLSD_TaxItemManagerORSD();
    const Ref<IIncomeRows> rows = manager->NewTaxItems();
    rows->AddTaxItem(Row(manager, "N1", "1099", {{"SRE", "1234.5"}}).Get());
    rows->AddTaxItem(Row(manager, "N3", "1099", {{"SRE", "20"}}).Get());
    const QString file = Path("out.xls");
    GlobalKjywrInfo()->SetKJYWRMC("甲/乙[上海]有限公司");
    ASSERT_EQ(Export(manager, rows, file), 0) << Message(manager);
    EXPECT_EQ(Message(manager), "成功导出2条信息。");
    ASSERT_TRUE(GetExcelService()->Open(file));
    EXPECT_EQ(GetExcelService()->ActiveSheet()->Name(), "甲_乙上海有限公司");
    const Lines lines = Read(file);
    ASSERT_EQ(lines.size(), 3);
    const auto cell = [&](int row, const char *heading) { return lines[row][lines[0].indexOf(heading)]; };
    EXPECT_EQ(cell(1, "姓名") + cell(1, "证件类型") + cell(1, "收入"), "王芳居民身份证1234.50");
    EXPECT_EQ(cell(2, "应纳税额"), "4.00");

    // A file that can't be written leaves the old one, and says so.
    EXPECT_EQ(Export(manager, rows, Path("no/such/folder/out.xls")), -1);
    EXPECT_TRUE(QString::fromStdString(Message(manager)).startsWith("写文件失败，失败原因：")) << Message(manager);
    EXPECT_EQ(Export(manager, manager->NewTaxItems(), file), -1);
    EXPECT_EQ(Message(manager), "没有可处理的数据！");
    EXPECT_EQ(Read(file), lines);
}

TEST_F(SheetsTest, ChangesAColumnOfAllRows)
{
    IIncomeItemManager *const manager = KRV_FLSD_TaxItemManagerORSD();
    const struct {
        const char *operation;
        const char *value;
        const char *income; // of 1234.56
        const char *report;
    } cases[] = {
        {"＋", "100", "1334.56", "成功编辑[1]条"},    {"－", "1,000", "234.56", "成功编辑[1]条"},
        {"×", "0.5", "617.28", "成功编辑[1]条"},      {"÷", "3", "411.52", "成功编辑[1]条"},
        {"÷", "abc", "1234.56", "成功编辑[1]条"},     {"=", "50", "50.00", "成功编辑[1]条"},
        {"+", "100", "1234.56", "不支持的操作[+]。"}, {"－", "2000", "1234.56", "项目[收入]不能小于等于0！"},
    };
    for (const auto &[operation, value, income, text] : cases) {
        const Ref<IIncomeRow> row = Row(manager, "N1", "1099", {{"SRE", "1234.56"}});
        ASSERT_EQ(Save(manager, {row}), 0);
        const Ref<IIncomeRows> rows = manager->NewTaxItems();
        rows->AddTaxItem(row.Get());
        (void)manager->ModifyEntireColumn(rows.Get(), operation, "收入", value, nullptr);
        ASSERT_EQ(manager->GetErrorInfo()->GetCode(), ecResultFile) << Message(manager);
        const QString report = ReadTextFile(manager->GetErrorInfo()->GetMessage());
        EXPECT_TRUE(report.contains(text)) << report.toStdString();
        EXPECT_EQ(row->SRE().ToText(), income) << operation << value;
        EXPECT_EQ(Load(manager)->GetTaxItem(0)->SRE().ToText(), income) << operation << value;
        EXPECT_EQ(Save(manager, {row}, "SAVETYPE=DELETE;"), 0);
    }

    // Nothing is changed before a divisor of 0 is seen.
    const Ref<IIncomeRow> row = Row(manager, "N1", "1099", {{"SRE", "10"}});
    const Ref<IIncomeRows> rows = manager->NewTaxItems();
    rows->AddTaxItem(row.Get());
    EXPECT_EQ(manager->ModifyEntireColumn(rows.Get(), "÷", "收入", "0", nullptr), -1);
    EXPECT_EQ(row->SRE().ToText(), "10.00");
    EXPECT_EQ(manager->ModifyEntireColumn(rows.Get(), "=", "没有", "0", nullptr), -1);
    EXPECT_EQ(Message(manager), "列[没有]不存在，请检查。");
}
