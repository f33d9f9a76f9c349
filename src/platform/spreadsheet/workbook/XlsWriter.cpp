/*
 * Builds the record stream of an .xls workbook in m_out, from front to back. Write checks the size
 * limits, then gathers names and colours, since later records refer to them by number.
 * WriteGlobals puts out what the sheets share and then the sheets themselves, going back to fill
 * in where each one starts. Fonts, formats, palette and text numbers are settled before the first
 * sheet, so that cells need to carry only numbers. Records of varying size are built between Begin
 * and End, which fills in their length.
 */
#include "XlsWriter.h"

#include "RowHeights.h"
#include "XlsRecords.h"

#include "frame/Error.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace Book {

// Rows and columns count from 0, so 65535 and 255 are the last ones that fit.
static constexpr int XlsRows = 65536;
static constexpr int XlsColumns = 256;
// Counts the body of a record without its head of 4 bytes.
static constexpr qsizetype LongestRecord = 8224;
static constexpr int NamedStyles = 15; // come before those of cells
// Styles from this number on are not written; StyleNumber sends their cells to style 0.
static constexpr int MostXlsStyles = 4000;
// The first format in m_formats gets 164, the next 165 and so on.
static constexpr int FirstOwnFormat = 164;

// The length counts UTF-16 units, not bytes: "A中" gives length 2, wide, and 4 bytes, while "AB"
// gives length 2 and 2 bytes.
XlsWriter::Text XlsWriter::TextOf(const QString &text, int longest)
{
    Text result;
    result.length = static_cast<int>(std::min<qsizetype>(text.size(), longest));
    // Looks only at the part that is kept, so a wide character behind the cut doesn't double the
    // size.
    result.wide = std::any_of(text.cbegin(), text.cbegin() + result.length, [](QChar c) { return c.unicode() > 255; });
    if (result.wide) {
        result.bytes.resize(result.length * 2);
        qToLittleEndian<quint16>(text.utf16(), result.length, result.bytes.data());
    } else {
        result.bytes = text.left(result.length).toLatin1();
    }
    return result;
}

void XlsWriter::Begin(quint16 id)
{
    // Only one record can be open at a time, as there is one m_record; End must come before the
    // next Begin.
    m_record = m_out.size();
    Put(id, quint16(0));
}

void XlsWriter::End()
{
    // The 4 bytes of the head don't count towards the length, which stands 2 bytes behind the
    // start of the record.
    qToLittleEndian(static_cast<quint16>(m_out.size() - m_record - 4), m_out.data() + m_record + 2);
}

// Callers put the length themselves beforehand, because some records hold it in one byte and
// others in two.
void XlsWriter::PutText(const Text &text)
{
    Put(static_cast<quint8>(text.wide));
    m_out += text.bytes;
}

// Looks only at the last row of a sheet and the last cell of a row, so it needs rows sorted by
// index and cells by column. It runs before anything is written, and later code casts row numbers
// to 16 bits relying on it.
void XlsWriter::CheckLimits() const
{
    for (const auto &sheet : m_book.sheets) {
        if (!sheet->rows.empty() && sheet->rows.back().index >= XlsRows)
            throw Error(QStringLiteral("工作表【%1】超过65536行，请保存为Excel工作簿（*.xlsx）。").arg(sheet->name));
        const auto wide = [](const Row &row) { return !row.cells.empty() && row.cells.back().column >= XlsColumns; };
        if (std::ranges::any_of(sheet->rows, wide))
            throw Error(QStringLiteral("工作表【%1】超过256列，请保存为Excel工作簿（*.xlsx）。").arg(sheet->name));
    }
}

static constexpr quint16 GlobalPart = 0x0005;
static constexpr quint16 SheetPart = 0x0010;

QByteArray XlsWriter::Write()
{
    CheckLimits();
    // Both lists keep the order of the workbook and must be complete before the first
    // FormulaSteps, which is given them to look names up.
    for (const auto &sheet : m_book.sheets)
        m_names.sheets += sheet->name;
    for (const Name &name : m_book.names)
        m_names.names += name.name;
    // Has to come before WriteGlobals: ColorNumber searches m_palette, which is filled here.
    MakeColors();
    WriteGlobals();
    // Gives the buffer away and leaves the lists filled, so a writer serves for one call.
    return std::move(m_out);
}

