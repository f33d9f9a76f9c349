/*
 * Stores classified income for May 2024, exports it in the form of the hall or in the general one,
 * and reads the cells back from the finished files. Hall exports are archives, which Unpack turns
 * into a sorted list of workbooks; a general export is opened directly. Open makes a workbook the
 * current one of the shared Excel service, and Row reads from whichever was opened last, so Open
 * has to come first. Expected strings often join several Row results without a separator.
 */
#include "classified/ScheduleTest.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ExcelService.h"
#include "interfaces/income/IKRV_ExportMgr.h"

#include <QDir>

namespace {

// The declaration of May 2024 as workbooks.
class DeclarationExportTest : public ScheduleTest {
protected:
    QString Path(const char *name) const { return m_files.filePath(QString::fromUtf8(name)); }
    static IKRV_ExportMgr *Exports() { return CategoryManager()->GetExportMgr(); }

    // The workbooks in the archive, in their order.
    QStringList Unpack(const QString &archive) const
    {
        // Workbooks of an archive unpacked earlier would otherwise be counted with those of this
        // one.
        QDir(Path("out")).removeRecursively();
        EXPECT_TRUE(GetBaseFuncs()->UnZipFile(archive, Path("out"), false));
        QStringList files;
        for (const QFileInfo &file : QDir(Path("out")).entryInfoList(QDir::Files, QDir::Name | QDir::Reversed))
            files.prepend(file.filePath());
        // Shorter names come first, so that numbered workbooks keep their order: one ending in 2
        // stands before one ending in 10, which plain text order would turn round.
        std::sort(files.begin(), files.end(), [](const QString &one, const QString &other) {
            return std::pair(one.size(), one) < std::pair(other.size(), other);
        });
        return files;
    }
    static void Open(const QString &file, const char *sheet)
    {
        ASSERT_TRUE(GetExcelService()->Open(file)) << GetExcelService()->LastError().toStdString();
        ASSERT_TRUE(GetExcelService()->Sheets()->Find(sheet)) << sheet;
    }
    // The cells of a row, without the empty ones at its end.
    static std::string Row(const char *sheet, int row, int from, int to = 50)
    {
        const IExcelCells &cells = *GetExcelService()->Sheets()->Find(sheet)->Cells();
        QStringList texts;
        for (int column = from; column <= std::min(to, cells.ColumnCount() - 1); ++column)
            texts << cells.Text(column, row);
        // Empty cells between others stay and show as adjoining slashes. A row without any text
        // gives an empty string, which is how the tests see that nothing follows the last line.
        while (!texts.isEmpty() && texts.last().isEmpty())
            texts.removeLast();
        return texts.join('/').toStdString();
    }

private:
    // Each test has a fixture of its own, so the folder starts empty and goes away with its files
    // after the test.
    QTemporaryDir m_files;
};

constexpr char Main[] = "扣缴个人所得税申报表（适用于分类所得代扣代缴）";

TEST_F(DeclarationExportTest, FillsTheFormsOfTheHall)
{
    // N2 and N3 are thereby declared together, while N1 keeps a line of its own with name and
    // document.
    Run("UPDATE KRV_NSRJCXXZB SET SBFS=2 WHERE NSRID IN('N2','N3')");
    AddIncome("N1", "0702",
              {{"SRE", "200"},
               {"MSSD", "20.5"},
               {"JJBL", "50"},
               {"SL", "20"},
               {"YNSE", "18"},
               {"ZYKCJZE", "30"},
               {"SJJZE", "30"}});
    // Declared together: one line for each item, rate and ratio.
    AddIncome("N2", "1001", {{"SRE", "10"}, {"SL", "20"}, {"BZ", "'first'"}});
    AddIncome("N3", "1001", {{"SRE", "5.25"}, {"SL", "20"}, {"YBTSE", "3"}});
    AddIncome("N3", "1001", {{"SRE", "1"}, {"SL", "20"}, {"BZ", "'last'"}});
    AddIncome("N2", "1001", {{"SRE", "7"}, {"SL", "10"}});
    // The dictionary gives its codes as lines ending in CRLF, and the first one is taken. The
    // nature is looked up for that item, so the two codes fit each other.
    const QString item = GetJMXXYHCodeDict()->GetItemCodeList(0, "0702").section("\r\n", 0, 0);
    const QString nature = GetJMXXYHCodeDict()->GetNatureCodes(0, "0702", item).section("\r\n", 0, 0);
    for (const char *nsrid : {"N1", "N2"})
        Run("INSERT INTO KRV_FLSD_JMMXB(KJYWRID,SDYF,SDXM,NSRID,JMFS,JMSX,JMXZ,JMJE) "
            "VALUES(?,'202405','0702',?,0,?,?,9)",
            {Company(), QString(nsrid), item, nature});
    Run("INSERT INTO KRV_FLSD_JZMXB(KJYWRID,SDYF,NSRID,SDXM,SJZDWMC,JZPZH,JZJE,KCJE,JZLX) "
        "VALUES(?,'202405','N1','0702','Hope','V1',30,30,1)",
        {Company()});

    const QString archive = Path("hall.zip");
    ASSERT_EQ(Exports()->ExportHallExcel(archive, "form=hall;", nullptr), 0) << ErrorOf(Exports());
    const QStringList files = Unpack(archive);
    ASSERT_EQ(files.size(), 1);
    Open(files.first(), Main);
    EXPECT_EQ(Row(Main, 2, 11, 15), "2024-05-01///税款所属期止：/2024-05-31");
    // The line of totals stands above the rows and counts everybody: 200 + 10 + 5.25 + 1 + 7 =
    // 223.25.
    EXPECT_EQ(Row(Main, 8, 7, 9), "223.25/20.50/0.00");
    EXPECT_EQ(Row(Main, 9, 0, 8),
              "1/是/王芳/居民身份证|201/31N1/中国|156/"
                  + GetSDXMCodeDict()->GetNameByCode("0702").replace("（", "(").replace("）", ")").toStdString()
                  + "/200.00/20.50");
    // JJBL 50 is written as the ratio 0.5 and SL 20 as 0.20 with the name of the item. Here the
    // name keeps its full-width brackets, which the column of the item replaces by plain ones.
    EXPECT_EQ(Row(Main, 9, 16, 19),
              "0.5/0.00/0.20(" + GetSDXMCodeDict()->GetNameByCode("0702").toStdString() + ")/18.00");
    // Three rows share item and rate: 10 + 5.25 + 1 = 16.25. Their notes are joined by a
    // semicolon, and the row without one adds nothing.
    EXPECT_EQ(Row(Main, 10, 0, 5) + Row(Main, 10, 7, 7) + Row(Main, 10, 23), "2/否16.253.00/last;first");
    // The 7 at a rate of 10 can't join the line at 20 and gets the next one; after it the sheet is
    // empty.
    EXPECT_EQ(Row(Main, 11, 7, 7) + Row(Main, 12, 0), "7.00");

    constexpr char reductions[] = "减免事项报告表（减免税额明细）";
    const QString name = GetJMXXYHCodeDict()->GetItemNameByCode(item);
    EXPECT_EQ(Row(reductions, 3, 6, 6), QStringLiteral("__%1__%2__").arg(name, item).toStdString());
    EXPECT_EQ(Row(reductions, 3, 8) + Row(reductions, 4, 0), "9.00") << "only of who is declared alone";
    EXPECT_EQ(Row("捐赠扣除明细", 3, 8, 11), "Hope/V1//30.00") << "nobody entered the day";

    // Into a folder it goes under a name that any company can have.
    GetGlobalVars()->GetKjywrInfo()->SetKJYWRMC("A/B:C");
    // Given a folder instead of a file, the export makes up the name from company, form and month,
    // with an underscore for the slash and the colon.
    ASSERT_EQ(Exports()->ExportHallExcel(QFileInfo(archive).path(), {}, nullptr), 0) << ErrorOf(Exports());
    EXPECT_TRUE(QFile::exists(Path("A_B_C_扣缴个人所得税申报表（适用于分类所得代扣代缴）_202405.zip")));
}

TEST_F(DeclarationExportTest, GoesOnInAnotherWorkbook)
{
    // Makes 5002 rows whose income is their own number, so a sum shows which rows a workbook
    // holds.
    Run("WITH RECURSIVE N(I) AS (SELECT 1 UNION ALL SELECT I+1 FROM N WHERE I<5002) "
        "INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,NSRID,WYID,SDXM,SRE,SL) SELECT ?,'202405','N1',I,'1001',I,20 FROM N",
        {Company()});
    ASSERT_EQ(Exports()->ExportHallExcel(Path("hall.zip"), {}, nullptr), 0) << ErrorOf(Exports());
    const QStringList files = Unpack(Path("hall.zip"));
    ASSERT_EQ(files.size(), 2);
    EXPECT_EQ(QFileInfo(files[1]).fileName(), "flsddkdjbgb_template1.xls");
    Open(files[0], Main);
    EXPECT_EQ(Row(Main, 5008, 7, 7) + ' ' + Row(Main, 8, 7, 7) + Row(Main, 5009, 0), "5000.00 12502500.00");
    Open(files[1], Main);
    EXPECT_EQ(Row(Main, 2, 11, 11) + ' ' + Row(Main, 8, 7, 7), "2024-05-01 10003.00");
    // The numbering starts at 1 again for the two rows left over, whose total is 5001 + 5002 =
    // 10003.
    EXPECT_EQ(Row(Main, 9, 0, 0) + ' ' + Row(Main, 9, 7, 7) + ' ' + Row(Main, 10, 7, 7), "1 5001.00 5002.00");
}

TEST_F(DeclarationExportTest, FillsTheGeneralForm)
{
    constexpr char sheet[] = "个人所得税扣缴申报表";
    // An explicit NULL for JJBL shows as 0% in the form, whereas the next row, which doesn't set
    // it, shows 100%.
    AddIncome("N1", "0702", {{"SRE", "100"}, {"SL", "20"}, {"JJBL", "NULL"}, {"QTHJ", "5"}, {"BZ", "'note'"}});
    // The special number in place of a person makes this the summary row, which has a caption
    // instead of a name and no document.
    AddIncome(GetZZLXCodeDict()->GetHzsbSpecialNo().toUtf8(), "1001", {{"SRE", "20"}, {"SL", "20"}, {"YKJSE", "4"}});
    ASSERT_EQ(Exports()->ExportStandardExcel(Path("a.xls"), nullptr), 0) << ErrorOf(Exports());
    Open(Path("a.xls"), sheet);
    EXPECT_EQ(Row(sheet, 1, 0, 0), "税款所属期：2024年05月01日至2024年05月31日");
    EXPECT_EQ(Row(sheet, 8, 0, 5) + Row(sheet, 8, 20, 21) + Row(sheet, 8, 32, 32) + Row(sheet, 8, 35, 35)
                  + Row(sheet, 8, 41),
              "1/王芳/居民身份证/31N1//否5.00/-0%20%note");
    EXPECT_EQ(Row(sheet, 9, 0, 5) + Row(sheet, 9, 32, 32), "2/汇总申报////否100%");
    EXPECT_EQ(Row(sheet, 14, 7, 7) + Row(sheet, 14, 30),
              "120.00"
              "0.00/0.00/-/0.00/0.00/-/-/0.00/0.00/4.00/0.00/-");

    // More rows than the form has push the totals down.
    for (int row = 0; row < 8; ++row)
        AddIncome("N3", "1001", {{"SRE", "1"}, {"SL", "20"}});
    ASSERT_EQ(Exports()->ExportStandardExcel(Path("a.xls"), nullptr), 0) << ErrorOf(Exports());
    Open(Path("a.xls"), sheet);
    EXPECT_EQ(Row(sheet, 17, 0, 1) + ' ' + Row(sheet, 18, 0, 0) + Row(sheet, 18, 7, 7), "10/赵敏 合计128.00");
}

TEST_F(DeclarationExportTest, AFailureLeavesWhatWasThere)
{
    const QString archive = Path("hall.zip");
    const QString book = Path("a.xls");
    AddIncome("N1", "1001", {{"SRE", "100"}, {"SL", "20"}});
    ASSERT_EQ(Exports()->ExportHallExcel(archive, {}, nullptr), 0) << ErrorOf(Exports());
    ASSERT_EQ(Exports()->ExportStandardExcel(book, nullptr), 0) << ErrorOf(Exports());
    const qint64 size = QFileInfo(archive).size();

    // No person belongs to this row, so both exports have to give up while their target files from
    // before exist.
    AddIncome("gone", "1001", {{"SRE", "100"}, {"SL", "20"}});
    for (const bool hall : {true, false}) {
        EXPECT_EQ(hall ? Exports()->ExportHallExcel(archive, {}, nullptr)
                       : Exports()->ExportStandardExcel(book, nullptr),
                  -1);
        EXPECT_EQ(ErrorOf(Exports()), "导出申报表失败，明细数据中查询不到对应的人员信息。");
    }
    // With the row gone the data can be exported again, and the next two failures come from the
    // folder that doesn't exist.
    Run("DELETE FROM KRV_FLSD_MXB WHERE NSRID='gone'");
    EXPECT_EQ(Exports()->ExportHallExcel(Path("no/folder.zip"), {}, nullptr), -1);
    EXPECT_EQ(ErrorOf(Exports()), "压缩文件失败：" + Path("no/folder.zip").toStdString());
    EXPECT_EQ(Exports()->ExportStandardExcel(Path("no/folder.xls"), nullptr), -1);
    EXPECT_TRUE(ErrorOf(Exports()).starts_with("写文件失败，失败原因：")) << ErrorOf(Exports());
    // The archive is compared by its size; the workbook is opened and still has its first person.
    EXPECT_EQ(QFileInfo(archive).size(), size);
    Open(book, "个人所得税扣缴申报表");
    EXPECT_EQ(Row("个人所得税扣缴申报表", 8, 1, 1), "王芳");
}

} // namespace
