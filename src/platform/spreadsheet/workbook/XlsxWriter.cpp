/*
 * Writes a Workbook as an .xlsx package. The small parts are built whole, while sheets and shared
 * strings come from producers that add one piece per call and return false once nothing is left.
 * Write numbers the used texts first, because cells and shared strings both depend on that
 * numbering. The parts refer to each other by position, so sheet numbers, link ids and style
 * numbers must be counted alike in all of them. XML is put together by Put, where the type of an
 * argument decides whether it is escaped.
 */
#include "XlsxWriter.h"

#include "RowHeights.h"
#include "XlsxWords.h"

#include <algorithm>
#include <charconv>

namespace Book {

static constexpr char Head[] = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n";
// These are macros because string literals next to each other are joined when compiled, which a
// constexpr variable would not allow.
#define SHEET_SPACE "xmlns=\"http://schemas.openxmlformats.org/spreadsheetml/2006/main\""
#define LINK_SPACE "http://schemas.openxmlformats.org/officeDocument/2006/relationships"
#define TYPE_PREFIX "application/vnd.openxmlformats-officedocument.spreadsheetml."
// Lower numbers are kept for built-in formats, so the formats listed in the file itself count from
// here.
static constexpr int FirstOwnFormat = 164;

namespace {

// Text for content or attributes; what XML can't hold is written as "_x0001_".
struct Escaped {
    // Merely a view: the text has to live until Append has copied it.
    std::string_view text;
    explicit Escaped(std::string_view plain) : text(plain) { }
};

// Owns the UTF-8 bytes, as toUtf8 gives a temporary that a view such as Escaped could not keep
// alive.
struct EscapedText {
    QByteArray bytes;
    explicit EscapedText(const QString &text) : bytes(text.toUtf8()) { }
};

void Append(QByteArray &xml, const char *part)
{
    xml += part;
}

void Append(QByteArray &xml, std::string_view part)
{
    xml.append(part.data(), static_cast<qsizetype>(part.size()));
}

// std::to_chars does not depend on the locale and gives the shortest digits that read back as the
// same double, for which 32 characters are enough. It takes no bool, which is why callers wrap
// flags in int().
template <class Number>
requires std::is_arithmetic_v<Number>
void Append(QByteArray &xml, Number number)
{
    char digits[32];
    xml.append(digits, std::to_chars(digits, digits + sizeof(digits), number).ptr - digits);
}

// Tells whether plain text happens to start like an escape such as "_x0041_", which a reader would
// turn into "A". The caller has already checked the leading "_", and the size test must come first
// to keep the indexes in range.
bool LooksEscaped(std::string_view text)
{
    return text.size() >= 7 && text[1] == 'x' && text[6] == '_'
        && std::all_of(text.begin() + 2, text.begin() + 6,
                       [](char c) { return std::isxdigit(static_cast<unsigned char>(c)); });
}

void Append(QByteArray &xml, const Escaped &escaped)
{
    const std::string_view text = escaped.text;
    // Start of the run not yet written; runs without special characters are copied in one go.
    size_t plain = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        // Where char is signed, the bytes of multi-byte UTF-8 characters are negative, and c >= 0
        // keeps them from passing as control characters. A carriage return does count as one and
        // becomes "_x000D_", since XML parsers would otherwise turn it into a line feed.
        const bool control = c >= 0 && c < ' ' && c != '\n' && c != '\t';
        const std::string_view next = c == '\xEF' ? text.substr(i, 3) : std::string_view();
        if (next == "\xEF\xBF\xBE" || next == "\xEF\xBF\xBF") { // U+FFFE and U+FFFF are none for XML
            Append(xml, text.substr(plain, i - plain));
            xml += next == "\xEF\xBF\xBE" ? "_xFFFE_" : "_xFFFF_";
            // The loop still visits the other two bytes, but they pass as plain and lie before
            // this new start, so they are not written.
            plain = i + 3;
            continue;
        }
        if (c != '&' && c != '<' && c != '>' && c != '"' && !control && !(c == '_' && LooksEscaped(text.substr(i))))
            continue;
        Append(xml, text.substr(plain, i - plain));
        plain = i + 1;
        switch (c) {
        case '&':
            xml += "&amp;";
            break;
        case '<':
            xml += "&lt;";
            break;
        case '>':
            xml += "&gt;";
            break;
        case '"':
            xml += "&quot;";
            break;
        default:
            // Handles control characters and the "_" of text that looks escaped. "_x0041_" becomes
            // "_x005F_x0041_": its "_" (hex 5F) is escaped and the rest follows unchanged, so a
            // reader gets the original text back.
            xml += QByteArray("_x00") + QByteArray(1, c).toHex().toUpper() + '_';
        }
    }
    Append(xml, text.substr(plain));
}

void Append(QByteArray &xml, const EscapedText &text)
{
    Append(xml, Escaped({text.bytes.constData(), static_cast<size_t>(text.bytes.size())}));
}

// Appends the parts from left to right, each through the overload for its type. Strings go out as
// they are, so text from the book has to be wrapped in Escaped or EscapedText.
template <class... Parts>
void Put(QByteArray &xml, const Parts &...parts)
{
    (Append(xml, parts), ...);
}

// Takes a column and row counted from 0 and writes a name such as "AB1" for column 27, row 0.
void AppendCellName(QByteArray &xml, int column, int row)
{
    char name[4];
    // Filled from the back, since the last letter is found first. The letters have no zero, hence
    // the - 1 in each step: column 27 starts with rest 28, gives "B" and leaves 1, which gives
    // "A". The last column of a sheet, 16383, gives "XFD", so four places suffice.
    int at = 4;
    for (int rest = column + 1; rest > 0; rest = (rest - 1) / 26)
        name[--at] = static_cast<char>('A' + (rest - 1) % 26);
    xml.append(name + at, 4 - at);
    Append(xml, row + 1);
}

// A single cell is written as "B2", a larger area as "B2:C5".
void AppendArea(QByteArray &xml, const Area &area)
{
    AppendCellName(xml, area.firstColumn, area.firstRow);
    if (area.firstColumn == area.lastColumn && area.firstRow == area.lastRow)
        return;
    xml += ':';
    AppendCellName(xml, area.lastColumn, area.lastRow);
}

void AppendColor(QByteArray &xml, const char *element, Color color)
{
    // Color 0 stands for no color and leaves the element out; 0xFFFF0000 is written as "FFFF0000".
    if (color)
        Put(xml, "<", element, " rgb=\"", QByteArray::number(color, 16).toUpper().toStdString(), "\"/>");
}

// Number of a thing in a list that has each only once.
template <class T>
size_t Listed(std::vector<T> &list, const T &item)
{
    // A linear search that compares with ==, so the cost of building a list grows with the number
    // of distinct items in it.
    const auto place = std::ranges::find(list, item);
    // Worked out before push_back, which may invalidate the iterator. For a new item it equals the
    // old size, which is just the place the item then gets.
    const auto number = static_cast<size_t>(place - list.begin());
    if (place == list.end())
        list.push_back(item);
    return number;
}

} // namespace