void XlsWriter::WriteGlobals()
{
    const auto begin = [this](quint16 part) {
        Record(xrBegin, quint16(0x0600), part, quint16(0x0DBB), quint16(0x07CC), quint32(0xC1), quint32(0x0606));
    };
    begin(GlobalPart);
    Record(xrCodePage, quint16(1200));
    Record(xrWindow1, quint16(0), quint16(0), quint16(0x6000), quint16(0x3000), quint16(0x38),
           static_cast<quint16>(m_book.ShownSheet()), quint16(0), quint16(1), quint16(600));
    Record(xrFrom1904, static_cast<quint16>(m_book.from1904));
    WriteStyles();
    // Where in m_out the start of each sheet has to be filled in, in the order of the sheets.
    std::vector<qsizetype> places;
    for (const auto &sheet : m_book.sheets) {
        const Text name = TextOf(sheet->name, 31);
        Begin(xrSheet);
        // Taken right after Begin, so it points at the quint32(0) that is put next.
        places.push_back(m_out.size());
        Put(quint32(0), static_cast<quint8>(sheet->visibility), quint8(0), static_cast<quint8>(name.length));
        PutText(name);
        End();
    }
    Record(xrCountry, quint16(86), quint16(86));
    WriteNames();
    // Must come before the sheets, whose text cells look their numbers up in m_textNumbers.
    WriteTexts();
    Put(quint16(xrEnd), quint16(0));
    for (size_t i = 0; i < places.size(); ++i) {
        // The current size of m_out is where the begin record of this sheet is about to go.
        qToLittleEndian(static_cast<quint32>(m_out.size()), m_out.data() + places[i]);
        begin(SheetPart);
        WriteSheet(static_cast<int>(i));
        Put(quint16(xrEnd), quint16(0));
    }
}

// Sums the squared differences of blue, green and red; the top byte is left out. Black and pure
// blue are 255 * 255 = 65025 apart.
static int Distance(Color a, Color b)
{
    int sum = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int difference = static_cast<int>(a >> shift & 255) - static_cast<int>(b >> shift & 255);
        sum += difference * difference;
    }
    return sum;
}

// The format knows 56 colours: ours take the places of standard ones that the workbook does not use.
void XlsWriter::MakeColors()
{
    std::vector<Color> wanted;
    const auto want = [&](Color color) {
        // Colour 0 stands for automatic and needs no place in the palette.
        if (color && std::ranges::find(wanted, color) == wanted.end())
            wanted.push_back(color);
    };
    for (int i = 0; i < m_book.styles.Count(); ++i) {
        const Style &style = m_book.styles.At(static_cast<quint16>(i));
        want(style.font.color);
        want(style.fill.foreground);
        want(style.fill.background);
        for (const Border &border : style.borders)
            want(border.color);
    }
    m_palette.assign(StandardPalette.begin(), StandardPalette.end());
    // Places from here on are taken or must stay; the search for a free one runs from the end to
    // the front.
    size_t free = m_palette.size();
    for (const Color color : wanted) {
        if (std::ranges::find(m_palette, color) != m_palette.end())
            continue;
        // Passes standard colours that the workbook itself uses, as overwriting them would change
        // cells that are already right.
        while (free && std::ranges::find(wanted, m_palette[free - 1]) != wanted.end())
            --free;
        // With no place left, the remaining colours get the nearest one in ColorNumber.
        if (!free)
            break;
        // If 0xFF123456 is the only foreign colour and 0xFF333333 isn't used, it takes place 55,
        // which is number 63.
        m_palette[--free] = color;
        m_ownPalette = true;
    }
}

