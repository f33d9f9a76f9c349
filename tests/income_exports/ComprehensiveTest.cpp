/*
 * Writes one row into each of three income tables by SQL, so the amounts are just as given and not
 * computed, and exports them twice. The general form is read back as a workbook with its totals
 * below the rows; the hall form comes out of an archive and has them above.
 */
#include "fixtures/IncomeMonthTest.h"
#include "fixtures/Workbook.h"
#include "frame/services/Withholding.h"
#include "interfaces/income/IKRV_ExportMgr.h"

#include <QTemporaryDir>

// Wages since January, a single payment and the company's summary, in both forms.
TEST_F(IncomeMonthTest, ExportsComprehensiveIncome)
{
    const auto add = [](const char *table, const char *values) {
        Run(QStringLiteral("INSERT INTO %1(KJYWRID,SDYF,NSRID,WYID,SDXM,SRE,FY,LJSRE,ZNJYZC,SL,SSKCS,YNSE,YBTSE,BZ) "
                           "VALUES(?,'202405',%2)")
                .arg(table, values)
                .toUtf8(),
            {Company()});
    };
    add("KRV_YKYJ_GZXJB", "'N1','1','0101',8000,0,40000,10000,3,0,150,30,'note'");
    // Set apart because the shared column list lacks it. It lowers the accumulated income in the
    // form: 40000 - 1000 = 39000.
    Run("UPDATE KRV_YKYJ_GZXJB SET LJMSSR=1000");
    add("KRV_YKYJ_FGZXJB", "'N3','2','0501',1000,200,0,0,20,0,112,112,''");
    add("KRV_YKYJ_HZXMB", "'','3','0101',500,0,500,0,3,0,15,15,''");

    IKRV_ExportMgr *const exports = GetYKYJCategoryManager()->GetExportMgr();
    const QTemporaryDir folder;
    constexpr char sheet[] = "个人所得税扣缴申报表";
    const QString book = folder.filePath("a.xls");
    ASSERT_EQ(exports->ExportStandardExcel(book, nullptr), 0) << exports->GetErrorInfo()->GetMessage().toStdString();
    ASSERT_TRUE(GetExcelService()->Open(book));
    EXPECT_EQ(Cells(sheet, 8, {0, 1, 6, 7, 21, 24, 32, 35, 40, 41}),
              "1/王芳/正常工资薪金/8000.00/39000.00/10000.00/100%/3%/30.00/note");
    EXPECT_EQ(Cells(sheet, 9, {1, 6, 8, 21, 22, 35}), "赵敏/稿酬所得/200.00/0.00/0.00/20%") << "taxed by itself";
    EXPECT_EQ(Cells(sheet, 10, {1, 3, 7}), "汇总申报//500.00");
    // The totals span all three tables: 8000 + 1000 + 500 = 9500, 39000 + 0 + 500 = 39500 and 30 +
    // 112 + 15 = 157.
    EXPECT_EQ(Cells(sheet, 14, {7, 21, 32, 40}), "9500.00/39500.00/-/157.00");

    ASSERT_EQ(exports->ExportHallExcel(folder.path(), {}, nullptr), 0)
        << exports->GetErrorInfo()->GetMessage().toStdString();
    OpenFromArchive(folder.path(), "*_综合所得申报_202405.zip", "zhsdykyjsbb_template.xls");
    EXPECT_EQ(Cells(sheet, 8, {7, 40}) + ' ' + Cells(sheet, 9, {1, 2, 3, 5, 7}),
              "9500.00/157.00 是/王芳/居民身份证|201/中国|156/8000.00");
}
