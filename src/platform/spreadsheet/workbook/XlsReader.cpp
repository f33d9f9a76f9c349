#include "XlsReader.h"

#include "Calculator.h"
#include "XlsRecords.h"

#include <algorithm>
#include <bit>

namespace Book {

static constexpr int Version8 = 0x0600;
static constexpr qint64 MostRows = 25'000'000; // made while reading: one cell far down makes all above it
static constexpr size_t MostStyles = 65536;

std::unique_ptr<Workbook> XlsReader::Read()
{
    m_book = std::make_unique<Workbook>();
    m_palette.assign(StandardPalette.begin(), StandardPalette.end());
    ReadGlobals();
    for (size_t i = 0; i < m_positions.size(); ++i) {
        if (m_sheetOf[i] < 0)
            continue;
        m_number = m_sheetOf[i];
        m_sheet = m_book->sheets[static_cast<size_t>(m_number)].get();
        ReadSheet(m_positions[i]);
    }
    if (m_book->sheets.empty())
        throw DamagedFile();
    // An empty text looks like no result. A program that stores no other has stored none.
    for (Formula &formula : m_book->formulas) {
        if (!m_hasResults)
            formula.stored = Formula::Stored::None;
    }
    Calculator(*m_book).Complete(true);
    return std::move(m_book);
}

void XlsReader::ReadGlobals()
{
    if (!m_stream.Next() || m_stream.Id() != xrBegin)
        throw DamagedFile();
    if (m_stream.Get<quint16>() != Version8)
        throw OldFile();
    while (m_stream.Next() && m_stream.Id() != xrEnd)
        ReadGlobal();
    if (m_stream.Id() != xrEnd)
        throw DamagedFile();
    MakeStyles();
    MakeNames();
}

void XlsReader::ReadGlobal()
{
    switch (m_stream.Id()) {
    case xrFilePassword:
        throw EncryptedFile();
    case xrSheet:
        ReadSheetEntry();
        break;
    case xrFont:
        ReadFont();
        break;
    case xrNumberFormat:
        ReadFormat();
        break;
    case xrFormat:
        if (m_rawStyles.size() == MostStyles)
            throw DamagedFile();
        m_rawStyles.push_back(m_stream.Take(20));
        break;
    case xrPalette:
        ReadPalette();
        break;
    case xrTexts:
        ReadTexts();
        break;
    case xrExternSheet:
        ReadExternSheets();
        break;
    case xrName:
        ReadName();
        break;
    case xrFrom1904:
        m_book->from1904 = m_stream.Get<quint16>();
        break;
    case xrSupBook:
        m_stream.Skip(2);
        m_ownBooks.push_back(m_stream.Left() == 2 && m_stream.Get<quint16>() == 0x0401);
        break;
    case xrWindow1:
        m_stream.Skip(10);
        m_book->active = m_stream.Get<quint16>();
        break;
    default:
        break;
    }
}

void XlsReader::ReadSheetEntry()
{
    m_positions.push_back(m_stream.Get<quint32>());
    const int visibility = m_stream.Get<quint8>() & 3;
    const bool hasCells = m_stream.Get<quint8>() == 0;
    const int length = m_stream.Get<quint8>();
    const QString name = QString::fromStdString(m_stream.Text(length));
    m_sheetOf.push_back(hasCells ? static_cast<int>(m_book->sheets.size()) : -1);
    if (hasCells)
        m_book->AddSheet(name).visibility = static_cast<Visibility>(std::min(visibility, 2));
}

void XlsReader::ReadFont()
{
    Font font;
    font.points = m_stream.Get<quint16>() / 20.0;
    const int options = m_stream.Get<quint16>();
    font.italic = options & 2;
    font.strikeout = options & 8;
    font.color = m_stream.Get<quint16>(); // its number until the palette is known
    font.bold = m_stream.Get<quint16>() >= 600;
    m_stream.Skip(2);
    font.underline = m_stream.Get<quint8>();
    m_stream.Skip(3);
    const int length = m_stream.Get<quint8>();
    font.name = QString::fromStdString(m_stream.Text(length));
    m_fonts.push_back(font);
    if (m_fonts.size() == 4)
        m_fonts.push_back(font); // number 4 is left out in all files
}

void XlsReader::ReadFormat()
{
    const int number = m_stream.Get<quint16>();
    const int length = m_stream.Get<quint16>();
    m_formats.insert(number, QString::fromStdString(m_stream.Text(length)));
}

void XlsReader::ReadPalette()
{
    const size_t count = std::min<size_t>(m_stream.Get<quint16>(), m_palette.size());
    for (size_t i = 0; i < count; ++i) {
        const quint32 bytes = m_stream.Get<quint32>();
        m_palette[i] = 0xFF000000 | (bytes & 0xFF) << 16 | (bytes & 0xFF00) | (bytes >> 16 & 0xFF);
    }
}

Color XlsReader::ColorOf(int number) const
{
    const int place = number < FirstPaletteColor ? number : number - FirstPaletteColor;
    return place < static_cast<int>(m_palette.size()) ? m_palette[static_cast<size_t>(place)] : 0;
}

void XlsReader::ReadTexts()
{
    m_stream.Skip(4);
    const quint32 count = m_stream.Get<quint32>();
    for (quint32 i = 0; i < count; ++i) {
        const int length = m_stream.Get<quint16>();
        m_texts.push_back(m_book->texts.Add(m_stream.Text(length)));
    }
}

void XlsReader::ReadExternSheets()
{
    const int count = m_stream.Get<quint16>();
    for (int i = 0; i < count; ++i) {
        auto &entry = m_externSheets.emplace_back();
        for (quint16 &number : entry)
            number = m_stream.Get<quint16>();
    }
}

void XlsReader::ReadName()
{
    const int options = m_stream.Get<quint16>();
    m_stream.Skip(1);
    const int length = m_stream.Get<quint8>();
    const int size = m_stream.Get<quint16>();
    m_stream.Skip(2);
    const int sheet = m_stream.Get<quint16>();
    m_stream.Skip(4);
    RawName raw;
    raw.name.name = QString::fromStdString(m_stream.Text(length));
    raw.name.hidden = options & 1;
    raw.name.sheet = sheet - 1;
    if (options & 0x20) {
        const int kind = raw.name.name.isEmpty() ? 0 : raw.name.name[0].unicode();
        raw.name.name = kind == 6 ? QStringLiteral("Print_Area")
            : kind == 7           ? QStringLiteral("Print_Titles")
                                  : QString();
    }
    raw.steps = m_stream.Take(size);
    m_rawNames.push_back(raw);
}

void XlsReader::MakeNames()
{
    for (const auto &[book, first, last] : m_externSheets) {
        const bool own = book < m_ownBooks.size() && m_ownBooks[book] && first == last && first < m_sheetOf.size();
        const int sheet = own ? m_sheetOf[first] : -1;
        m_names.sheets += sheet < 0 ? QString() : m_book->sheets[static_cast<size_t>(sheet)]->name;
    }
    for (const RawName &raw : m_rawNames)
        m_names.names += raw.name.name;
    for (RawName &raw : m_rawNames) {
        raw.name.formula = FormulaText(raw.steps, m_names);
        const auto entry = static_cast<size_t>(raw.name.sheet);
        if (raw.name.sheet >= 0)
            raw.name.sheet = entry < m_sheetOf.size() ? m_sheetOf[entry] : -1;
        if (!raw.name.name.isEmpty() && !raw.name.formula.isEmpty())
            m_book->names.push_back(raw.name);
    }
    const auto active = static_cast<size_t>(m_book->active);
    m_book->active = active < m_sheetOf.size() ? std::max(0, m_sheetOf[active]) : 0;
}

void XlsReader::MakeStyles()
{
    const auto color = [this](quint32 number) { return ColorOf(static_cast<int>(number & 0x7F)); };
    std::vector<Style> styles;
    size_t first = m_rawStyles.size(); // of those that cells may have
    for (const QByteArray &raw : m_rawStyles) {
        const auto at = [&]<class T>(T, int place) { return qFromLittleEndian<T>(raw.constData() + place); };
        Style style;
        const size_t font = at(quint16(), 0);
        if (font < m_fonts.size()) {
            style.font = m_fonts[font];
            style.font.color = ColorOf(static_cast<int>(m_fonts[font].color));
        }
        const int format = at(quint16(), 2);
        style.format = m_formats.value(format, NumberFormat::Builtin(format));
        const int protection = at(quint16(), 4);
        style.locked = protection & 1;
        style.hidden = protection & 2;
        const int alignment = at(quint8(), 6);
        style.horizontal = alignment & 7;
        style.wrap = alignment & 8;
        style.vertical = static_cast<quint8>(std::min(alignment >> 4 & 7, 4));
        style.rotation = at(quint8(), 7);
        style.indent = at(quint8(), 8) & 15;
        style.shrink = at(quint8(), 8) & 16;
        const quint32 lines = at(quint32(), 10);
        const quint32 more = at(quint32(), 14);
        const quint32 fill = at(quint16(), 18);
        const quint32 colors[] = {lines >> 16, lines >> 23, more, more >> 7};
        for (unsigned side = 0; side < 4; ++side) {
            style.borders[side].line = lines >> (side * 4) & 15;
            style.borders[side].color = style.borders[side].line ? color(colors[side]) : 0;
        }
        style.fill.pattern = static_cast<quint8>(more >> 26);
        if (style.fill.pattern) {
            style.fill.foreground = color(fill);
            style.fill.background = color(fill >> 7);
        }
        if (!(protection & 4))
            first = std::min(first, styles.size());
        styles.push_back(style);
    }
    if (first < styles.size())
        m_book->styles.SetDefault(styles[first]);
    for (const Style &style : styles)
        m_styles.push_back(m_book->styles.Add(style));
}

void XlsReader::ReadSheet(qsizetype position)
{
    m_stream.Seek(position);
    if (!m_stream.Next() || m_stream.Id() != xrBegin)
        throw DamagedFile();
    m_textFormula = {-1, -1};
    m_frozen = false;
    m_shared.clear();
    m_sharedUses.clear();
    int depth = 1; // charts on the sheet have a beginning and an end of their own
    while (depth && m_stream.Next()) {
        if (m_stream.Id() == xrBegin)
            ++depth;
        else if (m_stream.Id() == xrEnd)
            --depth;
        else if (depth == 1 && !ReadCells())
            ReadSheetSetting();
    }
    // Sheets that lie one in the other would be read again and again.
    m_walked += m_stream.Position() - position;
    if (depth || m_walked > m_stream.Size())
        throw DamagedFile();
    MakeSharedFormulas();
    std::erase_if(m_sheet->rows,
                  [](const Row &row) { return row.cells.empty() && !row.height && !row.style && !row.hidden; });
    m_sheet->rows.shrink_to_fit();
}

quint16 XlsReader::TakeStyle()
{
    const size_t style = m_stream.Get<quint16>();
    return style < m_styles.size() ? m_styles[style] : quint16(0);
}

// Rows may come in any order: all up to the last one are made, the unused go at the end.
Row &XlsReader::TakeRow(int row)
{
    std::vector<Row> &rows = m_sheet->rows;
    for (int index = static_cast<int>(rows.size()); index <= row; ++index) {
        if (++m_rows > MostRows)
            throw LargeFile();
        rows.emplace_back().index = index;
    }
    return rows[static_cast<size_t>(row)];
}

Cell &XlsReader::NewCell(int row)
{
    if (++m_cells > MostCells)
        throw LargeFile();
    const int column = m_stream.Get<quint16>() & 0xFF;
    return Sheet::TakeCell(TakeRow(row), column);
}

// A number in four bytes: whole or the upper half of a floating one, perhaps in hundredths.
static double ShortNumber(quint32 bytes)
{
    const double number =
        bytes & 2 ? static_cast<qint32>(bytes) >> 2 : std::bit_cast<double>(quint64(bytes & ~3U) << 32);
    return bytes & 1 ? number / 100 : number;
}

bool XlsReader::ReadCells()
{
    const quint16 id = m_stream.Id();
    if (id == xrFormulaText) {
        ReadFormulaText();
        return true;
    }
    if (id == xrSharedFormula) {
        ReadSharedFormula();
        return true;
    }
    if (id != xrTextOf && id != xrNumber && id != xrShortNumber && id != xrNumbers && id != xrBlank && id != xrBlanks
        && id != xrBoolean && id != xrText && id != xrRichText && id != xrFormula)
        return false;
    const int row = m_stream.Get<quint16>();
    if (id == xrFormula) {
        ReadFormula(row);
        return true;
    }
    if (id == xrNumbers || id == xrBlanks) {
        const int first = m_stream.Get<quint16>();
        for (int column = first; column < 256 && m_stream.Left() > 2; ++column) {
            if (++m_cells > MostCells)
                throw LargeFile();
            Cell &cell = Sheet::TakeCell(TakeRow(row), column);
            cell.style = TakeStyle();
            cell.Set(id == xrNumbers ? NumberValue(ShortNumber(m_stream.Get<quint32>())) : Value());
        }
        return true;
    }
    Cell &cell = NewCell(row);
    cell.style = TakeStyle();
    Value value;
    if (id == xrTextOf) {
        const size_t text = m_stream.Get<quint32>();
        if (text >= m_texts.size())
            throw DamagedFile();
        if (!m_book->texts.At(m_texts[text]).empty()) {
            value.index = m_texts[text];
            value.kind = Kind::Text;
        }
    } else if (id == xrNumber) {
        value = NumberValue(m_stream.Get<double>());
    } else if (id == xrShortNumber) {
        value = NumberValue(ShortNumber(m_stream.Get<quint32>()));
    } else if (id == xrBoolean) {
        const double number = m_stream.Get<quint8>();
        value = NumberValue(number, m_stream.Get<quint8>() ? Kind::Error : Kind::Boolean);
    } else if (id != xrBlank) {
        const int length = m_stream.Get<quint16>();
        value = m_book->TextValue(QString::fromStdString(m_stream.Text(length)));
    }
    cell.Set(value);
    return true;
}

void XlsReader::ReadFormula(int row)
{
    Cell &cell = NewCell(row);
    cell.style = TakeStyle();
    const quint64 bytes = m_stream.Get<quint64>();
    const bool isStale = m_stream.Get<quint16>() & 3; // to be worked out on opening
    m_stream.Skip(4);
    const int size = m_stream.Get<quint16>();
    const QByteArray steps = m_stream.Take(size);
    Value result = NumberValue(std::bit_cast<double>(bytes));
    const int kind = bytes & 0xFF;
    if (bytes >> 48 == 0xFFFF)
        result = kind == 1 ? NumberValue(bytes >> 16 & 0xFF, Kind::Boolean)
            : kind == 2    ? NumberValue(bytes >> 16 & 0xFF, Kind::Error)
                           : Value();
    const bool hasNone = bytes == 0xFFFF000000000003; // or an empty text
    m_hasResults = m_hasResults || !hasNone;
    const int column = cell.column;
    m_textFormula = bytes >> 48 == 0xFFFF && kind == 0 ? Place{column, row} : Place{-1, -1};
    if (steps.size() == 5 && steps[0] == 1) {
        m_sharedUses.push_back(
            {{column, row},
             {qFromLittleEndian<quint16>(steps.constData() + 3), qFromLittleEndian<quint16>(steps.constData() + 1)}});
        cell.Set(result);
        return;
    }
    const QString text = FormulaText(steps, m_names, column, row);
    cell.Set(text.isEmpty() ? result : m_book->FormulaValue(text, m_number, result));
    if (cell.kind == Kind::Formula && ((isStale && bytes == 0) || hasNone))
        m_book->formulas[cell.index].stored = Formula::Stored::Doubtful;
}

void XlsReader::ReadFormulaText()
{
    const int length = m_stream.Get<quint16>();
    const Value text = m_book->TextValue(QString::fromStdString(m_stream.Text(length)));
    if (m_textFormula.row < 0)
        return;
    Cell &cell = m_sheet->Take(m_textFormula.column, m_textFormula.row);
    if (cell.kind == Kind::Formula)
        m_book->formulas[cell.index].result = text;
    else
        cell.Set(text);
    m_textFormula = {-1, -1};
}

void XlsReader::ReadSharedFormula()
{
    const int row = m_stream.Get<quint16>();
    m_stream.Skip(2);
    const int column = m_stream.Get<quint8>();
    m_stream.Skip(3);
    const int size = m_stream.Get<quint16>();
    m_shared[{column, row}] = m_stream.Take(size);
    if (!m_sharedUses.empty())
        m_shared[m_sharedUses.back().owner] = m_shared[{column, row}];
}

void XlsReader::MakeSharedFormulas()
{
    for (const SharedUse &use : m_sharedUses) {
        const auto steps = m_shared.find(use.owner);
        if (steps == m_shared.end() || m_sharedText > MostSharedText)
            continue;
        const QString text = FormulaText(steps->second, m_names, use.cell.column, use.cell.row);
        m_sharedText += text.size() + steps->second.size();
        Cell &cell = m_sheet->Take(use.cell.column, use.cell.row);
        if (!text.isEmpty() && cell.kind != Kind::Formula)
            cell.Set(m_book->FormulaValue(text, m_number, cell.Value()));
    }
}

void XlsReader::ReadRow()
{
    Row &row = TakeRow(m_stream.Get<quint16>());
    m_stream.Skip(4);
    const int height = m_stream.Get<quint16>() & 0x7FFF;
    m_stream.Skip(4);
    const int options = m_stream.Get<quint16>();
    const quint16 style = static_cast<quint16>(m_stream.Get<quint16>() & 0xFFF);
    row.height = static_cast<quint16>(options & 0x40 ? height : 0);
    row.hidden = options & 0x20;
    row.group = options & 7;
    if (options & 0x80 && style < m_styles.size())
        row.style = m_styles[style];
}

void XlsReader::ReadColumns()
{
    Columns columns;
    columns.first = m_stream.Get<quint16>();
    columns.last = std::min<int>(m_stream.Get<quint16>(), 255);
    columns.width = m_stream.Get<quint16>() / 256.0;
    columns.style = TakeStyle();
    columns.hidden = m_stream.Get<quint16>() & 1;
    if (columns.first <= columns.last && (m_sheet->columns.empty() || m_sheet->columns.back().last < columns.first))
        m_sheet->columns.push_back(columns);
}

std::vector<Area> XlsReader::TakeAreas()
{
    std::vector<Area> areas(m_stream.Get<quint16>());
    for (Area &area : areas) {
        area.firstRow = m_stream.Get<quint16>();
        area.lastRow = m_stream.Get<quint16>();
        area.firstColumn = m_stream.Get<quint16>();
        area.lastColumn = m_stream.Get<quint16>();
    }
    std::erase_if(areas,
                  [](const Area &area) { return area.firstRow > area.lastRow || area.firstColumn > area.lastColumn; });
    return areas;
}

QString XlsReader::TakeLongText()
{
    const int length = m_stream.Get<quint16>();
    return QString::fromStdString(m_stream.Text(length));
}

void XlsReader::ReadValidation()
{
    Validation validation;
    const quint32 options = m_stream.Get<quint32>();
    validation.type = options & 15;
    validation.severity = options >> 4 & 7;
    validation.allowBlank = options & 0x100;
    validation.hideArrow = options & 0x200;
    validation.showPrompt = options & 0x40000;
    validation.showError = options & 0x80000;
    validation.comparison = options >> 20 & 15;
    for (QString *text : {&validation.promptTitle, &validation.errorTitle, &validation.prompt, &validation.error})
        *text = TakeLongText().remove(QChar(0));
    QByteArray steps[2];
    for (QByteArray &formula : steps) {
        const int size = m_stream.Get<quint16>();
        m_stream.Skip(2);
        formula = m_stream.Take(size);
    }
    validation.areas = TakeAreas();
    if (validation.areas.empty())
        return;
    const Area &first = validation.areas.front();
    validation.formula1 = FormulaText(steps[0], m_names, first.firstColumn, first.firstRow).replace(QChar(0), ',');
    validation.formula2 = FormulaText(steps[1], m_names, first.firstColumn, first.firstRow);
    if (!validation.formula1.isEmpty())
        m_sheet->validations.push_back(validation);
}

void XlsReader::ReadPageSetup()
{
    PageSetup &page = m_sheet->page;
    const int paper = m_stream.Get<quint16>();
    const int scale = m_stream.Get<quint16>();
    m_stream.Skip(2);
    page.fitWidth = m_stream.Get<quint16>();
    page.fitHeight = m_stream.Get<quint16>();
    const int options = m_stream.Get<quint16>();
    m_stream.Skip(4);
    page.header = m_stream.Get<double>();
    page.footer = m_stream.Get<double>();
    if (options & 4)
        return; // never set by anyone
    page.paper = paper;
    page.scale = scale;
    page.landscape = !(options & 2) && !(options & 0x40);
}

void XlsReader::ReadSheetSetting()
{
    PageSetup &page = m_sheet->page;
    switch (m_stream.Id()) {
    case xrRow:
        ReadRow();
        break;
    case xrColumns:
        ReadColumns();
        break;
    case xrMerges: {
        const std::vector<Area> areas = TakeAreas();
        m_sheet->merges.insert(m_sheet->merges.end(), areas.begin(), areas.end());
        break;
    }
    case xrValidation:
        ReadValidation();
        break;
    case xrPageSetup:
        ReadPageSetup();
        break;
    case xrHeader:
        page.headerText = m_stream.Left() ? TakeLongText() : QString();
        break;
    case xrFooter:
        page.footerText = m_stream.Left() ? TakeLongText() : QString();
        break;
    case xrLeftMargin:
        page.left = m_stream.Get<double>();
        break;
    case xrRightMargin:
        page.right = m_stream.Get<double>();
        break;
    case xrTopMargin:
        page.top = m_stream.Get<double>();
        break;
    case xrBottomMargin:
        page.bottom = m_stream.Get<double>();
        break;
    case xrCentreHorizontally:
        page.centreHorizontally = m_stream.Get<quint16>();
        break;
    case xrCentreVertically:
        page.centreVertically = m_stream.Get<quint16>();
        break;
    case xrPrintGridLines:
        page.gridLines = m_stream.Get<quint16>();
        break;
    case xrPrintHeadings:
        page.headings = m_stream.Get<quint16>();
        break;
    case xrSheetOptions:
        page.fit = m_stream.Get<quint16>() & 0x100;
        break;
    case xrRowBreaks:
        for (int i = m_stream.Get<quint16>(); i > 0; --i) {
            page.rowBreaks.push_back(m_stream.Get<quint16>());
            m_stream.Skip(4);
        }
        break;
    case xrDefaultWidth:
        m_sheet->defaultWidth = m_stream.Get<quint16>();
        break;
    case xrDefaultHeight: {
        const int options = m_stream.Get<quint16>();
        m_sheet->defaultHeight = options & 1 ? m_stream.Get<quint16>() : quint16(0);
        break;
    }
    case xrWindow2: {
        const int options = m_stream.Get<quint16>();
        m_sheet->gridLines = options & 2;
        m_frozen = options & 8;
        break;
    }
    case xrPane:
        if (m_frozen) {
            m_sheet->frozenColumns = m_stream.Get<quint16>();
            m_sheet->frozenRows = m_stream.Get<quint16>();
        }
        break;
    default:
        break;
    }
}

} // namespace Book