quint16 XlsWriter::ColorNumber(Color color, int automatic) const
{
    if (!color)
        return static_cast<quint16>(automatic);
    // A colour that is in the palette has distance 0 and finds itself; of equal ones the first is
    // taken. The result lies between 8 and 63 and so fits the 7 bits that WriteStyle gives a
    // colour.
    const auto nearest = std::ranges::min_element(m_palette, {}, [&](Color known) { return Distance(known, color); });
    return static_cast<quint16>(nearest - m_palette.begin() + FirstPaletteColor);
}

// Adds a font that is not yet known. This helps only until WriteStyles has written the font
// records; later calls must find theirs in the list.
quint16 XlsWriter::FontNumber(const Font &font)
{
    const auto known = std::ranges::find(m_fonts, font);
    const auto place = static_cast<size_t>(known - m_fonts.begin());
    if (known == m_fonts.end())
        m_fonts.push_back(font);
    // Places 0 to 3 keep their number, place 4 becomes 5 and place 5 becomes 6.
    return static_cast<quint16>(place < 4 ? place : place + 1); // number 4 is left out in all files
}

// Like FontNumber, it adds what it doesn't know, so every format has to pass through here before
// the format records are written.
quint16 XlsWriter::FormatNumber(const QString &format)
{
    // Only these built-in numbers are tried; a format equal to another built-in one is written out
    // as text under a number of its own.
    for (const int number : {0, 1, 2, 3, 4, 9, 10, 11, 49}) {
        if (format == NumberFormat::Builtin(number))
            return static_cast<quint16>(number);
    }
    qsizetype place = m_formats.indexOf(format);
    if (place < 0) {
        place = m_formats.size();
        m_formats += format;
    }
    return static_cast<quint16>(FirstOwnFormat + place);
}

quint16 XlsWriter::StyleNumber(quint16 style) const
{
    // Cell style 0 becomes 15 and style 3999 becomes 4014; style 4000 was not written and falls
    // back to 15.
    return static_cast<quint16>(NamedStyles + (style < MostXlsStyles ? style : 0));
}

// Packs a style into the bit fields of one record. Named styles and those of cells differ only in
// the protection bits and in one byte of flags.
void XlsWriter::WriteStyle(const Style &style, bool named)
{
    const auto line = [&](Side side) { return quint32(style.borders[side].line & 15); };
    const auto color = [&](Side side) {
        // A side without a line gets colour 0, not the automatic one.
        return style.borders[side].line ? quint32(ColorNumber(style.borders[side].color, AutomaticColor)) : 0U;
    };
    const int protection = (style.locked ? 1 : 0) | (style.hidden ? 2 : 0) | (named ? 0xFFF4 : 0);
    // Horizontal alignment 2 with wrapping and vertical alignment 1 gives 2 + 8 + 16 = 26.
    const int alignment = style.horizontal | (style.wrap ? 8 : 0) | style.vertical << 4;
    // Four lines of 4 bits fill the lower half; the colours of left and right follow with 7 bits
    // each from bits 16 and 23.
    const quint32 lines =
        line(Left) | line(Right) << 4 | line(Top) << 8 | line(Bottom) << 12 | color(Left) << 16 | color(Right) << 23;
    const quint32 more = color(Top) | color(Bottom) << 7 | quint32(style.fill.pattern) << 26;
    // Both colours share one number, 7 bits each: with none set it is 64 + 65 * 128 = 8384.
    const int fill = ColorNumber(style.fill.foreground, AutomaticColor)
        | ColorNumber(style.fill.background, AutomaticColor + 1) << 7;
    Record(xrFormat, FontNumber(style.font), FormatNumber(style.format), static_cast<quint16>(protection),
           static_cast<quint8>(alignment), style.rotation,
           static_cast<quint8>((style.indent & 15) | (style.shrink ? 16 : 0)), quint8(named ? 0 : 0xFC), lines, more,
           static_cast<quint16>(fill));
}

