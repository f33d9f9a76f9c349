/*
 * Reads a package of XML parts into a Workbook. Links between parts lead from the package to the
 * workbook part and on to theme, styles, shared texts and sheets. The first steps fill lists that
 * later ones look up by position: theme colours serve the styles, while styles and shared texts
 * serve the cells, so the order in Read matters. Each sheet is then read element by element into
 * m_sheet, with running counts that stop oversized files. Unknown style numbers fall back to
 * defaults, but rows or cells out of order and bad text numbers end the reading with an error.
 */
#include "XlsxReader.h"

#include "Calculator.h"
#include "Damaged.h"
#include "XlsRecords.h"
#include "XlsxWords.h"

#include <algorithm>
#include <charconv>
#include <set>

namespace Book {

// Counts only entries that have cells: 10,000 pass and the next one raises LargeFile.
static constexpr size_t MostSheets = 10'000;

// The folder of a part, to which its links are relative.
static std::string PartPath(const std::string &owner, std::string_view target)
{
    // A leading slash means the package root, and part names are kept without it.
    if (target.starts_with('/'))
        return std::string(target.substr(1));
    // The folder keeps its final slash. For an owner without a slash, npos + 1 wraps to 0 and the
    // folder is empty.
    std::string path = owner.substr(0, owner.rfind('/') + 1);
    while (target.starts_with("../")) {
        target.remove_prefix(3);
        // The search starts before the final slash, so "xl/worksheets/" becomes "xl/" and then "".
        // An empty path stays empty, so further "../" can't climb above the root.
        path = path.empty() ? path : path.substr(0, path.rfind('/', path.size() - 2) + 1);
    }
    return path + std::string(target);
}

// The links of "xl/workbook.xml" stand in "xl/_rels/workbook.xml.rels". An empty part gives
// "_rels/.rels", the links of the package itself. A part without such a file simply has no links.
XlsxReader::Links XlsxReader::ReadLinks(const std::string &part)
{
    Links links;
    const size_t name = part.rfind('/') + 1;
    const std::string file = part.substr(0, name) + "_rels/" + part.substr(name) + ".rels";
    if (!m_package.Has(file))
        return links;
    XmlReader xml = m_package.Open(file);
    // The outer Children enters the root element and the inner one visits its entries; the other
    // parts are read with the same nesting.
    xml.Children([&] {
        xml.Children([&] {
            const std::string id(xml.Attribute("Id"));
            const std::string type(xml.Attribute("Type"));
            // Only the last piece of the type's address is kept, such as "worksheet", so the part
            // before it may differ between files. A repeated Id replaces the earlier link.
            links[id] = {type.substr(type.rfind('/') + 1), PartPath(part, xml.Attribute("Target"))};
        });
    });
    return links;
}

// Gives the first link of this kind whose part is really in the package. An empty result means
// there is none, which the readers of theme, styles and texts take as nothing to read.
std::string XlsxReader::Linked(const Links &links, std::string_view kind) const
{
    for (const auto &[id, link] : links) {
        if (link.kind == kind && m_package.Has(link.part))
            return link.part;
    }
    return {};
}

std::unique_ptr<Workbook> XlsxReader::Read()
{
    m_book = std::make_unique<Workbook>();
    const std::string part = Linked(ReadLinks(""), "officeDocument");
    if (part.empty())
        throw Error(QStringLiteral("该文件不是Excel工作簿，无法读取。"));
    if (part.ends_with(".bin"))
        throw Error(QStringLiteral("不支持二进制工作簿（*.xlsb），请另存为Excel工作簿（*.xlsx）后重试。"));
    const Links links = ReadLinks(part);
    // ReadBook must run first because it creates the sheets and learns the date system. The theme
    // comes before the styles, since TakeColor looks up m_theme while fonts, fills and borders are
    // read.
    ReadBook(part, links);
    ReadTheme(Linked(links, "theme"));
    ReadStyles(Linked(links, "styles"));
    ReadTexts(Linked(links, "sharedStrings"));
    for (size_t i = 0; i < m_sheetParts.size(); ++i) {
        m_number = static_cast<int>(i);
        // ReadBook adds to m_sheetParts and to the book's sheets together, so one index fits both.
        m_sheet = m_book->sheets[i].get();
        ReadSheet(m_sheetParts[i]);
    }
    // A workbook that lists nothing but charts gets here without a sheet.
    if (m_book->sheets.empty())
        throw DamagedFile();
    Calculator(*m_book).Complete(false);
    // The move leaves m_book empty while the lookup lists stay filled, so a reader serves for one
    // file.
    return std::move(m_book);
}

void XlsxReader::ReadBook(const std::string &part, const Links &links)
{
    XmlReader xml = m_package.Open(part);
    int active = 0;
    std::vector<int> sheetOf; // our number of each entry, -1 = no cells (a chart)
    std::set<std::string> parts;
    const auto sheet = [&] {
        const auto link = links.find(xml.Attribute("id"));
        const bool hasCells = link != links.end() && link->second.kind == "worksheet";
        // Every entry gets a place here, even one without cells: a sheet, a chart and a sheet give
        // 0, -1, 1. The file's own sheet numbers count all three.
        sheetOf.push_back(hasCells ? static_cast<int>(m_book->sheets.size()) : -1);
        if (!hasCells)
            return;
        if (!parts.insert(link->second.part).second)
            throw DamagedFile(); // one part as several sheets would be read again and again
        if (parts.size() > MostSheets)
            throw LargeFile();
        m_sheetParts.push_back(link->second.part);
        const std::string name(xml.Attribute("name"));
        m_book->AddSheet(QString::fromStdString(name)).visibility =
            static_cast<Visibility>(Words::NumberOf(Words::Visibilities, xml.Attribute("state")));
    };
    xml.Children([&] {
        xml.Children([&] {
            if (xml.Name() == "workbookPr")
                m_book->from1904 = xml.Flag("date1904");
            else if (xml.Name() == "calcPr")
                m_isStale = xml.Flag("fullCalcOnLoad");
            else if (xml.Name() == "bookViews")
                xml.Children([&] { active = xml.Number("activeTab"); });
            else if (xml.Name() == "sheets")
                xml.Children(sheet);
            else if (xml.Name() == "definedNames")
                xml.Children([&] { ReadName(xml); });
        });
    });
    // Turns the file's entry number into ours; a chart or a number out of range gives -1.
    const auto ours = [&](int entry) {
        return entry >= 0 && entry < static_cast<int>(sheetOf.size()) ? sheetOf[static_cast<size_t>(entry)] : -1;
    };
    // If the active entry is a chart, the first sheet becomes active instead.
    m_book->active = std::max(0, ours(active));
    // Names are renumbered only now, when the sheet list is complete. With entries 0, -1, 1, a
    // name local to entry 2 moves to sheet 1 and one local to entry 1 is dropped. Names for the
    // whole workbook have -1 and keep it.
    std::erase_if(m_book->names, [&](Name &name) {
        const bool local = name.sheet >= 0;
        name.sheet = ours(name.sheet);
        return local && name.sheet < 0;
    });
}

void XlsxReader::ReadName(XmlReader &xml)
{
    // Marks names with a built-in meaning. "_xlnm.Print_Area" is stored as "Print_Area"; built-in
    // names other than the two print ones are left out, while names without the prefix are all
    // kept.
    static constexpr std::string_view Known = "_xlnm.";
    std::string name(xml.Attribute("name"));
    const bool known = name.starts_with(Known);
    if (known)
        name.erase(0, Known.size());
    Name entry;
    entry.name = QString::fromStdString(name);
    entry.sheet = xml.Number("localSheetId", -1);
    entry.hidden = xml.Flag("hidden");
    entry.formula = QString::fromStdString(xml.Text());
    if (!known || name == "Print_Area" || name == "Print_Titles")
        m_book->names.push_back(entry);
}

// TakeColor finds colours by their place in m_theme, so the order counts: the first four entries
// 0, 1, 2, 3 end up as 1, 0, 3, 2.
void XlsxReader::ReadTheme(const std::string &part)
{
    if (part.empty())
        return;
    XmlReader xml = m_package.Open(part);
    const auto color = [&] {
        // A system colour has only a name in "val"; its last known RGB value stands in "lastClr".
        const std::string_view value = xml.Name() == "sysClr" ? xml.Attribute("lastClr") : xml.Attribute("val");
        Color rgb = 0;
        std::from_chars(value.data(), value.data() + value.size(), rgb, 16);
        // An unreadable value leaves rgb at 0 and is still added as black, so the colours after it
        // keep their places.
        m_theme.push_back(0xFF000000 | rgb);
    };
    xml.Children([&] {
        xml.Children([&] { // themeElements
            xml.Children([&] {
                if (xml.Name() == "clrScheme")
                    xml.Children([&] { xml.Children(color); });
            });
        });
    });
    // Dark and light are counted the other way round.
    for (size_t i = 0; i + 1 < std::min<size_t>(4, m_theme.size()); i += 2)
        std::swap(m_theme[i], m_theme[i + 1]);
}

// "_x000D_" stands for a character that XML can't hold.
static void AppendUnescaped(std::string &text, std::string_view part)
{
    size_t start = 0;
    while ((start = part.find("_x")) != std::string_view::npos) {
        quint32 code = 0;
        // An escape is seven characters: "_x", four hex digits and "_". Requiring from_chars to
        // stop exactly at the closing "_" rejects anything with fewer digits.
        const bool escape = start + 7 <= part.size() && part[start + 6] == '_'
            && std::from_chars(part.data() + start + 2, part.data() + start + 6, code, 16).ptr
                == part.data() + start + 6;
        // Without a valid escape the "_x" itself is copied and the search goes on behind it. With
        // one, all seven characters go, so "_x005F_x000D_" yields "_" and then the plain rest
        // "x000D_", which is not decoded again.
        text += part.substr(0, escape ? start : start + 2);
        part.remove_prefix(escape ? start + 7 : start + 2);
        if (escape)
            text += QString(QChar(code)).toStdString();
    }
    text += part;
}

// Joins the plain text and the text of each formatted run into one string; formatting and other
// children, such as phonetic hints, are passed over. The caller's string is cleared first, so one
// buffer can be used again.
void XlsxReader::TakeRichText(XmlReader &xml, std::string &text)
{
    text.clear();
    xml.Children([&] {
        if (xml.Name() == "t") {
            AppendUnescaped(text, xml.Text());
        } else if (xml.Name() == "r") {
            xml.Children([&] {
                if (xml.Name() == "t")
                    AppendUnescaped(text, xml.Text());
            });
        }
    });
}

void XlsxReader::ReadTexts(const std::string &part)
{
    if (part.empty())
        return;
    XmlReader xml = m_package.Open(part);
    xml.Children([&] {
        xml.Children([&] {
            TakeRichText(xml, m_text);
            // Each entry is added, even an empty one, because cells name a text by its position in
            // this list. The stored value is the text's number in the workbook.
            m_texts.push_back(m_book->texts.Add(m_text));
        });
    });
}

// A result of 0 means no colour; RGB and theme colours always have the top byte set. An RGB value
// wins over an index, and an index over a theme colour.
Color XlsxReader::TakeColor(XmlReader &xml) const
{
    Color color = 0;
    const std::string_view rgb = xml.Attribute("rgb");
    const int indexed = xml.Number("indexed", -1);
    // A missing theme gives -1, which turns into the largest size_t and fails the range check
    // below.
    const auto theme = static_cast<size_t>(xml.Number("theme", -1));
    if (!rgb.empty()) {
        // Any alpha in the file is overridden, so the colour becomes opaque.
        std::from_chars(rgb.data(), rgb.data() + rgb.size(), color, 16);
        color |= 0xFF000000;
    } else if (indexed >= 0) {
        // Numbers below FirstPaletteColor and those starting at it both count from the start of
        // StandardPalette.
        const auto place = static_cast<size_t>(indexed < FirstPaletteColor ? indexed : indexed - FirstPaletteColor);
        color = place < StandardPalette.size() ? StandardPalette[place] : 0;
    } else if (theme < m_theme.size()) {
        color = m_theme[theme];
    }
    const double tint = std::clamp(xml.Real("tint", 0), -1.0, 1.0);
    // No colour must stay 0; tinting it would make it an opaque one.
    if (!color || tint == 0)
        return color;
    Color tinted = 0xFF000000;
    for (int shift = 0; shift < 24; shift += 8) {
        const double part = color >> shift & 255;
        // A negative tint darkens towards 0 and a positive one lightens towards 255. For a channel
        // of 100, -0.5 gives 50 and 0.5 gives 100 + 155 * 0.5 = 177 after truncation.
        tinted |= static_cast<Color>(tint < 0 ? part * (1 + tint) : part + (255 - part) * tint) << shift;
    }
    return tinted;
}

Font XlsxReader::ReadFont(XmlReader &xml) const
{
    Font font;
    xml.Children([&] {
        const std::string_view name = xml.Name();
        // An element without "val" means on, hence the default of true here and for italic and
        // strikeout.
        if (name == "b")
            font.bold = xml.Flag("val", true);
        else if (name == "i")
            font.italic = xml.Flag("val", true);
        else if (name == "strike")
            font.strikeout = xml.Flag("val", true);
        else if (name == "sz")
            font.points = std::clamp(xml.Real("val", font.points), 1.0, 409.0);
        else if (name == "color")
            font.color = TakeColor(xml);
        else if (name == "name")
            font.name = QString::fromStdString(std::string(xml.Attribute("val")));
        else if (name == "u") {
            const std::string_view kind = xml.Attribute("val");
            // A "u" element without "val" means a single underline, which is the last case.
            font.underline = kind == "none"  ? 0
                : kind == "double"           ? 2
                : kind == "singleAccounting" ? 33
                : kind == "doubleAccounting" ? 34
                                             : 1;
        }
    });
    return font;
}

Fill XlsxReader::ReadFill(XmlReader &xml) const
{
    Fill fill;
    xml.Children([&] {
        if (xml.Name() != "patternFill")
            return;
        fill.pattern = Words::NumberOf(Words::Patterns, xml.Attribute("patternType"));
        // Any child that isn't the foreground colour is taken as the background.
        xml.Children([&] { (xml.Name() == "fgColor" ? fill.foreground : fill.background) = TakeColor(xml); });
    });
    return fill;
}

std::array<Border, 4> XlsxReader::ReadBorders(XmlReader &xml) const
{
    std::array<Border, 4> borders;
    xml.Children([&] {
        const std::string_view name = xml.Name();
        // "start" and "end" are treated as left and right. Other children, such as diagonals, give
        // -1 and are skipped.
        const int side = name == "left" || name == "start" ? Left
            : name == "right" || name == "end"             ? Right
            : name == "top"                                ? Top
            : name == "bottom"                             ? Bottom
                                                           : -1;
        if (side < 0)
            return;
        Border &border = borders[static_cast<size_t>(side)];
        border.line = Words::NumberOf(Words::Lines, xml.Attribute("style"));
        xml.Children([&] { border.color = TakeColor(xml); });
        // A side without a line drops its colour, so it comes out the same whatever colour the
        // file gives.
        if (!border.line)
            border.color = 0;
    });
    return borders;
}

// A place out of range gives a default value instead of an error: a plain font, an empty fill or,
// for style numbers, 0.
template <class T>
static T At(const std::vector<T> &items, int place)
{
    return place >= 0 && place < static_cast<int>(items.size()) ? items[static_cast<size_t>(place)] : T();
}

Style XlsxReader::ReadStyle(XmlReader &xml)
{
    Style style;
    const int format = xml.Number("numFmtId");
    // A format defined in the file wins over the built-in one with the same number.
    const auto own = m_formats.find(format);
    style.format = own != m_formats.end() ? own->second : NumberFormat::Builtin(format);
    style.font = At(m_fonts, xml.Number("fontId"));
    style.fill = At(m_fills, xml.Number("fillId"));
    style.borders = At(m_borders, xml.Number("borderId"));
    xml.Children([&] {
        if (xml.Name() == "alignment") {
            style.horizontal = Words::NumberOf(Words::Horizontal, xml.Attribute("horizontal"));
            // Without a "vertical" attribute the value is 2.
            style.vertical = Words::NumberOf(Words::Vertical, xml.Attribute("vertical"), 2);
            style.rotation = static_cast<quint8>(xml.Number("textRotation"));
            style.indent = static_cast<quint8>(std::clamp(xml.Number("indent"), 0, 15));
            style.wrap = xml.Flag("wrapText");
            style.shrink = xml.Flag("shrinkToFit");
        } else if (xml.Name() == "protection") {
            // A protection element without "locked" still means locked; without the element the
            // default of Style stands.
            style.locked = xml.Flag("locked", true);
            style.hidden = xml.Flag("hidden");
        }
    });
    return style;
}

// Works in a single pass: entries of cellXfs are resolved against the formats, fonts, fills and
// borders gathered so far, so those lists must come earlier in the part.
void XlsxReader::ReadStyles(const std::string &part)
{
    if (part.empty())
        return;
    XmlReader xml = m_package.Open(part);
    xml.Children([&] {
        xml.Children([&] {
            // The list's name is copied because inside Children the reader's current name is that
            // of the entry.
            const std::string list(xml.Name());
            xml.Children([&] {
                if (list == "numFmts") {
                    const int number = xml.Number("numFmtId");
                    m_formats[number] = QString::fromStdString(std::string(xml.Attribute("formatCode")));
                } else if (list == "fonts") {
                    m_fonts.push_back(ReadFont(xml));
                } else if (list == "fills") {
                    m_fills.push_back(ReadFill(xml));
                } else if (list == "borders") {
                    m_borders.push_back(ReadBorders(xml));
                } else if (list == "cellXfs") {
                    const Style style = ReadStyle(xml);
                    // The first entry is the style of cells that name none, so it becomes the
                    // workbook's default before it is added.
                    if (m_styles.empty())
                        m_book->styles.SetDefault(style);
                    // Kept by position, as this place is the number that cells, rows and columns
                    // use; the value is the workbook's own style number.
                    m_styles.push_back(m_book->styles.Add(style));
                }
            });
        });
    });
}

quint16 XlsxReader::StyleOf(XmlReader &xml, std::string_view attribute)
{
    return At(m_styles, xml.Number(attribute));
}

void XlsxReader::ReadSheet(const std::string &part)
{
    // Shared formula numbers and the row order hold for one sheet only. The counts m_cells and
    // m_sharedText are not reset here, so their limits cover all sheets together.
    m_shared.clear();
    m_nextRow = 0;
    XmlReader xml = m_package.Open(part);
    xml.Children([&] { xml.Children([&] { ReadSheetPart(xml); }); });
}

// "B3" or "B3:D9".
static bool ReadArea(std::string_view text, Area &area)
{
    const QString formula = QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
    // Only the first token is looked at. The area is written even when the result is false, so
    // callers must check the result before using it.
    const Token token = Tokenizer(formula).Next();
    area = token.reference.area;
    return token.kind == Token::Reference;
}

void XlsxReader::ReadSheetPart(XmlReader &xml)
{
    const std::string_view name = xml.Name();
    PageSetup &page = m_sheet->page;
    if (name == "sheetData") {
        xml.Children([&] { ReadRow(xml); });
    } else if (name == "cols") {
        xml.Children([&] { ReadColumns(xml); });
    } else if (name == "mergeCells") {
        xml.Children([&] {
            Area area;
            // A merge whose area can't be read is skipped without failing the file.
            if (ReadArea(xml.Attribute("ref"), area))
                m_sheet->merges.push_back(area);
        });
    } else if (name == "dataValidations") {
        xml.Children([&] { ReadValidation(xml); });
    } else if (name == "extLst") {
        // Rules whose choices stand on another sheet.
        xml.Children([&] {
            xml.Children([&] {
                if (xml.Name() == "dataValidations")
                    xml.Children([&] { ReadValidation(xml); });
            });
        });
    } else if (name == "sheetPr") {
        xml.Children([&] {
            if (xml.Name() == "pageSetUpPr")
                page.fit = xml.Flag("fitToPage");
        });
    } else if (name == "sheetViews") {
        xml.Children([&] { ReadView(xml); });
    } else if (name == "sheetFormatPr") {
        m_sheet->defaultWidth = std::clamp(xml.Real("defaultColWidth", m_sheet->defaultWidth), 0.0, 255.0);
        // Heights are stored in twentieths of a point: 15 becomes 300, and the largest, 409,
        // becomes 8180, well within quint16.
        if (xml.Flag("customHeight"))
            m_sheet->defaultHeight = static_cast<quint16>(std::clamp(xml.Real("defaultRowHeight", 0), 0.0, 409.0) * 20);
    } else if (name == "rowBreaks") {
        xml.Children([&] { page.rowBreaks.push_back(xml.Number("id")); });
    } else {
        // All other elements go on to ReadPageSetup, which ignores the names it doesn't know.
        ReadPageSetup(xml);
    }
}

void XlsxReader::ReadPageSetup(XmlReader &xml)
{
    const std::string_view name = xml.Name();
    PageSetup &page = m_sheet->page;
    if (name == "pageMargins") {
        // A margin missing from the file keeps the value already in the page setup.
        page.left = xml.Real("left", page.left);
        page.right = xml.Real("right", page.right);
        page.top = xml.Real("top", page.top);
        page.bottom = xml.Real("bottom", page.bottom);
        page.header = xml.Real("header", page.header);
        page.footer = xml.Real("footer", page.footer);
    } else if (name == "pageSetup") {
        page.paper = xml.Number("paperSize", page.paper);
        page.scale = xml.Number("scale", page.scale);
        page.fitWidth = xml.Number("fitToWidth", 1);
        page.fitHeight = xml.Number("fitToHeight", 1);
        page.landscape = xml.Attribute("orientation") == "landscape";
    } else if (name == "printOptions") {
        page.centreHorizontally = xml.Flag("horizontalCentered");
        page.centreVertically = xml.Flag("verticalCentered");
        page.gridLines = xml.Flag("gridLines");
        page.headings = xml.Flag("headings");
    } else if (name == "headerFooter") {
        xml.Children([&] {
            if (xml.Name() == "oddHeader")
                page.headerText = QString::fromStdString(xml.Text());
            else if (xml.Name() == "oddFooter")
                page.footerText = QString::fromStdString(xml.Text());
        });
    }
}

void XlsxReader::ReadView(XmlReader &xml)
{
    m_sheet->gridLines = xml.Flag("showGridLines", true);
    xml.Children([&] {
        // Accepts "frozen" and "frozenSplit". A pane that is merely split gives its position as a
        // distance, not as a count of rows or columns.
        if (xml.Name() != "pane" || !xml.Attribute("state").starts_with("frozen"))
            return;
        // The upper limit leaves at least one column unfrozen, and likewise one row below.
        m_sheet->frozenColumns = std::clamp(static_cast<int>(xml.Real("xSplit", 0)), 0, ColumnLimit - 1);
        m_sheet->frozenRows = std::clamp(static_cast<int>(xml.Real("ySplit", 0)), 0, RowLimit - 1);
    });
}

void XlsxReader::ReadColumns(XmlReader &xml)
{
    Columns columns;
    // The file counts columns from 1 with both ends included, so min 2 and max 4 become 1 to 3.
    columns.first = xml.Number("min", 1) - 1;
    columns.last = std::min(xml.Number("max", 1), ColumnLimit) - 1;
    columns.width = std::clamp(xml.Real("width", m_sheet->defaultWidth), 0.0, 255.0);
    columns.style = StyleOf(xml, "style");
    columns.hidden = xml.Flag("hidden");
    // Keeps m_sheet->columns rising and free of overlaps. An empty range, or one that starts at or
    // before the end of the last, is dropped.
    if (columns.first >= 0 && columns.first <= columns.last
        && (m_sheet->columns.empty() || m_sheet->columns.back().last < columns.first))
        m_sheet->columns.push_back(columns);
}

void XlsxReader::ReadRow(XmlReader &xml)
{
    // m_nextRow is the lowest row, counted from 0, that may come next; a row without "r" takes it.
    // After row 3 it is 3, so r="5" gives index 4 and leaves row 4 out.
    const int index = xml.Number("r", m_nextRow + 1) - 1;
    // Rows must rise strictly, so a repeated or earlier row counts as damage.
    if (index < m_nextRow || index >= RowLimit)
        throw DamagedFile();
    m_nextRow = index + 1;
    // Rows count towards the same limit as cells, so a file full of empty rows is stopped too.
    if (++m_cells > MostCells)
        throw LargeFile();
    // Checked before the row is added, so a sheet never holds more than MostRows from here.
    if (m_sheet->rows.size() >= LongSheet::MostRows)
        throw LongSheet();
    Row &row = m_sheet->TakeRow(index);
    if (xml.Flag("customHeight"))
        row.height = static_cast<quint16>(std::clamp(xml.Real("ht", 0), 0.0, 409.0) * 20);
    row.hidden = xml.Flag("hidden");
    row.group = std::clamp(xml.Number("outlineLevel"), 0, 7);
    if (xml.Flag("customFormat"))
        row.style = StyleOf(xml, "s");
    // The expected column starts again at 0 in each row; ReadCell moves it on.
    int next = 0;
    xml.Children([&] { ReadCell(xml, row, next); });
}

void XlsxReader::ReadCell(XmlReader &xml, Row &row, int &next)
{
    int column = 0;
    for (const char c : xml.Attribute("r")) {
        // Stops at the first digit, and also once the number passes ColumnLimit, so a long run of
        // letters can't overflow it.
        if (c < 'A' || c > 'Z' || column > ColumnLimit)
            break;
        // Letters are digits in base 26 with A as 1: "AB12" gives 1, then 1 * 26 + 2 = 28, which
        // is index 27. Zero is left to mean that no letters were found.
        column = column * 26 + c - 'A' + 1;
    }
    column = column ? column - 1 : next;
    // Like rows, the cells of a row must rise strictly.
    if (column < next || column >= ColumnLimit)
        throw DamagedFile();
    if (++m_cells > MostCells)
        throw LargeFile();
    next = column + 1;
    Cell &cell = Sheet::TakeCell(row, column);
    cell.style = StyleOf(xml, "s");
    char type[12] = {};
    // Copied out before the children are read. At most 11 characters fit, and the zeroed array
    // keeps a closing zero; the longest type compared in ReadValue has 3.
    xml.Attribute("t").copy(type, sizeof(type) - 1);
    QString formula;
    Value value;
    bool hasResult = std::string_view(type) == "str"; // an empty text may have no more than this
    xml.Children([&] {
        if (xml.Name() == "v") {
            const std::string &text = xml.Text();
            hasResult = hasResult || !text.empty();
            value = ReadValue(type, text);
        } else if (xml.Name() == "is") {
            TakeRichText(xml, m_text);
            value = TextValue(m_book->texts.Add(m_text));
        } else if (xml.Name() == "f") {
            formula = TakeFormula(xml, column, row.index);
        }
    });
    // Done after all children, so the order of formula and result doesn't matter. Without a
    // formula the result is stored as a plain value.
    cell.Set(formula.isEmpty() ? value : m_book->FormulaValue(formula, m_number, value));
    // A formula without a result is marked None. One with a result is marked Doubtful if the
    // workbook asks for full calculation on load, which ReadBook noted in m_isStale.
    if (cell.kind == Kind::Formula && (!hasResult || m_isStale))
        m_book->formulas[cell.index].stored = hasResult ? Formula::Stored::Doubtful : Formula::Stored::None;
}

Value XlsxReader::TextValue(quint32 index) const
{
    Value value;
    // An empty text becomes a default Value, not a text cell.
    if (!m_book->texts.At(index).empty()) {
        value.index = index;
        value.kind = Kind::Text;
    }
    return value;
}

Value XlsxReader::ReadValue(std::string_view type, const std::string &text)
{
    Value value;
    if (text.empty())
        return value;
    if (type == "s") {
        const auto index = static_cast<size_t>(RealOf(text, -1));
        // The number is a place in the file's shared list; m_texts turns it into the workbook's
        // number.
        if (index >= m_texts.size())
            throw DamagedFile();
        return TextValue(m_texts[index]);
    } else if (type == "str") {
        m_text.clear();
        AppendUnescaped(m_text, text);
        return TextValue(m_book->texts.Add(m_text));
    } else if (type == "b") {
        value.number = text == "1" || text == "true";
        value.kind = Kind::Boolean;
    } else if (type == "e") {
        value.number = ErrorCodeOf(QString::fromStdString(text));
        value.kind = Kind::Error;
    } else if (type == "d") {
        const QDateTime when = QDateTime::fromString(QString::fromStdString(text), Qt::ISODate);
        // A date that can't be read is kept as text instead of being lost.
        if (!when.isValid())
            return ReadValue("str", text);
        // The time becomes a fraction of the day: noon is 43,200,000 ms / 86,400,000 = 0.5. The
        // day number depends on from1904, set earlier by ReadBook.
        return NumberValue(DaysOf(when.date(), m_book->from1904) + when.time().msecsSinceStartOfDay() / 86400000.0);
    } else {
        // A missing or unknown type is read as a number.
        return NumberValue(RealOf(text));
    }
    return value;
}

QString XlsxReader::TakeFormula(XmlReader &xml, int column, int row)
{
    const std::string type(xml.Attribute("t"));
    const int number = xml.Number("si", -1);
    const QString text = QString::fromStdString(xml.Text());
    // An empty formula makes ReadCell keep just the stored result for these kinds.
    if (type == "array" || type == "dataTable")
        return {};
    if (type != "shared")
        return text;
    if (!text.isEmpty()) {
        // The cell that carries the text is remembered with its place, since the cells that follow
        // give only the number and need the offset from it.
        m_shared[number] = {text, column, row};
        return text;
    }
    const auto shared = m_shared.find(number);
    // The running sum limits how much text a few long shared formulas can grow into. Past the
    // limit, or with an unknown number, the cell keeps its stored result without a formula.
    if (shared == m_shared.end() || (m_sharedText += shared->second.text.size()) > MostSharedText)
        return {};
    // If the text stands in C2, a cell in C5 gets it moved by 0 columns and 3 rows.
    return CopiedFormula(shared->second.text, column - shared->second.column, row - shared->second.row);
}

void XlsxReader::ReadValidation(XmlReader &xml)
{
    Validation validation;
    const auto text = [&](std::string_view name) {
        std::string decoded;
        // These attributes may hold escapes too, so they are decoded like cell texts.
        AppendUnescaped(decoded, std::string(xml.Attribute(name)));
        return QString::fromStdString(decoded);
    };
    validation.type = Words::NumberOf(Words::Validations, xml.Attribute("type"));
    validation.comparison = Words::NumberOf(Words::Comparisons, xml.Attribute("operator"));
    validation.severity = Words::NumberOf(Words::Severities, xml.Attribute("errorStyle"));
    validation.allowBlank = xml.Flag("allowBlank");
    validation.hideArrow = xml.Flag("showDropDown"); // it says the opposite of its name
    validation.showPrompt = xml.Flag("showInputMessage");
    validation.showError = xml.Flag("showErrorMessage");
    validation.promptTitle = text("promptTitle");
    validation.prompt = text("prompt");
    validation.errorTitle = text("errorTitle");
    validation.error = text("error");
    std::string areas(xml.Attribute("sqref"));
    xml.Children([&] {
        const std::string name(xml.Name());
        const std::string &content = xml.Text();
        // Rules in the extension list give their areas in a child element, which replaces the
        // attribute. Any child other than "sqref" and "formula1" is taken as the second formula.
        if (name == "sqref")
            areas = content;
        else
            (name == "formula1" ? validation.formula1 : validation.formula2) =
                QString::fromStdString(content).trimmed();
    });
    // Areas are separated by spaces: "B3 D1:D9" gives two. Unreadable ones are skipped.
    for (const QString &part : QString::fromStdString(areas).split(' ', Qt::SkipEmptyParts)) {
        Area area;
        if (ReadArea(part.toStdString(), area))
            validation.areas.push_back(area);
    }
    // A rule needs at least one readable area and a first formula to be kept.
    if (!validation.areas.empty() && !validation.formula1.isEmpty())
        m_sheet->validations.push_back(validation);
}

} // namespace Book