void XlsxWriter::Write(const QString &fileName)
{
    // Has to run before the parts are made: it also fills m_textNumbers, which AppendCell looks
    // up, and m_uses, which Texts writes as the count.
    m_texts = m_book.UsedTexts(m_textNumbers, m_uses);
    PackageWriter package(fileName);
    package.Add("[Content_Types].xml", Types());
    package.Add(
        "_rels/.rels",
        QByteArray(Head)
            + "<Relationships xmlns=\"http://schemas.openxmlformats.org/package/2006/relationships\"><Relationship "
              "Id=\"rId1\" Type=\"" LINK_SPACE "/officeDocument\" Target=\"xl/workbook.xml\"/></Relationships>");
    package.Add("xl/workbook.xml", Book());
    package.Add("xl/_rels/workbook.xml.rels", Links());
    package.Add("xl/styles.xml", Styles());
    // Sheet files count from 1, as they do in Types and Links; the names must agree in all three.
    // The index is captured by value because the loop variable changes, and the producers refer to
    // this writer and its book, which must stay alive until they are finished.
    for (size_t i = 0; i < m_book.sheets.size(); ++i)
        package.Add("xl/worksheets/sheet" + std::to_string(i + 1) + ".xml",
                    [this, i] { return SheetProducer(static_cast<int>(i)); });
    package.Add(std::string("xl/sharedStrings.xml"), [this] { return Texts(); });
    package.Close();
}

