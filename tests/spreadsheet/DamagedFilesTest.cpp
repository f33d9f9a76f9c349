#include "platform/spreadsheet/workbook/CompoundFile.h"
#include "platform/spreadsheet/workbook/Package.h"
#include "platform/spreadsheet/workbook/Workbook.h"

#include "frame/Error.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <cmath>

static QByteArray BytesOf(const QString &name)
{
    QFile file(name);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly)) << name.toStdString();
    return file.readAll();
}

class DamagedFilesTest : public testing::Test {
protected:
    // What the user is told; empty when the file opens.
    QString Complaint(const QByteArray &bytes)
    {
        QFile file(m_path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
        file.close();
        return Complaint();
    }
    QString Complaint()
    {
        try {
            Book::Workbook::Open(m_path);
            return {};
        } catch (const Error &error) {
            return error.Message();
        }
    }

    QTemporaryDir m_folder;
    QString m_path = m_folder.filePath(QStringLiteral("book.xls"));
};

TEST_F(DamagedFilesTest, OtherFilesAreRefusedWithTheReason)
{
    const QByteArray old("\x09\x08\x04\x00\x00\x05\x05\x00\x0A\x00\x00\x00", 12);
    const struct {
        QByteArray bytes;
        const char *reason;
    } cases[] = {
        {"", "没有内容"},
        {"<html><table><tr><td>1</td></tr></table></html>", "不是Excel工作簿"},
        {"PK\x03\x04 and then something else", "已损坏"},
        {Book::CompoundFile::Write(QStringLiteral("WordDocument"), "text"), "不是Excel工作簿"},
        {Book::CompoundFile::Write(QStringLiteral("EncryptedPackage"), "text"), "已加密"},
        {BytesOf(QStringLiteral(FILES "secret.xls")), "已加密"},
        {Book::CompoundFile::Write(QStringLiteral("Book"), old), "格式过旧"},
    };
    for (const auto &c : cases)
        EXPECT_TRUE(Complaint(c.bytes).contains(QString::fromUtf8(c.reason)))
            << c.reason << " / " << Complaint(c.bytes).toStdString();
    QFile::remove(m_path);
    EXPECT_TRUE(Complaint().contains(QStringLiteral("不存在")));
}

TEST_F(DamagedFilesTest, CutOffFilesAreRefused)
{
    for (const char *name : {FILES "office.xls", FILES "office.xlsx"}) {
        const QByteArray bytes = BytesOf(QString::fromUtf8(name));
        for (qsizetype size = 600; size < bytes.size() - 600; size += 501)
            EXPECT_FALSE(Complaint(bytes.left(size)).isEmpty()) << name << ' ' << size;
    }
}

TEST_F(DamagedFilesTest, HugeContentInASmallFileIsRefused)
{
    Book::PackageWriter package(m_path);
    const auto links = [](const char *type, const char *target) {
        return QByteArray("<Relationships><Relationship Id=\"a\" Type=\"x/") + type + "\" Target=\"" + target
            + "\"/></Relationships>";
    };
    package.Add("_rels/.rels", links("officeDocument", "xl/workbook.xml"));
    package.Add("xl/_rels/workbook.xml.rels", links("worksheet", "sheet.xml"));
    package.Add("xl/workbook.xml", "<workbook><sheets><sheet name=\"a\" r:id=\"a\"/></sheets></workbook>");
    package.Add("xl/sheet.xml", "<worksheet>" + QByteArray(200'000'000, ' ') + "</worksheet>");
    package.Close();
    EXPECT_TRUE(Complaint().contains(QStringLiteral("过大"))) << Complaint().toStdString();
}

TEST_F(DamagedFilesTest, NumbersThatAreNoneBecomeErrors)
{
    const auto bytes = [](double number) {
        return QByteArray(reinterpret_cast<const char *>(&number), sizeof(number));
    };
    QByteArray file = BytesOf(QStringLiteral(FILES "office.xls"));
    ASSERT_TRUE(file.contains(bytes(12345.675)));
    EXPECT_EQ(Complaint(file.replace(bytes(12345.675), bytes(std::nan("")))), QString());
    const auto book = Book::Workbook::Open(m_path);
    EXPECT_EQ(book->Display(*book->sheets[0]->Find(5, 2)), QStringLiteral("#NUM!"));
}
