#include "Description.h"

#include "platform/spreadsheet/ExcelService.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

class ExcelServiceTest : public testing::TestWithParam<const char *> {
protected:
    QString Path(const QString &name = QStringLiteral("book")) const
    {
        return m_folder.filePath(name + '.' + QString::fromLatin1(GetParam()));
    }
    void SaveAndOpen()
    {
        ASSERT_TRUE(m_excel->SaveAs(Path())) << m_excel->LastError().toStdString();
        ASSERT_TRUE(m_excel->Open(Path())) << m_excel->LastError().toStdString();
    }
    IExcelCells *Cells() { return m_excel->ActiveSheet()->Cells(); }
    std::string Text(int column, int row) { return Cells()->Text(column, row).toStdString(); }

    QTemporaryDir m_folder;
    Ref<IExcelService> m_excel = MakeRef<TExcelService>();
};

INSTANTIATE_TEST_SUITE_P(Formats, ExcelServiceTest, testing::Values("xls", "xlsx"),
                         [](const auto &info) { return std::string(info.param); });

TEST_P(ExcelServiceTest, ReadsWhatOfficeProgramsWrite)
{
    ASSERT_TRUE(m_excel->Open(QStringLiteral(FILES "office.") + QString::fromLatin1(GetParam())));
    const struct {
        int column;
        int row;
        const char *text;
    } cases[] = {{0, 0, "正常工资薪金所得"},
                 {0, 2, "张䶮"},
                 {2, 2, "11010119900307123X"},
                 {2, 3, "110101199003071000"},
                 {4, 2, "2019年1月5日"},
                 {4, 3, "1990-03-07"},
                 {5, 2, "12345.68"},
                 {5, 3, "-0.50"},
                 {5, 4, "12345.18"},
                 {6, 2, "12.5%"},
                 {6, 3, "TRUE"},
                 {6, 4, "#DIV/0!"},
                 {7, 2, "000042"},
                 {7, 4, "高张"},
                 {8, 2, "第一行\n第二行"},
                 {8, 4, "1543.21"},
                 {3, 3, ""},
                 {1000, 1000, ""},
                 {-1, -1, ""}};
    for (const auto &c : cases)
        EXPECT_EQ(Text(c.column, c.row), c.text) << c.column << ' ' << c.row;
    EXPECT_EQ(Cells()->RowCount(), 5);
    EXPECT_EQ(Cells()->ColumnCount(), 9);
    EXPECT_EQ(m_excel->Sheets()->Count(), 2);
    EXPECT_EQ(m_excel->Sheets()->Find(QStringLiteral("参数"))->Cells()->Text(0, 0), QStringLiteral("5000"));
}

// Who wants an amount or a date gets it, whatever the cell shows of it.
TEST_P(ExcelServiceTest, GivesAmountsAndDatesByValue)
{
    const struct {
        const char *format;
        double number;
        const char *amount, *date;
    } cases[] = {
        {"#,##0", 8000.45, "8000.45", "8000"},
        {"dd/mm/yy", 43894, "43894", "2020-03-04"},
        {"mmm-yy", 46722, "46722", "2027-12-01"},
        {"yyyy-m-d h:mm", 43894.5, "43894.5", "2020-03-04"},
        {"0%", 0.125, "12.5%", "13%"},
        {"00000", 123, "123", "00123"},
        {"General", 0.1 + 0.2, "0.3", "0.3"},
    };
    const auto book = Book::Workbook::New();
    int row = 0;
    for (const auto &c : cases) {
        Book::Cell &cell = book->SetValue(0, 0, row++, Book::NumberValue(c.number));
        cell.style = book->styles.WithFormat(0, QString::fromLatin1(c.format));
    }
    book->SetValue(0, 0, row, book->TextValue(u"八千"));
    book->SetValue(0, 0, row + 1, book->TextValue(u" —— "));
    book->Save(Path());
    ASSERT_TRUE(m_excel->Open(Path()));
    row = 0;
    for (const auto &c : cases) {
        EXPECT_EQ(Cells()->AmountText(0, row), c.amount) << c.format;
        EXPECT_EQ(Cells()->DateText(0, row), c.date) << c.format;
        EXPECT_TRUE(Cells()->IsNumber(0, row++));
    }
    EXPECT_EQ(Cells()->AmountText(0, row), "八千");
    EXPECT_EQ(Cells()->AmountText(0, row + 1) + Cells()->DateText(0, row + 1), "");
    EXPECT_FALSE(Cells()->IsNumber(0, row));
}