// The default for "xml" names plain XML, so the workbook, the styles, the shared strings and each
// sheet need an entry of their own, with the very name under which Write adds them.
QByteArray XlsxWriter::Types() const
{
    QByteArray xml = Head;
    xml += "<Types xmlns=\"http://schemas.openxmlformats.org/package/2006/content-types\"><Default Extension=\"rels\" "
           "ContentType=\"application/vnd.openxmlformats-package.relationships+xml\"/><Default Extension=\"xml\" "
           "ContentType=\"application/xml\"/>";
    const auto part = [&](const std::string &name, const char *type) {
        Put(xml, "<Override PartName=\"/xl/", name, "\" ContentType=\"" TYPE_PREFIX, type, "+xml\"/>");
    };
    part("workbook.xml", "sheet.main");
    part("styles.xml", "styles");
    part("sharedStrings.xml", "sharedStrings");
    for (size_t i = 1; i <= m_book.sheets.size(); ++i)
        part("worksheets/sheet" + std::to_string(i) + ".xml", "worksheet");
    return xml + "</Types>";
}

QByteArray XlsxWriter::Links() const
{
    QByteArray xml = Head;
    xml += "<Relationships xmlns=\"http://schemas.openxmlformats.org/package/2006/relationships\">";
    const auto link = [&](size_t id, const char *type, const std::string &target) {
        Put(xml, "<Relationship Id=\"rId", id, "\" Type=\"" LINK_SPACE "/", type, "\" Target=\"", target, "\"/>");
    };
    // Sheets take the first ids, so that Book can use a sheet's number as its link id. With three
    // sheets, the styles get "rId4" and the shared strings "rId5".
    const size_t sheets = m_book.sheets.size();
    for (size_t i = 1; i <= sheets; ++i)
        link(i, "worksheet", "worksheets/sheet" + std::to_string(i) + ".xml");
    link(sheets + 1, "styles", "styles.xml");
    link(sheets + 2, "sharedStrings", "sharedStrings.xml");
    return xml + "</Relationships>";
}

QByteArray XlsxWriter::Book() const
{
    QByteArray xml = Head;
    Put(xml, "<workbook " SHEET_SPACE " xmlns:r=\"" LINK_SPACE "\"><workbookPr",
        m_book.from1904 ? " date1904=\"1\"" : "", "/><bookViews><workbookView activeTab=\"", m_book.ShownSheet(),
        "\"/></bookViews><sheets>");
    for (size_t i = 0; i < m_book.sheets.size(); ++i) {
        const Sheet &sheet = *m_book.sheets[i];
        // The "rId" number has to match the one Links gives to the same sheet.
        Put(xml, "<sheet name=\"", EscapedText(sheet.name), "\" sheetId=\"", i + 1, "\" state=\"",
            Words::Visibilities[static_cast<size_t>(sheet.visibility)], "\" r:id=\"rId", i + 1, "\"/>");
    }
    xml += "</sheets>";
    if (!m_book.names.empty()) {
        xml += "<definedNames>";
        for (const Name &name : m_book.names) {
            // Built-in names carry the prefix "_xlnm." in the file but not in the model, so
            // "Print_Area" goes out as "_xlnm.Print_Area".
            const bool known = name.name == QLatin1String("Print_Area") || name.name == QLatin1String("Print_Titles");
            Put(xml, "<definedName name=\"", known ? "_xlnm." : "", EscapedText(name.name), "\"",
                name.hidden ? " hidden=\"1\"" : "");
            // A negative sheet marks a name valid in the whole book. Unlike sheetId, localSheetId
            // counts from 0, so the index needs no + 1.
            if (name.sheet >= 0)
                Put(xml, " localSheetId=\"", name.sheet, "\"");
            Put(xml, ">", EscapedText(name.formula), "</definedName>");
        }
        xml += "</definedNames>";
    }
    // If the book has formulas, the program that opens the file is told to work them all out, so
    // the results written with the cells only serve until then.
    return xml + (m_book.formulas.empty() ? "" : "<calcPr calcId=\"0\" fullCalcOnLoad=\"1\"/>") + "</workbook>";
}