void XlsWriter::WriteStyles()
{
    const int count = std::min(m_book.styles.Count(), MostXlsStyles);
    // Four copies of the default font fill places 0 to 3, so any other font starts behind the gap
    // at number 5.
    m_fonts.assign(4, m_book.styles.At(0).font);
    // Collects the fonts and formats of just those styles that are written below; their records
    // must be out before the styles that name them.
    for (int i = 0; i < count; ++i) {
        FontNumber(m_book.styles.At(static_cast<quint16>(i)).font);
        FormatNumber(m_book.styles.At(static_cast<quint16>(i)).format);
    }
    for (const Font &font : m_fonts) {
        const Text name = TextOf(font.name, 31);
        Begin(xrFont);
        // Sizes are in twentieths of a point: 11 points become 220.
        Put(static_cast<quint16>(std::lround(font.points * 20)),
            static_cast<quint16>((font.italic ? 2 : 0) | (font.strikeout ? 8 : 0)),
            ColorNumber(font.color, AutomaticTextColor), static_cast<quint16>(font.bold ? 700 : 400), quint16(0),
            font.underline, quint8(0), static_cast<quint8>(name.wide ? 134 : 0), quint8(0),
            static_cast<quint8>(name.length));
        PutText(name);
        End();
    }
    for (qsizetype i = 0; i < m_formats.size(); ++i) {
        const Text format = TextOf(m_formats[i], 255);
        Begin(xrNumberFormat);
        Put(static_cast<quint16>(FirstOwnFormat + i), static_cast<quint16>(format.length));
        PutText(format);
        End();
    }
    // Fills numbers 0 to 14 so that the first style of a cell gets 15, as StyleNumber expects.
    for (int i = 0; i < NamedStyles; ++i)
        WriteStyle(m_book.styles.At(0), true);
    for (int i = 0; i < count; ++i)
        WriteStyle(m_book.styles.At(static_cast<quint16>(i)), false);
    Record(xrStyleName, quint16(0x8000), quint8(0), quint8(0xFF));
    // Without this record the standard colours hold, which are then just what m_palette contains.
    if (!m_ownPalette)
        return;
    Begin(xrPalette);
    Put(static_cast<quint16>(m_palette.size()));
    for (const Color color : m_palette)
        Put((color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF));
    End();
}

// Writes the table of sheets that formulas can refer to, then one record for each name, in the
// order of m_names.names.
void XlsWriter::WriteNames()
{
    Record(xrSupBook, static_cast<quint16>(m_book.sheets.size()), quint16(0x0401));
    Begin(xrExternSheet);
    Put(static_cast<quint16>(m_book.sheets.size()));
    for (size_t i = 0; i < m_book.sheets.size(); ++i)
        Put(quint16(0), static_cast<quint16>(i), static_cast<quint16>(i));
    End();
    for (const Name &name : m_book.names) {
        const bool area = name.name == QLatin1String("Print_Area");
        const bool known = area || name.name == QLatin1String("Print_Titles");
        // The two print names are not spelled out: a single character with code 6 or 7 stands for
        // them, and flag 0x20 below marks it as such.
        const Text text = TextOf(known ? QString(QChar(area ? 6 : 7)) : name.name, 255);
        QByteArray steps;
        // A name whose formula can't be expressed is still written, so the names after it keep
        // their places.
        if (!FormulaSteps(name.formula, m_names, FormulaUse::Area, steps))
            steps = QByteArray("\x1C\x17", 2); // #REF!
        const bool isFunction = name.name.startsWith(FunctionNamePrefix);
        Begin(xrName);
        // Sheets count from 1 in this record, so sheet 0 is put as 1 and -1 as 0.
        Put(static_cast<quint16>((name.hidden ? 1 : 0) | (isFunction ? 0x0A : 0) | (known ? 0x20 : 0)), quint8(0),
            static_cast<quint8>(text.length), static_cast<quint16>(steps.size()), quint16(0),
            static_cast<quint16>(name.sheet + 1), quint32(0));
        PutText(text);
        m_out += steps;
        End();
    }
}

