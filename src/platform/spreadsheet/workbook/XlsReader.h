/*
 * Holds the state of one reading that turns the bytes of an .xls stream into a Workbook. The
 * constructor takes over the bytes, and Read hands the finished book to the caller, who then owns
 * it. What belongs to the whole book, such as fonts, raw styles and names, is kept apart from the
 * sheet at hand, to which m_sheet points.
 */
#pragma once

#include "Workbook.h"

#include "XlsFormula.h"
#include "XlsStream.h"

#include <map>

namespace Book {

class XlsReader {
public:
    explicit XlsReader(QByteArray stream) : m_stream(std::move(stream)) { }
    std::unique_ptr<Workbook> Read();

private:
    struct RawName {
        Name name;
        QByteArray steps;
    };
    struct Place {
        int column;
        int row;
        // Compares the column first and then the row, and so orders the keys of m_shared: column
        // 0, row 9 comes before column 1, row 0.
        auto operator<=>(const Place &) const = default;
    };
    struct SharedUse {
        Place cell;
        Place owner;
    };

    void ReadGlobals();
    void ReadGlobal();
    void ReadSheetEntry();
    void ReadFont();
    void ReadFormat();
    void ReadPalette();
    void ReadTexts();
    void ReadExternSheets();
    void ReadName();
    void MakeStyles();
    void MakeNames();
    Color ColorOf(int number) const;

    void ReadSheet(qsizetype position);
    bool ReadCells();
    void ReadSheetSetting();
    Row &TakeRow(int row);
    Cell &NewCell(int row);
    quint16 TakeStyle();
    void ReadFormula(int row);
    void ReadFormulaText();
    void ReadSharedFormula();
    void MakeSharedFormulas();
    void ReadRow();
    void ReadColumns();
    void ReadValidation();
    void ReadPageSetup();
    std::vector<Area> TakeAreas();
    QString TakeLongText();

    XlsStream m_stream;
    std::unique_ptr<Workbook> m_book;
    // Doesn't own the sheet; null until a sheet is set.
    Sheet *m_sheet = nullptr;
    int m_number = 0;
    size_t m_cells = 0;
    qint64 m_rows = 0;

    std::vector<qsizetype> m_positions; // of the sheets
    std::vector<int> m_sheetOf; // our number of each entry, -1 = no cells (a chart)
    std::vector<Font> m_fonts;
    QHash<int, QString> m_formats;
    std::vector<QByteArray> m_rawStyles;
    std::vector<quint16> m_styles;
    std::vector<Color> m_palette;
    std::vector<quint32> m_texts;
    std::vector<bool> m_ownBooks;
    std::vector<std::array<quint16, 3>> m_externSheets;
    std::vector<RawName> m_rawNames;
    XlsNames m_names;

    // No cell has column -1 and row -1, so this start value can't be taken for a real place.
    Place m_textFormula{-1, -1}; // waits for its text
    bool m_hasResults = false; // of formulas
    bool m_frozen = false;
    qsizetype m_walked = 0;
    std::vector<SharedUse> m_sharedUses;
    std::map<Place, QByteArray> m_shared;
    qint64 m_sharedText = 0;
};

} // namespace Book