// Writes one <xf> per style in the order of the book's styles, so the style number of a cell, row
// or column can be used unchanged in the sheets. The <xf> elements are collected first because
// this fills the lists of formats, fonts, fills and borders, which must stand before them in the
// file.
QByteArray XlsxWriter::Styles() const
{
    std::vector<QString> formats;
    std::vector<Font> fonts;
    // A style whose fill equals one of these gets 0 or 1; other fills are numbered from 2.
    std::vector<Fill> fills = {Fill(), Fill{17, 0, 0}}; // the first two are fixed
    std::vector<std::array<Border, 4>> borders;
    QByteArray cells;
    for (int i = 0; i < m_book.styles.Count(); ++i) {
        const Style &style = m_book.styles.At(static_cast<quint16>(i));
        // 0 is the built-in number of "General" and 49 that of "@". Other formats get 164 plus
        // their place in the list, so the second distinct one gets 165.
        size_t format = 0;
        if (style.format != QLatin1String("General"))
            format = style.format == QLatin1String("@") ? 49 : FirstOwnFormat + Listed(formats, style.format);
        // The calls of Listed change their lists while the arguments are evaluated, in an order
        // C++ leaves open. That does no harm as each call here works on a list of its own.
        Put(cells, "<xf numFmtId=\"", format, "\" fontId=\"", Listed(fonts, style.font), "\" fillId=\"",
            Listed(fills, style.fill), "\" borderId=\"", Listed(borders, style.borders),
            "\" xfId=\"0\" applyNumberFormat=\"1\" applyFont=\"1\" applyFill=\"1\" applyBorder=\"1\" "
            "applyAlignment=\"1\" applyProtection=\"1\"><alignment horizontal=\"",
            Words::WordOf(Words::Horizontal, style.horizontal), "\" vertical=\"",
            Words::WordOf(Words::Vertical, style.vertical), "\" textRotation=\"", style.rotation, "\" indent=\"",
            style.indent, "\" wrapText=\"", int(style.wrap), "\" shrinkToFit=\"", int(style.shrink),
            "\"/><protection locked=\"", int(style.locked), "\" hidden=\"", int(style.hidden), "\"/></xf>");
    }
    QByteArray xml = Head;
    xml += "<styleSheet " SHEET_SPACE ">";
    if (!formats.empty()) {
        Put(xml, "<numFmts count=\"", formats.size(), "\">");
        // Must run in list order to repeat the numbers given out above.
        for (size_t i = 0; i < formats.size(); ++i)
            Put(xml, "<numFmt numFmtId=\"", FirstOwnFormat + i, "\" formatCode=\"", EscapedText(formats[i]), "\"/>");
        xml += "</numFmts>";
    }
    Put(xml, "<fonts count=\"", fonts.size(), "\">");
    for (const Font &font : fonts) {
        Put(xml, "<font>", font.bold ? "<b/>" : "", font.italic ? "<i/>" : "", font.strikeout ? "<strike/>" : "");
        // Bit 32 marks the accounting kinds and bit 1 the single ones: 1 is "single", 2 "double",
        // 33 "singleAccounting" and 34 "doubleAccounting". With 0 there is no <u> at all.
        if (font.underline)
            Put(xml, "<u val=\"",
                font.underline & 32      ? (font.underline & 1 ? "singleAccounting" : "doubleAccounting")
                    : font.underline & 1 ? "single"
                                         : "double",
                "\"/>");
        Put(xml, "<sz val=\"", font.points, "\"/>");
        AppendColor(xml, "color", font.color);
        Put(xml, "<name val=\"", EscapedText(font.name), "\"/></font>");
    }
    Put(xml, "</fonts><fills count=\"", fills.size(), "\">");
    for (const Fill &fill : fills) {
        Put(xml, "<fill><patternFill patternType=\"", Words::WordOf(Words::Patterns, fill.pattern), "\">");
        AppendColor(xml, "fgColor", fill.foreground);
        AppendColor(xml, "bgColor", fill.background);
        xml += "</patternFill></fill>";
    }
    Put(xml, "</fills><borders count=\"", borders.size(), "\">");
    for (const auto &sides : borders) {
        // The order is that of the sides in a style's borders array, and also the one the file
        // format demands.
        static constexpr const char *Names[] = {"left", "right", "top", "bottom"};
        xml += "<border>";
        for (size_t side = 0; side < 4; ++side) {
            Put(xml, "<", Names[side], " style=\"", Words::WordOf(Words::Lines, sides[side].line), "\">");
            AppendColor(xml, "color", sides[side].color);
            Put(xml, "</", Names[side], ">");
        }
        xml += "<diagonal/></border>";
    }
    // The xfId 0 of the cell formats and of the "Normal" style points to this single entry.
    Put(xml,
        "</borders><cellStyleXfs count=\"1\"><xf numFmtId=\"0\" fontId=\"0\" fillId=\"0\" "
        "borderId=\"0\"/></cellStyleXfs><cellXfs count=\"",
        m_book.styles.Count(), "\">");
    return xml + cells
        + "</cellXfs><cellStyles count=\"1\"><cellStyle name=\"Normal\" xfId=\"0\" "
          "builtinId=\"0\"/></cellStyles></styleSheet>";
}