// Writes the shared texts as one record with as many continuations as they need. A text may be cut
// between two characters, but its length and flag stay together with the first character.
void XlsWriter::WriteTexts()
{
    quint32 uses = 0;
    // Passes m_textNumbers along for the text cells, which later look up their number there by
    // cell.index.
    const std::vector<quint32> used = m_book.UsedTexts(m_textNumbers, uses);
    Begin(xrTexts);
    Put(uses, static_cast<quint32>(used.size()));
    // Bytes that the current piece can still take; next starts a new m_record, so the count begins
    // afresh.
    const auto room = [this] { return LongestRecord - (m_out.size() - m_record - 4); };
    const auto next = [this] {
        End();
        Begin(xrContinue);
    };
    for (const quint32 index : used) {
        const Text text = TextOf(m_book.Text(index), 32767);
        // Length and flag take 3 bytes and a wide character 2, so with fewer than 5 left the text
        // starts in a new piece.
        if (room() < 5)
            next();
        Put(static_cast<quint16>(text.length), static_cast<quint8>(text.wide));
        for (qsizetype at = 0; at < text.bytes.size();) {
            // An even number of bytes keeps a wide character whole: after the flag a new piece has
            // room for 8223 bytes, of which 8222 are used, or 4111 characters.
            const qsizetype piece = std::min(text.bytes.size() - at, text.wide ? room() & ~qsizetype(1) : room());
            m_out.append(text.bytes.constData() + at, piece);
            at += piece;
            if (at < text.bytes.size()) {
                next();
                // Each further piece starts with the flag again; XlsStream::Characters reads it
                // there.
                Put(static_cast<quint8>(text.wide));
            }
        }
    }
    End();
}

void XlsWriter::WriteSheet(int number)
{
    const Sheet &sheet = *m_book.sheets[static_cast<size_t>(number)];
    WritePage(sheet);
    WriteColumns(sheet);
    WriteRows(sheet);
    WriteView(sheet, number);
    WriteMerges(sheet);
    WriteValidations(sheet);
}

void XlsWriter::WritePage(const Sheet &sheet)
{
    const PageSetup &page = sheet.page;
    Record(xrPrintHeadings, static_cast<quint16>(page.headings));
    Record(xrPrintGridLines, static_cast<quint16>(page.gridLines));
    // A sheet without a default height of its own gets that of RowHeights, with the flag left at
    // 0.
    Record(xrDefaultHeight, static_cast<quint16>(sheet.defaultHeight ? 1 : 0),
           sheet.defaultHeight ? sheet.defaultHeight : quint16(RowHeights::Default));
    Record(xrSheetOptions, static_cast<quint16>(0x04C1 | (page.fit ? 0x100 : 0)));
    if (!page.rowBreaks.empty()) {
        Begin(xrRowBreaks);
        // The count and the loop share one limit, so the record holds as many breaks as it
        // announces.
        Put(static_cast<quint16>(std::min<size_t>(page.rowBreaks.size(), 1026)));
        for (size_t i = 0; i < std::min<size_t>(page.rowBreaks.size(), 1026); ++i)
            Put(static_cast<quint16>(page.rowBreaks[i]), quint16(0), quint16(XlsColumns - 1));
        End();
    }
    for (const auto &[id, line] : {std::pair(xrHeader, page.headerText), std::pair(xrFooter, page.footerText)}) {
        Begin(id);
        // An empty line leaves the body of the record empty, without even a length of 0.
        if (!line.isEmpty()) {
            const Text text = TextOf(line, 255);
            Put(static_cast<quint16>(text.length));
            PutText(text);
        }
        End();
    }
    Record(xrCentreHorizontally, static_cast<quint16>(page.centreHorizontally));
    Record(xrCentreVertically, static_cast<quint16>(page.centreVertically));
    Record(xrLeftMargin, page.left);
    Record(xrRightMargin, page.right);
    Record(xrTopMargin, page.top);
    Record(xrBottomMargin, page.bottom);
    Record(xrPageSetup, static_cast<quint16>(page.paper), static_cast<quint16>(page.scale), quint16(1),
           static_cast<quint16>(page.fitWidth), static_cast<quint16>(page.fitHeight),
           static_cast<quint16>(page.landscape ? 0 : 2), quint16(600), quint16(600), page.header, page.footer,
           quint16(1));
}