TEST_P(ExcelServiceTest, KeepsWhatIsWritten)
{
    IExcelCells *cells = Cells();
    cells->WriteText(0, 0, QStringLiteral("110101199003071234"));
    cells->WriteText(1, 0, QStringLiteral("第一行\r\n<第二行> & _x000D_ 𠮷"));
    cells->WriteNumber(2, 0, 0.1);
    cells->WriteInteger(3, 0, 123456789012);
    cells->WriteDate(4, 0, QDate(2024, 2, 29));
    cells->WriteNumberWithDecimals(5, 0, 33.33335, 4);
    cells->WriteText(0, 2, QString(40000, QStringLiteral("长")[0]));
    cells->WriteText(1, 2, QStringLiteral("先"));
    cells->WriteText(1, 2, {});
    cells->WriteNumber(2, 2, -1e-7);
    cells->Cell(6, 2)->SetText(QStringLiteral("格"));
    cells->Cell(7, 2)->SetNumber(5);
    EXPECT_EQ(cells->ColumnCount(), 8);
    SaveAndOpen();
    EXPECT_EQ(Text(0, 0), "110101199003071234");
    EXPECT_EQ(Text(1, 0), "第一行\n<第二行> & _x000D_ 𠮷");
    EXPECT_EQ(Text(2, 0), "0.1");
    EXPECT_EQ(Text(3, 0), "123456789012");
    EXPECT_EQ(Text(4, 0), "2024-02-29");
    EXPECT_EQ(Text(5, 0), "33.3334");
    EXPECT_EQ(Cells()->Text(0, 2).size(), 32767); // more makes a workbook that office programs call damaged
    EXPECT_EQ(Text(1, 2), "");
    EXPECT_EQ(Text(2, 2), "-0.0000001");
    EXPECT_EQ(Text(6, 2) + Text(7, 2), "格5");
    EXPECT_TRUE(Cells()->IsRowEmpty(1));
    EXPECT_FALSE(Cells()->IsRowEmpty(2));
    EXPECT_TRUE(Cells()->IsRowEmpty(3));
    EXPECT_EQ(Cells()->RowCount(), 3);
}

TEST_P(ExcelServiceTest, RowsMoveWithAllThatBelongsToThem)
{
    ASSERT_TRUE(m_excel->Open(QStringLiteral(FILES "office.") + QString::fromLatin1(GetParam())));
    IExcelSheet *sheet = m_excel->ActiveSheet();
    ASSERT_TRUE(sheet->InsertRows(3, 10));
    sheet->MergeCells(0, 14, 1, 14);
    ASSERT_TRUE(sheet->DeleteRows(0, 0));
    sheet->Cells()->WriteNumber(5, 5, 100);
    SaveAndOpen();
    const auto book = Book::Workbook::Open(Path());
    const QString all = Describe(*book, Detail::Values).join('\n');
    for (const char *line :
         {"F14 [12445.18] =SUM(F2:F13)", "merged A14:B14", "rule 3 \"居民身份证,中国护照\" B2:B13", "row 13 0 hidden"})
        EXPECT_TRUE(all.contains(QString::fromUtf8(line))) << line << "\n--\n" << all.toStdString();
    EXPECT_FALSE(all.contains(QStringLiteral("merged A1:C1")));
    // The new rows look like the one above them.
    EXPECT_EQ(Text(5, 5), "100.00");
    EXPECT_FALSE(m_excel->ActiveSheet()->InsertRows(3, Book::RowLimit));
}

