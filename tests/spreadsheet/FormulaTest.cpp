#include "platform/spreadsheet/workbook/Workbook.h"
#include "platform/spreadsheet/workbook/XlsFormula.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(FormulaTest, ReferencesFollowInsertedAndDeletedRows)
{
    const struct {
        const char *formula;
        Book::RowShift shift;
        const char *moved;
    } cases[] = {
        {"SUM(A9:A14)+$B$3", {9, 5}, "SUM(A9:A19)+$B$3"},
        {"A9*A10", {9, 1}, "A9*A11"},
        {"SUM(A:A)+SUM(9:12)", {9, 1}, "SUM(A:A)+SUM(9:13)"},
        {"IF(A20=\"A20\",LOG10(A20),'表 A20'!A20)", {0, 2}, "IF(A22=\"A20\",LOG10(A22),'表 A20'!A22)"},
        {"SUM(A2:A9)+A4", {2, -3}, "SUM(A2:A6)+#REF!"},
        {"SUM(A4:A5)", {2, -5}, "SUM(#REF!)"},
        {"Rate1*A9+{1,2;3,4}", {0, 1}, "Rate1*A10+{1,2;3,4}"},
    };
    for (const auto &c : cases) {
        const auto move = [&](Book::Reference &reference) {
            return c.shift.Move(reference.area.firstRow, reference.area.lastRow);
        };
        EXPECT_EQ(Book::MoveReferences(QString::fromUtf8(c.formula), move).toStdString(), c.moved);
    }
    EXPECT_EQ(Book::CopiedFormula(QStringLiteral("A1+$A1+A$1+SUM($A$1:B2)"), 2, 3).toStdString(),
              "C4+$A4+C$1+SUM($A$1:D5)");
}