void XlsWriter::WriteColumns(const Sheet &sheet)
{
    Record(xrDefaultWidth, static_cast<quint16>(std::lround(sheet.defaultWidth)));
    // CheckLimits looks only at cells, so column settings may reach past the limit: 250 to 300 is
    // cut to 250 to 255, and one that starts at 256 or later is dropped.
    for (const Columns &columns : sheet.columns) {
        if (columns.first < XlsColumns)
            Record(xrColumns, static_cast<quint16>(columns.first),
                   static_cast<quint16>(std::min(columns.last, XlsColumns - 1)),
                   static_cast<quint16>(std::lround(columns.width * 256)), StyleNumber(columns.style),
                   static_cast<quint16>(columns.hidden), quint16(0));
    }
}

// Goes through the rows in blocks of 32: 70 rows make blocks of 32, 32 and 6, each with the heads
// of its rows first and then their cells.
void XlsWriter::WriteRows(const Sheet &sheet)
{
    static constexpr size_t BlockRows = 32; // their heads come before their cells
    int columns = 0;
    for (const Row &row : sheet.rows)
        columns = std::max(columns, row.cells.empty() ? 0 : row.cells.back().column + 1);
    const quint32 first = sheet.rows.empty() ? 0 : static_cast<quint32>(sheet.rows.front().index);
    const quint32 last = sheet.rows.empty() ? 0 : static_cast<quint32>(sheet.rows.back().index + 1);
    // The ends lie one behind the last row and column: rows 2 to 9 are put as 2 and 10.
    Record(xrDimensions, first, last, quint16(0), static_cast<quint16>(columns), quint16(0));
    const RowHeights heights(m_book, sheet);
    for (size_t block = 0; block < sheet.rows.size(); block += BlockRows) {
        const size_t end = std::min(block + BlockRows, sheet.rows.size());
        for (size_t i = block; i < end; ++i) {
            const Row &row = sheet.rows[i];
            const int options =
                0x100 | row.group | (row.hidden ? 0x20 : 0) | (row.height ? 0x40 : 0) | (row.style ? 0x80 : 0);
            // A height set for the row comes first, then the one that its contents need. If both
            // are 0, the default goes out with the top bit set: 300 becomes 0x812C.
            const int needed = row.height ? row.height : heights.Of(row);
            const int height =
                needed ? needed : 0x8000 | (sheet.defaultHeight ? sheet.defaultHeight : RowHeights::Default);
            Record(xrRow, static_cast<quint16>(row.index),
                   static_cast<quint16>(row.cells.empty() ? 0 : row.cells.front().column),
                   static_cast<quint16>(row.cells.empty() ? 0 : row.cells.back().column + 1),
                   static_cast<quint16>(height), quint32(0), static_cast<quint16>(options), StyleNumber(row.style));
        }
        for (size_t i = block; i < end; ++i) {
            for (const Cell &cell : sheet.rows[i].cells)
                WriteCell(sheet.rows[i].index, cell);
        }
    }
}

void XlsWriter::WriteCell(int rowNumber, const Cell &cell)
{
    const auto row = static_cast<quint16>(rowNumber);
    // Cells carry the shifted number, so style 0 is put as 15.
    const quint16 style = StyleNumber(cell.style);
    switch (cell.kind) {
    case Kind::Blank:
        Record(xrBlank, row, cell.column, style);
        break;
    case Kind::Text:
        // The text itself is in the shared table; the cell holds only its number there.
        Record(xrTextOf, row, cell.column, style, m_textNumbers[cell.index]);
        break;
    case Kind::Boolean:
    case Kind::Error:
        // Both kinds share this record, and its last byte tells them apart: 1 for an error, 0 for
        // a boolean.
        Record(xrBoolean, row, cell.column, style, static_cast<quint8>(cell.number),
               static_cast<quint8>(cell.kind == Kind::Error));
        break;
    case Kind::Formula:
        WriteFormula(rowNumber, cell);
        break;
    case Kind::Number:
        // Whole numbers below 2^29 in size are shifted by 2 bits into 4 bytes, with 2 as the mark
        // of an integer: 5 becomes 22. Larger ones would overflow 32 bits, and -0.0 would lose its
        // sign, so these go out as full doubles.
        if (std::fabs(cell.number) < (1 << 29) && cell.number == std::floor(cell.number)
            && !(cell.number == 0 && std::signbit(cell.number)))
            Record(xrShortNumber, row, cell.column, style,
                   static_cast<quint32>(static_cast<qint32>(cell.number) * 4 + 2));
        else
            Record(xrNumber, row, cell.column, style, cell.number);
        break;
    }
}