TEST_P(ExcelServiceTest, SheetsAreCopiedHiddenAndRenamed)
{
    ASSERT_TRUE(m_excel->Open(QStringLiteral(FILES "office.") + QString::fromLatin1(GetParam())));
    IExcelSheets *sheets = m_excel->Sheets();
    IExcelSheet *copy = sheets->Copy(0, QStringLiteral("工资 2"));
    ASSERT_TRUE(copy);
    copy->Cells()->WriteText(0, 2, QStringLiteral("王五"));
    EXPECT_FALSE(sheets->Copy(0, QStringLiteral("工资 2")));
    EXPECT_FALSE(copy->SetName(QStringLiteral("a/b")));
    EXPECT_TRUE(sheets->Sheet(1)->SetName(QStringLiteral("起征点")));
    EXPECT_TRUE(sheets->Sheet(1)->SetVisible(false));
    EXPECT_TRUE(sheets->Sheet(2)->SetVisible(false));
    EXPECT_FALSE(sheets->Sheet(0)->SetVisible(false));
    m_excel->Activate(1); // hidden: the file has to open with another
    SaveAndOpen();
    EXPECT_EQ(m_excel->ActiveSheet(), m_excel->Sheets()->Sheet(0));
    sheets = m_excel->Sheets();
    ASSERT_EQ(sheets->Count(), 3);
    EXPECT_EQ(Text(0, 2), "张䶮");
    EXPECT_EQ(sheets->Sheet(2)->Cells()->Text(0, 2), QStringLiteral("王五"));
    EXPECT_FALSE(sheets->Sheet(1)->Visible());
    const QString all = Describe(*Book::Workbook::Open(Path()), Detail::Values).join('\n');
    EXPECT_EQ(all.count(QStringLiteral("IF(F5>起征点!$A$1,")), 2) << all.toStdString();
}

TEST_P(ExcelServiceTest, OffersChoices)
{
    QStringList many;
    for (int i = 0; i < 100; ++i)
        many += QStringLiteral("国家%1").arg(i);
    m_excel->ActiveSheet()->SetChoices(1, 1, 1, 1000, {QStringLiteral("是"), QStringLiteral("否")});
    m_excel->ActiveSheet()->SetChoices(2, 1, 2, 1000, many);
    SaveAndOpen();
    const QString all = Describe(*Book::Workbook::Open(Path()), Detail::Values).join('\n');
    for (const char *line : {"rule 3 \"是,否\" B2:B1001", "rule 3 _choices_1 C2:C1001",
                             "name _choices_1 -1 _choices!$A$1:$A$100", "== _choices hidden", "A100 [国家99]"})
        EXPECT_TRUE(all.contains(QString::fromUtf8(line))) << line << "\n--\n" << all.toStdString();
}

TEST_P(ExcelServiceTest, KeepsEveryFormatOnTheWayThroughAFile)
{
    const auto book = Book::Workbook::Open(QStringLiteral(FILES "office.") + QString::fromLatin1(GetParam()));
    Book::Sheet &sheet = *book->sheets[0];
    sheet.page = {.paper = 8,
                  .landscape = true,
                  .fit = true,
                  .fitWidth = 1,
                  .fitHeight = 0,
                  .left = 0.5,
                  .footerText = QStringLiteral("第&P页"),
                  .rowBreaks = {3}};
    sheet.frozenRows = 2;
    sheet.frozenColumns = 1;
    sheet.TakeRow(1).height = 600;
    book->names.push_back({QStringLiteral("Print_Titles"), 0, QStringLiteral("工资!$A:$B,工资!$1:$2")});
    Book::Style style = book->styles.At(sheet.Find(0, 0)->style);
    for (unsigned i = 0; i < 60; ++i) { // more colours than an .xls file has room for
        style.font.color = 0xFF102030 + i * 0x020301;
        sheet.Take(static_cast<int>(i), 20).style = book->styles.Add(style);
    }
    book->Save(Path());
    QStringList before = Describe(*book);
    QStringList after = Describe(*Book::Workbook::Open(Path()));
    if (GetParam() == std::string("xls")) {
        for (QStringList *lines : {&before, &after})
            lines->removeIf([](const QString &line) { return line.contains(QLatin1String("21 []")); });
    }
    EXPECT_EQ(Difference(before, after), "");
}

