#include "fixtures/TestSystem.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/spreadsheet/IExcelService.h"
#include "platform/spreadsheet/workbook/Workbook.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// What a saved workbook looks like on paper.
class PrintTest : public testing::Test {
protected:
    const Book::Sheet &Save()
    {
        const QString file = m_folder.filePath("工资表 5月.xls");
        EXPECT_TRUE(excel->SaveAs(file)) << excel->LastError().toStdString();
        m_book = Book::Workbook::Open(file);
        return *m_book->sheets[0];
    }
    std::string Titles() const
    {
        for (const Book::Name &name : m_book->names) {
            if (name.name == QLatin1String("Print_Titles") && name.sheet == 0)
                return name.formula.toStdString();
        }
        return {};
    }

    const Book::Style &StyleOf(const Book::Cell &cell) const { return m_book->styles.At(cell.style); }

    TestSystem system;
    IExcelService *excel = GlobalExcelService();

private:
    QTemporaryDir m_folder;
    std::unique_ptr<Book::Workbook> m_book;
};

// The rows of some forms have a height of their own, and cells that are merged.
TEST_F(PrintTest, RowsGrowWithTheirTexts)
{
    ASSERT_TRUE(excel->Open(system.Installation()
                            + QStringLiteral("/data/Misc/Template/非居民纳税人享受协定待遇信息报告表.xls")));
    constexpr int address = 6, country = 7, line = 13 * 20;
    IExcelCells &cells = *excel->ActiveSheet()->Cells();
    cells.WriteText(1, address, QStringLiteral("香港特别行政区九龙尖沙咀广东道").repeated(6));
    cells.WriteText(1, country, QStringLiteral("香港"));
    const Book::Sheet &sheet = Save();
    EXPECT_GE(sheet.FindRow(address)->height, 5 * line);
    EXPECT_EQ(sheet.FindRow(country)->height, 32 * 20);
}

// A declaration with large amounts and long names, which has to be signed.
TEST_F(PrintTest, AFormShowsAllThatIsInIt)
{
    ASSERT_TRUE(excel->Open(system.Installation() + QStringLiteral("/data/Help/zy/企业名称_综合所得申报_yyyymm.xls")));
    constexpr int income = 7, tax = 37, remark = 41, first = 8, total = 14;
    IExcelCells &cells = *excel->ActiveSheet()->Cells();
    for (const int row : {first, total})
        cells.WriteNumber(income, row, 999'999'999.99);
    cells.WriteNumber(tax, first, -1'234'567.89);
    cells.WriteText(1, first + 1, QStringLiteral("阿卜杜拉·买买提·艾合买提江"));
    cells.WriteText(remark, first + 2, QStringLiteral("代扣代缴被投资企业分配的股息，").repeated(5));
    const Book::Sheet &sheet = Save();
    EXPECT_GE(sheet.FindColumn(income)->width, 15); // 999,999,999.99 and the margin of a cell
    EXPECT_GE(sheet.FindColumn(tax)->width, 14);
    EXPECT_LT(sheet.FindColumn(income + 1)->width, 12) << "without large amounts";
    for (const int column : {1, remark})
        EXPECT_TRUE(StyleOf(*sheet.Find(column, first + 1)).wrap) << column;
    EXPECT_TRUE(cells.Text(0, total + 2).startsWith("扣缴义务人（签章）："));
    EXPECT_TRUE(cells.Text(0, total + 3).startsWith("经办人签字："));
    EXPECT_TRUE(cells.Text(21, total + 3).startsWith("受理人："));
}

// A list is as few pages wide as can be read, with its headings on each, and with the names where it is several.
TEST_F(PrintTest, AListCanBeReadOnPaper)
{
    const struct {
        int columns;
        int titles; // rows above the headings
        int pages; // in width
        bool landscape;
        const char *repeated;
    } cases[] = {{4, 0, 1, false, "!$1:$1"}, {12, 1, 1, true, "!$1:$2"}, {40, 1, 3, true, "!$A:$B,'工资表 5月'!$1:$2"}};
    for (const auto &test : cases) {
        excel->Reset();
        IExcelCells &cells = *excel->ActiveSheet()->Cells();
        if (test.titles)
            cells.WriteText(0, 0, "工资表");
        for (int column = 0; column < test.columns; ++column) {
            cells.WriteText(column, test.titles, column == 1 ? "姓名" : "累计收入");
            cells.WriteNumberWithDecimals(column, test.titles + 1, 12'345'678.9, 2);
        }
        const Book::Sheet &sheet = Save();
        EXPECT_EQ(sheet.name, "工资表 5月") << "as the file, not Sheet1";
        EXPECT_TRUE(sheet.page.fit);
        EXPECT_EQ(sheet.page.fitWidth, test.pages) << test.columns;
        EXPECT_EQ(sheet.page.fitHeight, 0);
        EXPECT_EQ(sheet.page.landscape, test.landscape);
        EXPECT_TRUE(Titles().ends_with(test.repeated)) << Titles();
        EXPECT_GE(sheet.FindColumn(1)->width, 12);
        EXPECT_GE(sheet.defaultHeight, 319) << "twentieths of a point, for the tops of the characters";
    }
}

} // namespace