// Writes the formula with its last result, so that a reader has a value without calculating. A
// text result doesn't fit the 8 bytes for it and follows in a record of its own.
void XlsWriter::WriteFormula(int row, const Cell &cell)
{
    const Formula &formula = m_book.formulas[cell.index];
    const Value &result = formula.result;
    QByteArray steps;
    if (!FormulaSteps(m_book.Text(formula.text), m_names, FormulaUse::Cell, steps)) {
        // What the format can't express stays as the value that it had.
        Cell constant = cell;
        // A copy, as the workbook itself must not change.
        constant.Set(result);
        if (result.kind != Kind::Text) {
            WriteCell(row, constant);
            return;
        }
        // A text result is put into the cell itself, without a number from m_textNumbers. Even
        // when wide, 4000 characters take 8000 bytes and so stay within LongestRecord.
        const Text text = TextOf(m_book.Text(result.index), 4000);
        Begin(xrText);
        Put(static_cast<quint16>(row), cell.column, StyleNumber(cell.style), static_cast<quint16>(text.length));
        PutText(text);
        End();
        return;
    }
    // Results other than numbers have 0xFFFF on top, which no finite double has; the lowest byte
    // gives their kind, here 3 for an empty one.
    quint64 bytes = 0xFFFF000000000003;
    if (result.kind == Kind::Number)
        qToLittleEndian(result.number, &bytes);
    else if (result.kind == Kind::Text)
        bytes = 0xFFFF000000000000;
    else if (result.kind != Kind::Blank)
        bytes = 0xFFFF000000000000 | quint64(result.number) << 16 | (result.kind == Kind::Boolean ? 1 : 2);
    Begin(xrFormula);
    Put(static_cast<quint16>(row), cell.column, StyleNumber(cell.style), bytes, quint16(2), quint32(0),
        static_cast<quint16>(steps.size()));
    m_out += steps;
    End();
    // Must follow the formula directly, since nothing in this record says which cell it belongs
    // to.
    if (result.kind == Kind::Text) {
        const Text text = TextOf(m_book.Text(result.index), 4000);
        Begin(xrFormulaText);
        Put(static_cast<quint16>(text.length));
        PutText(text);
        End();
    }
}

void XlsWriter::WriteView(const Sheet &sheet, int number)
{
    const bool frozen = sheet.frozenColumns || sheet.frozenRows;
    const int options =
        0xB4 | (sheet.gridLines ? 2 : 0) | (frozen ? 0x108 : 0) | (number == m_book.ShownSheet() ? 0x600 : 0);
    Record(xrWindow2, static_cast<quint16>(options), quint16(0), quint16(0), quint32(AutomaticColor), quint16(0),
           quint16(0), quint32(0));
    if (frozen) {
        // The active pane is the part that scrolls: bottom right (0) when both are frozen, bottom
        // left (2) for rows only, top right (1) for columns only.
        const int active = sheet.frozenColumns && sheet.frozenRows ? 0 : sheet.frozenRows ? 2 : 1;
        // The sizes come first, then the first row and column of the scrolling part. One frozen
        // row gives 0, 1, 1, 0 and pane 2.
        Record(xrPane, static_cast<quint16>(sheet.frozenColumns), static_cast<quint16>(sheet.frozenRows),
               static_cast<quint16>(sheet.frozenRows), static_cast<quint16>(sheet.frozenColumns),
               static_cast<quint16>(active));
    }
}

