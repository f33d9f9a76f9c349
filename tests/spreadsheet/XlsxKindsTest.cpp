#include "Description.h"
#include "HandMade.h"

#include "platform/spreadsheet/workbook/Package.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

// Other programs write the same content in other ways.
class XlsxKindsTest : public testing::TestWithParam<const char *> {
protected:
    QTemporaryDir m_folder;
    QString m_path = m_folder.filePath(QStringLiteral("book.xlsx"));
};

INSTANTIATE_TEST_SUITE_P(Encodings, XlsxKindsTest, testing::Values("UTF-8", "UTF-16", "GB18030"),
                         [](const auto &info) { return QByteArray(info.param).replace('-', "").toStdString(); });

TEST_P(XlsxKindsTest, AreReadAlike)
{
    const QByteArray texts = "<si><t>张三</t><rPh sb=\"0\" eb=\"1\"><t>ZHANG</t></rPh><phoneticPr fontId=\"1\"/></si>"
                             "<si><r><t xml:space=\"preserve\">欧阳 </t></r><r><rPr><b/></rPr><t>𠮷</t></r></si>";
    const QByteArray rows =
        "<x:row r=\"2\"><x:c r=\"B2\" t=\"s\"><x:v>0</x:v></x:c><x:c t=\"s\"><x:v>1</x:v></x:c></x:row>"
        "<row><c t=\"inlineStr\"><is><t>a_x000A_&#x4E2D;<![CDATA[<b>]]></t></is></c>"
        "<c t=\"d\"><v>2024-02-29</v></c><c t=\"b\"><v>1</v></c></row>";
    // Long enough for several pieces, at whose ends characters must not break.
    QByteArray more;
    for (int i = 0; i < 20'000; ++i)
        more += "<row><c t=\"str\"><v>第" + QByteArray::number(i) + "行𠮷</v></c></row>";
    WriteByHand(m_path, {"<sheetData>" + rows + more + "</sheetData>"}, texts, GetParam());
    const auto book = Book::Workbook::Open(m_path);
    const QStringList all = Describe(*book, Detail::Values);
    EXPECT_EQ(
        Difference({"== s0", "B2 [张三]", "C2 [欧阳 𠮷]", "A3 [a\n中<b>]", "B3 [45351]", "C3 [TRUE]"}, all.mid(0, 6)),
        "");
    ASSERT_EQ(all.size(), 20'006);
    for (int i = 0; i < 20'000; ++i)
        ASSERT_EQ(all[i + 6], QStringLiteral("A%1 [第%2行𠮷]").arg(i + 4).arg(i));
}

TEST_F(XlsxKindsTest, TextsWithoutPlaceInXmlAreEscaped)
{
    const auto book = Book::Workbook::New();
    book->SetValue(0, 0, 0, book->TextValue(QString("a\x01") + QChar(0xFFFF) + "_x0041_"));
    book->Save(m_path);
    Book::XmlReader xml = Book::Package(m_path).Open("xl/sharedStrings.xml");
    std::string written;
    xml.Children([&] { written = xml.Text(); });
    EXPECT_EQ(written, "a_x0001__xFFFF__x005F_x0041_");
}

// Programs that don't calculate leave the results out, or leave them to whoever opens the file.
TEST_F(XlsxKindsTest, FormulasWithoutAResultAreWorkedOut)
{
    WriteByHand(m_path,
                {"<sheetData><row><c><v>8000</v></c><c><f>A1*0.1</f></c><c><f>B1+1</f><v></v></c>"
                 "<c><f>UNKNOWN(A1)</f></c><c><f>D1+1</f></c><c><f>UNKNOWN(A1)</f><v>5</v></c>"
                 "<c t=\"str\"><f>UNKNOWN(A1)</f><v></v></c></row></sheetData>"});
    for (const char *name : {"book.xlsx", "again.xlsx", "again.xls"}) {
        const auto book = Book::Workbook::Open(m_folder.filePath(QString::fromLatin1(name)));
        QStringList shown;
        for (const Book::Cell &cell : book->sheets[0]->rows[0].cells)
            shown += book->Display(cell);
        EXPECT_EQ(shown.join(u'|').toStdString(), "8000|800|801|#NAME?|#NAME?|5|") << name;
        for (const char *next : {"again.xlsx", "again.xls"})
            book->Save(m_folder.filePath(QString::fromLatin1(next)));
    }
}
