#include "fixtures/Foreigners.h"
#include "fixtures/Workbook.h"
#include "interfaces/income/IKRV_ExportMgr.h"

#include <QTemporaryDir>

namespace {

using NonResidentExportTest = ForeignersTest<IncomeMonthTest>;

TEST_F(NonResidentExportTest, FillsBothForms)
{
    Enter("F1", "0102", {{"SRE", "30000"}, {"BZ", "五月"}});
    Enter("F1", "0109", {{"SRE", "60000"}, {"LJXQSR", "60000"}});
    Enter("F2", "0600", {{"SRE", "50000"}, {"XDSL", "10"}});
    Enter("F3", "0701", {{"SRE", "10000"}, {"JJBL", "50"}});
    IKRV_ExportMgr *const exports = KRV_FJM_CategoryManager()->GetExportMgr();
    const QTemporaryDir folder;

    ASSERT_EQ(exports->ExportHallExcel(folder.path(), {}, nullptr), 0)
        << exports->GetErrorInfo()->GetMessage().toStdString();
    OpenFromArchive(folder.path(), "*_非居民个人所得税代扣代缴申报表_202405.zip", "fjmdkdjsbb_template.xls");
    constexpr char hall[] = "非居民个人所得税代扣代缴申报表";
    EXPECT_EQ(Cells(hall, 2, {8, 11}) + Cells(hall, 3, {3}), "2024-05-01/2024-05-31否");
    EXPECT_EQ(Cells(hall, 8, {6, 7, 19, 21, 23}), "210000.00/10000.00/27720.00/3590.00/24130.00");
    EXPECT_EQ(Cells(hall, 9, {0, 1, 2, 3, 4, 5, 6, 17, 24}),
              "1/Anna Keller/208|外国护照/PF1/276|德国/无住所个人正常工资薪金/30000.00/0.2(1410.00)/五月");
    EXPECT_EQ(Cells(hall, 10, {5, 6, 14}), "个人股权激励收入/120000.00/");
    EXPECT_EQ(Cells(hall, 11, {7, 20, 21}), "10000.00/0.1(特许权使用费所得)/3590.00");
    EXPECT_EQ(Cells(hall, 12, {14, 16}), "0.5/5000.00");
    constexpr char treaties[] = "减免事项报告表（税收协定部分）";
    EXPECT_EQ(Cells(treaties, 4, {1, 10, 19, 20}), "Bo Lind/__276__德国/50000.00/3590.00");

    const QString book = folder.filePath("a.xls");
    ASSERT_EQ(exports->ExportStandardExcel(book, nullptr), 0) << exports->GetErrorInfo()->GetMessage().toStdString();
    ASSERT_TRUE(GetExcelService()->Open(book));
    constexpr char sheet[] = "个人所得税扣缴申报表";
    EXPECT_EQ(Cells(sheet, 8, {1, 5, 7, 10, 11, 21, 31, 32, 35}), "Anna Keller/是/30000.00/5000.00/0.00/-/-/100%/20%");
    EXPECT_EQ(Cells(sheet, 9, {7, 8, 11, 21, 22, 31}), "60000.00/-/-/120000.00/0.00/0.00") << "taxed since January";
    EXPECT_EQ(Cells(sheet, 11, {32}) + ' ' + Cells(sheet, 14, {7, 21, 40}), "50% 150000.00/120000.00/24130.00");
}

} // namespace