// Cuts only the far ends to the grid: a last row of 1048575 becomes 65535. The near ends are put
// as they are, so callers pass the areas through Within first.
void XlsWriter::PutAreas(const std::vector<Area> &areas)
{
    Put(static_cast<quint16>(areas.size()));
    for (const Area &area : areas)
        Put(static_cast<quint16>(area.firstRow), static_cast<quint16>(std::min(area.lastRow, XlsRows - 1)),
            static_cast<quint16>(area.firstColumn), static_cast<quint16>(std::min(area.lastColumn, XlsColumns - 1)));
}

// Keeps areas that begin inside the grid, even if they reach beyond it; PutAreas cuts those.
static std::vector<Area> Within(const std::vector<Area> &areas)
{
    std::vector<Area> inside;
    std::ranges::copy_if(areas, std::back_inserter(inside),
                         [](const Area &area) { return area.firstRow < XlsRows && area.firstColumn < XlsColumns; });
    return inside;
}

void XlsWriter::WriteMerges(const Sheet &sheet)
{
    // An area takes 8 bytes, so 1024 of them and their count make 8194, which is below
    // LongestRecord. 2500 merges give records of 1024, 1024 and 452.
    static constexpr size_t MostInRecord = 1024;
    const std::vector<Area> merges = Within(sheet.merges);
    for (size_t at = 0; at < merges.size(); at += MostInRecord) {
        Begin(xrMerges);
        PutAreas({merges.begin() + static_cast<ptrdiff_t>(at),
                  merges.begin() + static_cast<ptrdiff_t>(std::min(at + MostInRecord, merges.size()))});
        End();
    }
}

void XlsWriter::WriteValidations(const Sheet &sheet)
{
    if (sheet.validations.empty())
        return;
    // Announces how many records follow, so the loop must write one for each validation, even if
    // Within leaves it no areas.
    Record(xrValidations, quint16(0), quint32(0), quint32(0), quint32(0xFFFFFFFF),
           static_cast<quint32>(sheet.validations.size()));
    for (const Validation &validation : sheet.validations) {
        // A list typed in as quoted text has its choices parted by null characters instead of
        // commas, and flag 0x80 says so.
        const bool choices = validation.type == 3 && validation.formula1.startsWith('"');
        QByteArray steps[2];
        FormulaSteps(choices ? QString(validation.formula1).replace(',', QChar(0)) : validation.formula1, m_names,
                     FormulaUse::Area, steps[0]);
        if (!validation.formula2.isEmpty())
            FormulaSteps(validation.formula2, m_names, FormulaUse::Area, steps[1]);
        // Type, severity and comparison start at bits 0, 4 and 20, with flags between them.
        // Typed-in choices that allow blanks and show errors, with the other fields 0, give
        // 0x80183.
        const quint32 options = validation.type | (choices ? 0x80U : 0U) | quint32(validation.severity) << 4
            | (validation.allowBlank ? 0x100U : 0U) | (validation.hideArrow ? 0x200U : 0U)
            | (validation.showPrompt ? 0x40000U : 0U) | (validation.showError ? 0x80000U : 0U)
            | quint32(validation.comparison) << 20;
        Begin(xrValidation);
        Put(options);
        for (const auto &[line, longest] : {std::pair(validation.promptTitle, 32), std::pair(validation.errorTitle, 32),
                                            std::pair(validation.prompt, 255), std::pair(validation.error, 225)}) {
            // An empty line is put as a single null character, so its length is 1 and not 0.
            const Text text = TextOf(line.isEmpty() ? QString(QChar(0)) : line, longest);
            Put(static_cast<quint16>(text.length));
            PutText(text);
        }
        // Both formulas have their place in the record; an absent second one is put with size 0.
        for (const QByteArray &formula : steps) {
            Put(static_cast<quint16>(formula.size()), quint16(0));
            m_out += formula;
        }
        PutAreas(Within(validation.areas));
        End();
    }
}

} // namespace Book
