/*
 * Builds a Workbook from an .xlsx package and hands its ownership to the caller of Read. What
 * cells refer to by number, such as styles and texts, is held in member lists, so these have to be
 * filled before the sheets that use them. Further members hold the place within the sheet being
 * read, which the methods for rows, cells and formulas share.
 */
#pragma once

#include "Package.h"
#include "Workbook.h"

#include <map>

namespace Book {

class XlsxReader {
public:
    explicit XlsxReader(const QString &fileName) : m_package(fileName) { }
    std::unique_ptr<Workbook> Read();

private:
    struct Shared {
        QString text;
        int column;
        int row;
    };
    // Value type of Links, whose std::less<> lets a string_view, such as XmlReader::Attribute
    // returns, serve as key without building a std::string.
    struct Link {
        std::string kind;
        std::string part;
    };
    using Links = std::map<std::string, Link, std::less<>>;

    Links ReadLinks(const std::string &part);
    std::string Linked(const Links &links, std::string_view kind) const;
    void ReadBook(const std::string &part, const Links &links);
    void ReadName(XmlReader &xml);
    void ReadTheme(const std::string &part);
    void ReadTexts(const std::string &part);
    void TakeRichText(XmlReader &xml, std::string &text);

    void ReadStyles(const std::string &part);
    Color TakeColor(XmlReader &xml) const;
    Font ReadFont(XmlReader &xml) const;
    Fill ReadFill(XmlReader &xml) const;
    std::array<Border, 4> ReadBorders(XmlReader &xml) const;
    Style ReadStyle(XmlReader &xml);

    void ReadSheet(const std::string &part);
    void ReadSheetPart(XmlReader &xml);
    void ReadView(XmlReader &xml);
    void ReadColumns(XmlReader &xml);
    void ReadRow(XmlReader &xml);
    // Takes next by reference, so the position can be carried from one cell of the row to the
    // following one.
    void ReadCell(XmlReader &xml, Row &row, int &next);
    Value TextValue(quint32 index) const;
    Value ReadValue(std::string_view type, const std::string &text);
    QString TakeFormula(XmlReader &xml, int column, int row);
    void ReadValidation(XmlReader &xml);
    void ReadPageSetup(XmlReader &xml);
    quint16 StyleOf(XmlReader &xml, std::string_view attribute);

    Package m_package;
    std::unique_ptr<Workbook> m_book;
    std::vector<std::string> m_sheetParts;
    std::vector<Color> m_theme;
    std::vector<Font> m_fonts;
    std::vector<Fill> m_fills;
    std::vector<std::array<Border, 4>> m_borders;
    std::map<int, QString> m_formats;
    std::vector<quint16> m_styles;
    std::vector<quint32> m_texts;

    // A plain pointer without ownership, null until a sheet is being read.
    Sheet *m_sheet = nullptr;
    int m_number = 0;
    int m_nextRow = 0;
    std::map<int, Shared> m_shared;
    qint64 m_sharedText = 0;
    size_t m_cells = 0;
    bool m_isStale = false; // all formulas are to be worked out on opening
    std::string m_text;
};

} // namespace Book
