#include "platform/spreadsheet/workbook/Package.h"
#include "platform/spreadsheet/workbook/Workbook.h"
#include "platform/spreadsheet/workbook/XlsRecords.h"
#include "platform/spreadsheet/workbook/XlsStream.h"
#include "platform/spreadsheet/workbook/XlsWriter.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using Heights = std::vector<int>; // in points

static Heights InXls(const Book::Workbook &book)
{
    Heights heights;
    for (Book::XlsStream stream(Book::XlsWriter(book).Write()); stream.Next();) {
        if (stream.Id() != Book::xrRow)
            continue;
        stream.Skip(6);
        const int height = stream.Get<quint16>();
        heights.push_back(height & 0x8000 ? 0 : height / 20);
    }
    return heights;
}

static Heights InXlsx(Book::Workbook &book)
{
    const QTemporaryDir folder;
    book.Save(folder.filePath("book.xlsx"));
    Heights heights;
    Book::XmlReader xml = Book::Package(folder.filePath("book.xlsx")).Open("xl/worksheets/sheet1.xml");
    xml.Children([&] {
        xml.Children([&] {
            if (xml.Name() == "sheetData")
                xml.Children([&] { heights.push_back(static_cast<int>(xml.Real("ht", 0))); });
        });
    });
    return heights;
}

// Rows that fit themselves too: not every program measures the texts when it opens a file.
TEST(RowHeightsTest, FilesStateWhatTheTextsNeed)
{
    const auto book = Book::Workbook::New();
    Book::Style style;
    style.font.points = 20;
    const quint16 large = book->styles.Add(style);
    const quint16 wrapped = book->styles.Wrapped(0);
    const auto put = [&](int column, int row, const char *text, quint16 cellStyle) {
        book->SetValue(0, column, row, book->TextValue(QString::fromUtf8(text))).style = cellStyle;
    };
    put(0, 0, "一行", wrapped);
    put(0, 1, "一\n二\n三", wrapped);
    put(0, 2, "长长长长长长长长长长长长长长长长", wrapped); // 32 characters in a column of 8.43
    put(0, 3, "一\n二\n三", 0);
    put(0, 4, "大", large);
    put(0, 5, "合并的单元格不影响行高", wrapped);
    book->Merge(*book->sheets[0], {0, 5, 3, 5});
    const Heights expected{0, 47, 63, 0, 29, 0};
    EXPECT_EQ(InXls(*book), expected);
    EXPECT_EQ(InXlsx(*book), expected);
}
