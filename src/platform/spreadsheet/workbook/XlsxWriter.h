/*
 * Declares the writer that saves a Workbook as an .xlsx file through Write. Methods returning
 * bytes build whole parts, those returning a Producer give a part in pieces, and the Append
 * methods add to the XML of a sheet.
 */
#pragma once

#include "Package.h"
#include "Workbook.h"

namespace Book {

class RowHeights;

class XlsxWriter {
public:
    explicit XlsxWriter(const Workbook &book) : m_book(book) { }
    void Write(const QString &fileName); // raises Error when the file can't be written

private:
    QByteArray Types() const;
    QByteArray Links() const;
    QByteArray Book() const;
    QByteArray Styles() const;
    PackageWriter::Producer Texts() const;

    PackageWriter::Producer SheetProducer(int number) const;
    void AppendHead(QByteArray &xml, const Sheet &sheet, int number) const;
    void AppendRow(QByteArray &xml, const Row &row, const RowHeights &heights) const;
    void AppendCell(QByteArray &xml, int row, const Cell &cell) const;
    void AppendTail(QByteArray &xml, const Sheet &sheet) const;
    static void AppendValidations(QByteArray &xml, const Sheet &sheet);
    static void AppendPage(QByteArray &xml, const PageSetup &page);

    // Held by reference, so the book must outlive the writer.
    const Workbook &m_book;
    std::vector<quint32> m_texts;
    // Indexed by a text's number in the book; gives its place in m_texts.
    std::vector<quint32> m_textNumbers;
    quint32 m_uses = 0;
};

} // namespace Book