TEST_P(ExcelServiceTest, TwoWorkbooksStayOpenSideBySide)
{
    const Ref<IExcelService> other = MakeRef<TExcelService>();
    ASSERT_TRUE(other->Open(QStringLiteral(FILES "office.") + QString::fromLatin1(GetParam())));
    const Ref<IExcelCells> kept(other->ActiveSheet()->Cells());
    Cells()->WriteText(0, 0, QStringLiteral("模板"));
    SaveAndOpen();
    other->Reset();
    EXPECT_EQ(kept->Text(0, 2), QStringLiteral("张䶮"));
    EXPECT_EQ(Text(0, 0), "模板");
    EXPECT_EQ(other->ActiveSheet()->RowCount(), 0);
}

TEST_P(ExcelServiceTest, HoldsMoreRowsThanOldWorkbooks)
{
    Cells()->WriteNumber(0, 65536, 1);
    const bool isNew = GetParam() == std::string("xlsx");
    EXPECT_EQ(m_excel->SaveAs(Path()), isNew);
    EXPECT_EQ(m_excel->LastError().contains(QStringLiteral("65536")), !isNew);
    EXPECT_EQ(QFile::exists(Path()), isNew);
}

TEST_P(ExcelServiceTest, SavesNothingWhenTheTemplateIsMissing)
{
    EXPECT_FALSE(m_excel->Open(Path(QStringLiteral("missing"))));
    Cells()->WriteText(0, 0, QStringLiteral("张三"));
    EXPECT_FALSE(m_excel->SaveAs(Path()));
    EXPECT_TRUE(m_excel->LastError().contains(QStringLiteral("不存在"))) << m_excel->LastError().toStdString();
    EXPECT_FALSE(QFile::exists(Path()));
    m_excel->Reset();
    EXPECT_TRUE(m_excel->SaveAs(Path()));
}

TEST_P(ExcelServiceTest, SaysWhyItCannotSave)
{
    EXPECT_FALSE(m_excel->SaveAs(QStringLiteral("/nowhere/book.") + QString::fromLatin1(GetParam())));
    EXPECT_TRUE(m_excel->LastError().startsWith(QStringLiteral("无法写入文件"))) << m_excel->LastError().toStdString();
}

TEST(ProtectedWorkbookTest, OpensWithoutAPassword)
{
    const auto book = Book::Workbook::Open(QStringLiteral(FILES "protected.xls"));
    EXPECT_EQ(Difference(Describe(*Book::Workbook::Open(QStringLiteral(FILES "office.xls"))), Describe(*book)), "");
}

// Payroll programs write formulas and leave it to the office program to work them out.
TEST(ConvertedWorkbookTest, WorksOutFormulasWithoutAResult)
{
    QFile office(QStringLiteral(FILES "office.xls"));
    ASSERT_TRUE(office.open(QIODevice::ReadOnly));
    QByteArray bytes = office.readAll();
    const auto stored = Book::Workbook::Open(office.fileName());
    const double result = stored->Result(*stored->sheets[0]->Find(5, 4)).number;
    const QByteArray none = QByteArray::fromHex("030000000000ffff");
    const QByteArray number(reinterpret_cast<const char *>(&result), sizeof result);
    ASSERT_EQ(bytes.count(number), 1);
    QTemporaryDir folder;
    QFile file(folder.filePath("payroll.xls"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes.replace(number, none)) > 0);
    file.close();
    const auto book = Book::Workbook::Open(file.fileName());
    EXPECT_EQ(book->Display(*book->sheets[0]->Find(5, 4)), QStringLiteral("12345.18"));
}

// An office program made it of office.xlsx and wrote 0 in place of the texts that formulas gave.
TEST(ConvertedWorkbookTest, ShowsTheTextsOfItsFormulas)
{
    const auto book = Book::Workbook::Open(QStringLiteral(FILES "converted.xls"));
    EXPECT_EQ(book->Display(*book->sheets[0]->Find(7, 4)), QStringLiteral("高张"));
    EXPECT_EQ(book->Display(*book->sheets[0]->Find(5, 4)), QStringLiteral("12345.18"));
}