// Each call adds up to 1000 texts. For 2500 texts, three calls add 1000, 1000 and 500, and the
// fourth returns false. Without texts, the first call writes both the opening and the closing tag.
PackageWriter::Producer XlsxWriter::Texts() const
{
    return [this, at = size_t(0), done = false](QByteArray &xml) mutable {
        if (done)
            return false;
        // The count is that of all uses, uniqueCount that of the distinct texts.
        if (at == 0)
            Put(xml, Head, "<sst " SHEET_SPACE " count=\"", m_uses, "\" uniqueCount=\"", m_texts.size(), "\">");
        // The place of a text in m_texts is the number that cells refer to, so texts may be
        // neither skipped nor reordered here.
        for (const size_t end = std::min(at + 1000, m_texts.size()); at < end; ++at)
            Put(xml, "<si><t xml:space=\"preserve\">", Escaped(m_book.texts.At(m_texts[at])), "</t></si>");
        done = at == m_texts.size();
        if (done)
            xml += "</sst>";
        return true;
    };
}

// Gives one row per call. With two rows, the calls add the head and the first row, the second row,
// and the tail; the fourth returns false. A sheet without rows gets head and tail in the same
// call.
PackageWriter::Producer XlsxWriter::SheetProducer(int number) const
{
    const Sheet &sheet = *m_book.sheets[static_cast<size_t>(number)];
    // Made once per producer and shared by copies of the lambda, so that copying it does not copy
    // the heights.
    const auto heights = std::make_shared<const RowHeights>(m_book, sheet);
    return [this, number, &sheet, heights, at = size_t(0), done = false](QByteArray &xml) mutable {
        if (done)
            return false;
        if (at == 0)
            AppendHead(xml, sheet, number);
        done = at == sheet.rows.size();
        if (done)
            AppendTail(xml, sheet);
        else
            AppendRow(xml, sheet.rows[at++], *heights);
        return true;
    };
}

void XlsxWriter::AppendHead(QByteArray &xml, const Sheet &sheet, int number) const
{
    // The optional tabSelected first closes the quote of showGridLines and leaves its own open, as
    // the next piece begins with a quote. AppendCell builds its attributes in the same way.
    Put(xml, Head, "<worksheet " SHEET_SPACE "><sheetPr><pageSetUpPr fitToPage=\"", int(sheet.page.fit),
        "\"/></sheetPr><sheetViews><sheetView showGridLines=\"", int(sheet.gridLines),
        number == m_book.ShownSheet() ? "\" tabSelected=\"1" : "", "\" workbookViewId=\"0\">");
    if (sheet.frozenColumns || sheet.frozenRows) {
        const char *pane = sheet.frozenColumns && sheet.frozenRows ? "bottomRight"
            : sheet.frozenRows                                     ? "bottomLeft"
                                                                   : "topRight";
        xml += "<pane";
        if (sheet.frozenColumns)
            Put(xml, " xSplit=\"", sheet.frozenColumns, "\"");
        if (sheet.frozenRows)
            Put(xml, " ySplit=\"", sheet.frozenRows, "\"");
        xml += " topLeftCell=\"";
        // The number of frozen columns is also the index of the first one that scrolls, and
        // likewise for rows: one frozen column and two frozen rows give "B3".
        AppendCellName(xml, sheet.frozenColumns, sheet.frozenRows);
        Put(xml, "\" activePane=\"", pane, "\" state=\"frozen\"/>");
    }
    // Heights are held in twentieths of a point, so 300 is written as 15. Just a default height
    // set for the sheet itself is marked as custom.
    Put(xml, "</sheetView></sheetViews><sheetFormatPr defaultColWidth=\"", sheet.defaultWidth, "\" defaultRowHeight=\"",
        (sheet.defaultHeight ? sheet.defaultHeight : RowHeights::Default) / 20.0,
        sheet.defaultHeight ? "\" customHeight=\"1" : "", "\"/>");
    if (!sheet.columns.empty()) {
        xml += "<cols>";
        // The model counts columns from 0, the file from 1, with both ends included.
        for (const Columns &columns : sheet.columns)
            Put(xml, "<col min=\"", columns.first + 1, "\" max=\"", columns.last + 1, "\" width=\"", columns.width,
                "\" style=\"", columns.style, "\" customWidth=\"1\" hidden=\"", int(columns.hidden), "\"/>");
        xml += "</cols>";
    }
    xml += "<sheetData>";
}

