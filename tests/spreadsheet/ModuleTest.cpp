#include "fixtures/TestSystem.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/spreadsheet/IExcelService.h"
#include "interfaces/spreadsheet/ITextService.h"

#include <gtest/gtest.h>

TEST(ModuleTest, TheHubHandsOutTheSharedServiceAndTheRootNewOnes)
{
    TestSystem system;
    IExcelService *shared = GlobalExcelService();
    ASSERT_TRUE(shared);
    EXPECT_TRUE(GlobalTextService());
    // A template as it ships, filled by the shared service while another instance holds a workbook.
    const Ref<IInterface> own = GetServiceFactory()->CreateInstance(QString::fromLatin1(IExcelService::Guid));
    ASSERT_TRUE(As<IExcelService>(own));
    As<IExcelService>(own)->ActiveSheet()->Cells()->WriteText(0, 0, QStringLiteral("用户文件"));
    ASSERT_TRUE(shared->Open(system.Installation() + QStringLiteral("/data/Misc/Template/减免信息导出.xls")))
        << shared->LastError().toStdString();
    EXPECT_EQ(shared->ActiveSheet()->Cells()->Text(0, 10), QStringLiteral("小计"));
    EXPECT_EQ(As<IExcelService>(own)->ActiveSheet()->Cells()->Text(0, 0), QStringLiteral("用户文件"));
}

// As the declarations fill them: rows that stay empty go, more rows come in before the last prepared one.
TEST(ModuleTest, TheFormsOfBusinessIncomeFitShortAndLongSchedules)
{
    TestSystem system;
    IExcelService *excel = GlobalExcelService();
    const struct {
        const char *form;
        int lastAmountRow;
        int reliefColumn;
    } cases[] = {{"A", 32, 7}, {"B", 73, 6}};
    for (const auto &c : cases) {
        ASSERT_TRUE(
            excel->Open(system.Installation() + QStringLiteral("/data/Misc/Template/生产经营%1表.xls").arg(c.form)))
            << excel->LastError().toStdString();
        const auto text = [&](int sheet, int column, int row) {
            return excel->Sheets()->Sheet(sheet)->Cells()->Text(column, row).toStdString();
        };
        EXPECT_NE(text(0, 0, c.lastAmountRow).find("应补/退税额"), std::string::npos) << c.form;
        ASSERT_EQ(excel->Sheets()->Count(), 6);
        EXPECT_TRUE(excel->Sheets()->Sheet(1)->DeleteRows(13, 29));
        EXPECT_EQ(text(1, 0, 9), "1");
        EXPECT_EQ(text(1, 0, 13).find("谨声明"), 0U);
        EXPECT_TRUE(excel->Sheets()->Sheet(2)->DeleteRows(8, 26));
        EXPECT_EQ(text(2, 0, 8).find("谨声明"), 0U);
        EXPECT_TRUE(excel->Sheets()->Sheet(3)->DeleteRows(7, 22));
        EXPECT_EQ(text(3, 0, 7), "合计");
        excel->Sheets()->Sheet(3)->Cells()->Cell(c.reliefColumn, 7)->SetNumber(350.3);
        EXPECT_EQ(text(3, c.reliefColumn, 7), "350.30");
        EXPECT_EQ(text(4, 0, 11), "税收居民身份证明编号及需要说明的其他情况");
        EXPECT_TRUE(excel->Sheets()->Sheet(5)->InsertRows(13, 2));
        EXPECT_EQ(text(5, 0, 16).find("谨声明"), 0U);
    }
}