TEST(FormulaTest, XlsKeepsWhatItCanExpress)
{
    const Book::XlsNames names{{"工资", "附表 1"}, {"税率", "_xlfn.IFERROR"}};
    for (const char *formula :
         {"1+2*3^2", "(1+2)*-A1%", "SUM(A1:B2,C3)", "IF(A1>=0.5,\"是\"\"\"&B2,\"否\")", "工资!$A$1*税率",
          "SUM('附表 1'!A:A,1:3)", "VLOOKUP(A1,'附表 1'!$A$1:$B$9,2,FALSE)", "IF(A1,,3)", "IFERROR(A1/B1,\"\")",
          "ROUND(A1/B1,2)=TODAY()", "#N/A", "TRUE", "A1<>B1"}) {
        QByteArray steps;
        EXPECT_TRUE(Book::FormulaSteps(QString::fromUtf8(formula), names, Book::FormulaUse::Cell, steps)) << formula;
        EXPECT_EQ(Book::FormulaText(steps, names).toStdString(), formula);
    }
    for (const char *formula :
         {"SUMIFS(A:A,B:B,1)", "SUM(A1:A70000)", "Fehlt!A1", "1+", "SUM(1", "A1 A2", "", "((((1)"}) {
        QByteArray steps;
        EXPECT_FALSE(Book::FormulaSteps(QString::fromUtf8(formula), names, Book::FormulaUse::Cell, steps)) << formula;
    }
    for (const char *deep : {"(", "-", "SUM("}) {
        QByteArray steps;
        const QString formula = QString::fromLatin1(deep).repeated(200'000) + QLatin1Char('1');
        EXPECT_FALSE(Book::FormulaSteps(formula, names, Book::FormulaUse::Cell, steps)) << deep;
    }
}

// Office programs repeat the titles on each page only when both ends of the rows are fixed.
TEST(FormulaTest, XlsFixesTheEndsOfWholeRows)
{
    QByteArray steps;
    ASSERT_TRUE(Book::FormulaSteps(QStringLiteral("$2:$3"), {}, Book::FormulaUse::Area, steps));
    EXPECT_EQ(steps.toHex(),
              "25"
              "01000200"
              "0000ff00");
}

TEST(FormulaTest, ResultsFollowTheCells)
{
    const auto book = Book::Workbook::New();
    const auto formula = [&](int column, int row, const char *text) {
        book->SetValue(0, column, row, book->FormulaValue(QString::fromUtf8(text), 0, Book::NumberValue(-1)));
    };
    const auto shown = [&](int column, int row) {
        return book->Display(*book->sheets[0]->Find(column, row)).toStdString();
    };
    book->SetValue(0, 0, 0, Book::NumberValue(1.005));
    book->SetValue(0, 0, 1, Book::NumberValue(2));
    book->SetValue(0, 0, 2, book->TextValue(u"三"));
    const struct {
        const char *formula;
        const char *result;
    } cases[] = {
        {"SUM(A1:A3,10)", "13.005"},
        {"ROUND(A1,2)*-A2^2", "4.04"},
        {"A1+A3", "#VALUE!"},
        {"A2/A9", "#DIV/0!"},
        {"IFERROR(A2/A9,\"无\")", "无"},
        {"IF(AND(A2>=2,A3=\"三\"),A3&A2,0)", "三2"},
        {"COUNTA(A:A)-COUNT(A:A)", "1"},
        {"AVERAGE(A1:A2)", "1.5025"},
        {"ROUND(1250,-2)", "1300"},
        {"10-4-3", "3"},
        {"50%*A2", "1"},
        {"VLOOKUP(2,A1:B3,1,FALSE)&MATCH(\"三\",A:A,0)&INDEX(A1:A3,3)", "23三"},
        {"VLOOKUP(\"四\",A:A,1,0)", "#N/A"},
        {"VLOOKUP(1.5,A1:A2,1)", "1.005"},
        {"CONCATENATE(LEFT(\"abc\",2),MID(\"abc\",2,1),RIGHT(\"abc\"),LEN(\" 三 \"))", "abbc3"},
        {"TEXT(DATE(2024,14,1),\"yyyy-mm\")&TEXT(1234.5,\"0.00\")", "2025-021234.50"},
        {"CHOOSE(2,A1,\"二\")", "二"},
        {"TEXT(1234.5,\"#,##0.00\")", "-1"},
        {"XLOOKUP(A1,A:A,1)", "-1"},
        {"B21+1", "0"},
        {"B20+1", "-1"},
        {"SUM(", "-1"},
        {"YEAR(45296)&MONTH(45296)&DAY(45296)", "202415"},
        {"YEAR(\"2024-01-05\")", "-1"},
        {"DATE(0,1,1)", "-1"},
        {"IF(A9=\"\",\"未填\",A9)", "未填"}, // a blank cell
        {"IF(A9=0,\"零\",\"未填\")", "零"},
        {"A2-2", "0"},
        {"IF(B28=\"\",\"未填\",B28)", "0"}, // a true 0
        {"IF(A2=2,\"\",A2)", ""},
        {"IF(B30=\"\",\"未填\",B30)", "未填"}, // an empty text
        {"IF(B30=0,\"零\",\"未填\")", "未填"},
        {"B30+1", "#VALUE!"},
    };
    int row = 0;
    for (const auto &c : cases)
        formula(1, row++, c.formula);
    // Each needs the one below it: more of them than may wait for each other at a time.
    for (int i = 0; i < 3000; ++i)
        formula(2, i, qPrintable(QStringLiteral("C%1+1").arg(i + 2)));
    formula(3, 0, "\"长\"&\"长\"");
    for (int i = 1; i < 40; ++i)
        formula(3, i, qPrintable(QStringLiteral("D%1&D%1").arg(i)));
    book->Calculate();
    row = 0;
    for (const auto &c : cases)
        EXPECT_EQ(shown(1, row++), c.result) << c.formula;
    EXPECT_EQ(shown(2, 0), "3000");
    EXPECT_EQ(shown(3, 39), "#VALUE!");
}

// An .xls file has the same mark for an empty text and for no result. Nobody may take an amount for nothing.
TEST(FormulaTest, XlsTellsAnEmptyTextFromNoResult)
{
    const QTemporaryDir folder;
    for (const auto &[hasResults, shown] : {std::pair(false, "#NAME?"), std::pair(true, "")}) {
        const auto book = Book::Workbook::New();
        book->SetValue(0, 0, 0, book->FormulaValue("YEAR(\"2024-01-05\")", 0, {})); // can't be worked out here
        book->SetValue(0, 0, 1, book->FormulaValue("IF(B9=0,\"\",B9)", 0, {}));
        if (hasResults)
            book->SetValue(0, 0, 2, book->FormulaValue("2+3", 0, {}));
        book->Save(folder.filePath("book.xls"));
        const auto read = Book::Workbook::Open(folder.filePath("book.xls"));
        const auto text = [&](int row) { return read->Display(*read->sheets[0]->Find(0, row)).toStdString(); };
        EXPECT_EQ(text(0), shown);
        EXPECT_EQ(text(1), "");
    }
}