void XlsxWriter::AppendRow(QByteArray &xml, const Row &row, const RowHeights &heights) const
{
    Put(xml, "<row r=\"", row.index + 1, "\"");
    // A height set in the book is marked as custom and thus kept. One worked out by RowHeights
    // goes out without the mark, which leaves the opening program free to fit the row again; 0
    // writes no height.
    if (row.height)
        Put(xml, " ht=\"", row.height / 20.0, "\" customHeight=\"1\"");
    else if (const int height = heights.Of(row))
        Put(xml, " ht=\"", height / 20.0, "\"");
    if (row.hidden)
        xml += " hidden=\"1\"";
    if (row.group)
        Put(xml, " outlineLevel=\"", row.group, "\"");
    // Without customFormat, the style would not count for the places in the row that have no cell
    // of their own.
    if (row.style)
        Put(xml, " s=\"", row.style, "\" customFormat=\"1\"");
    xml += '>';
    for (const Cell &cell : row.cells)
        AppendCell(xml, row.index, cell);
    xml += "</row>";
}

void XlsxWriter::AppendCell(QByteArray &xml, int row, const Cell &cell) const
{
    xml += "<c r=\"";
    AppendCellName(xml, cell.column, row);
    if (cell.style)
        Put(xml, "\" s=\"", cell.style);
    // For a formula cell the type and value written are those of its result, next to the formula
    // itself.
    const bool isFormula = cell.kind == Kind::Formula;
    const Value value = m_book.Result(cell);
    // Text in a plain cell is written as its number among the shared strings (type "s"), text from
    // a formula directly in the cell (type "str"). A formula with a blank result also gets "str",
    // but no <v>.
    if (value.kind == Kind::Text || (isFormula && value.kind == Kind::Blank))
        xml += isFormula ? "\" t=\"str" : "\" t=\"s";
    else if (value.kind == Kind::Boolean || value.kind == Kind::Error)
        xml += value.kind == Kind::Boolean ? "\" t=\"b" : "\" t=\"e";
    xml += "\">";
    // Two steps lead to the text: the cell's index finds the formula, whose own number finds the
    // text.
    if (isFormula)
        Put(xml, "<f>", Escaped(m_book.texts.At(m_book.formulas[cell.index].text)), "</f>");
    switch (value.kind) {
    case Kind::Text:
        if (isFormula)
            Put(xml, "<v>", Escaped(m_book.texts.At(value.index)), "</v>");
        else
            Put(xml, "<v>", m_textNumbers[value.index], "</v>");
        break;
    // An error keeps its code in number, and the file wants its text.
    case Kind::Error:
        Put(xml, "<v>", ErrorText(static_cast<int>(value.number)), "</v>");
        break;
    case Kind::Boolean:
    case Kind::Number:
        Put(xml, "<v>", value.number, "</v>");
        break;
    // A blank cell still goes out, as it may carry a style.
    default:
        break;
    }
    xml += "</c>";
}

