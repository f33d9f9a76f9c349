#pragma once

#include "platform/spreadsheet/workbook/Workbook.h"

#include <map>

// Draws workbooks from readable text; data/templates/README.md has the language. Texts are read one after the
// other, so that the first can hold the styles for all. What is wrong raises Error with its line.
class TemplateText {
public:
    TemplateText();

    void Read(const QString &text);
    Book::Workbook &Result();

private:
    void ReadLine(const QString &line);
    void ReadStyle(const QStringList &words);
    void ReadPage(const QStringList &words);
    void ReadColumns(const QStringList &words);
    void ReadRow(const QString &head, const QString &cells);
    void PutCell(int column, int row, QString text, quint16 style);
    void MergeWith(int column, int row, int ownerColumn, int ownerRow);
    void ReadChoices(const QString &area, const QString &choices);
    const Book::Style &StyleOf(const QString &name) const;
    Book::Sheet &Sheet();
    int SheetNumber() const { return static_cast<int>(m_book.sheets.size()) - 1; }

    Book::Workbook m_book;
    std::map<QString, Book::Style> m_styles;
    int m_row = 0;
};