// The format fixes the order of what follows the rows: merges, validations, print options,
// margins, page setup, header and footer, then breaks. New elements have to be put in at their
// proper place.
void XlsxWriter::AppendTail(QByteArray &xml, const Sheet &sheet) const
{
    xml += "</sheetData>";
    // The format does not allow an empty list of merges, so the element is left out then.
    if (!sheet.merges.empty()) {
        Put(xml, "<mergeCells count=\"", sheet.merges.size(), "\">");
        for (const Area &area : sheet.merges) {
            xml += "<mergeCell ref=\"";
            AppendArea(xml, area);
            xml += "\"/>";
        }
        xml += "</mergeCells>";
    }
    AppendValidations(xml, sheet);
    AppendPage(xml, sheet.page);
    xml += "</worksheet>";
}

void XlsxWriter::AppendValidations(QByteArray &xml, const Sheet &sheet)
{
    if (sheet.validations.empty())
        return;
    Put(xml, "<dataValidations count=\"", sheet.validations.size(), "\">");
    for (const Validation &validation : sheet.validations) {
        // In spite of its name, showDropDown="1" hides the arrow of a list, so hideArrow goes in
        // without being negated.
        Put(xml, "<dataValidation type=\"", Words::WordOf(Words::Validations, validation.type), "\" errorStyle=\"",
            Words::WordOf(Words::Severities, validation.severity), "\" operator=\"",
            Words::WordOf(Words::Comparisons, validation.comparison), "\" allowBlank=\"", int(validation.allowBlank),
            "\" showDropDown=\"", int(validation.hideArrow), "\" showInputMessage=\"", int(validation.showPrompt),
            "\" showErrorMessage=\"", int(validation.showError), "\" errorTitle=\"", EscapedText(validation.errorTitle),
            "\" error=\"", EscapedText(validation.error), "\" promptTitle=\"", EscapedText(validation.promptTitle),
            "\" prompt=\"", EscapedText(validation.prompt), "\" sqref=\"");
        for (const Area &area : validation.areas) {
            // Comparing addresses finds the first area, which gets no space before it: two areas
            // give "A1:A5 C1".
            if (&area != &validation.areas.front())
                xml += ' ';
            AppendArea(xml, area);
        }
        Put(xml, "\"><formula1>", EscapedText(validation.formula1), "</formula1>");
        // The second formula matters to comparisons with two limits, such as "between".
        if (!validation.formula2.isEmpty())
            Put(xml, "<formula2>", EscapedText(validation.formula2), "</formula2>");
        xml += "</dataValidation>";
    }
    xml += "</dataValidations>";
}

void XlsxWriter::AppendPage(QByteArray &xml, const PageSetup &page)
{
    // The scale and the fit numbers are both written; the fitToPage flag from AppendHead decides
    // which of them counts.
    Put(xml, "<printOptions horizontalCentered=\"", int(page.centreHorizontally), "\" verticalCentered=\"",
        int(page.centreVertically), "\" headings=\"", int(page.headings), "\" gridLines=\"", int(page.gridLines),
        "\"/><pageMargins left=\"", page.left, "\" right=\"", page.right, "\" top=\"", page.top, "\" bottom=\"",
        page.bottom, "\" header=\"", page.header, "\" footer=\"", page.footer, "\"/><pageSetup paperSize=\"",
        page.paper, "\" scale=\"", page.scale, "\" fitToWidth=\"", page.fitWidth, "\" fitToHeight=\"", page.fitHeight,
        "\" orientation=\"", page.landscape ? "landscape" : "portrait", "\"/>");
    if (!page.headerText.isEmpty() || !page.footerText.isEmpty())
        Put(xml, "<headerFooter><oddHeader>", EscapedText(page.headerText), "</oddHeader><oddFooter>",
            EscapedText(page.footerText), "</oddFooter></headerFooter>");
    if (page.rowBreaks.empty())
        return;
    Put(xml, "<rowBreaks count=\"", page.rowBreaks.size(), "\" manualBreakCount=\"", page.rowBreaks.size(), "\">");
    // The id goes out without the + 1 that rows get elsewhere. 16383 is the index of the last
    // column, so the break spans the full width.
    for (const int row : page.rowBreaks)
        Put(xml, "<brk id=\"", row, "\" max=\"16383\" man=\"1\"/>");
    xml += "</rowBreaks>";
}

} // namespace Book
