#include "PrintLayout.h"

#include "RowHeights.h"

#include <QSet>

#include <algorithm>
#include <cmath>

namespace Book {

// The widest number of each column and format, since measuring every cell of a long list takes its time.
static void WidenForNumbers(const Workbook &book, Sheet &sheet)
{
    struct Extreme {
        const Cell *cell = nullptr;
        double size = -1;
    };
    QHash<quint32, Extreme> widest;
    for (const Row &row : sheet.rows) {
        for (const Cell &cell : row.cells) {
            const Value value = book.Result(cell);
            if (value.kind != Kind::Number)
                continue;
            Extreme &extreme = widest[quint32(cell.column) << 16 | cell.style];
            const double size = value.number < 0 ? -10 * value.number : value.number; // a sign takes a place
            if (size > extreme.size)
                extreme = {&cell, size};
        }
    }
    for (const Extreme &extreme : std::as_const(widest)) {
        const Style &style = book.styles.At(extreme.cell->style);
        if (style.format == QLatin1String("General"))
            continue; // is rounded instead
        const QString text = book.Display(*extreme.cell);
        const qsizetype digits = text.indexOf(u'.') < 0 ? text.size() : text.indexOf(u'.');
        const qsizetype separators = style.format.contains(QLatin1String("#,")) ? (digits - 1) / 3 : 0;
        const double scale = style.font.points / book.styles.At(0).font.points;
        const double needed = (TextWidth(text) + static_cast<double>(separators)) * scale * (style.font.bold ? 1.1 : 1);
        const int column = extreme.cell->column;
        const Columns *const format = sheet.FindColumn(column);
        constexpr double margin = 1.5;
        if (!(format && format->hidden) && (format ? format->width : sheet.defaultWidth) < needed + margin)
            sheet.TakeColumn(column).width = std::ceil(needed + margin);
    }
}

// The writers measure rows without a height of their own, but not their merged cells.
static void GrowRows(const Workbook &book, Sheet &sheet)
{
    QSet<int> withMerged;
    for (const Area &area : sheet.merges)
        withMerged.insert(area.firstRow);
    const RowHeights heights(book, sheet);
    for (Row &row : sheet.rows) {
        if (!row.height && !withMerged.contains(row.index))
            continue;
        const int needed = heights.WithMerged(row);
        if (needed > (row.height ? int(row.height) : heights.Of(row)))
            row.height = static_cast<quint16>(needed);
    }
}

// The first row with several texts has the headings; a title can stand above it.
static int HeadingRow(const Sheet &sheet)
{
    for (const Row &row : sheet.rows) {
        if (std::ranges::count_if(row.cells, [](const Cell &cell) { return cell.kind != Kind::Blank; }) > 1)
            return row.index;
    }
    return 0;
}

// On a list that is several pages wide everybody's name stands on each: the columns up to it are repeated. -1 when
// there are no names.
static int LastNameColumn(const Workbook &book, const Sheet &sheet, int headings)
{
    constexpr int furthest = 4;
    for (int column = 0; column <= furthest; ++column) {
        const Cell *const heading = sheet.Find(column, headings);
        if (heading && book.Display(*heading).endsWith(QStringLiteral("姓名")))
            return column;
    }
    return -1;
}

static void SetUpPage(Workbook &book, int number)
{
    Sheet &sheet = *book.sheets[static_cast<size_t>(number)];
    constexpr double margin = 0.4;
    constexpr double portrait = 100, landscape = 145; // characters on a sheet of A4
    constexpr double readable = 0.65; // of their size, not less
    double width = 0;
    for (int column = 0; column < sheet.ColumnCount(); ++column) {
        const Columns *const format = sheet.FindColumn(column);
        width += !format ? sheet.defaultWidth : format->hidden ? 0 : format->width;
    }
    if (!sheet.defaultHeight) // some programs would cut off the tops of the characters
        sheet.defaultHeight = static_cast<quint16>(RowHeights::OfLine(book.styles.At(0).font.points));
    PageSetup &page = sheet.page;
    page.fit = true;
    page.fitWidth = std::max(1, static_cast<int>(std::ceil(width * readable / landscape)));
    page.fitHeight = 0;
    page.landscape = width > portrait;
    page.left = page.right = margin;
    page.gridLines = true;
    page.footerText = QStringLiteral("第&P页 共&N页");
    const auto isTitle = [number](const Name &name) {
        return name.sheet == number && name.name == QLatin1String("Print_Titles");
    };
    if (std::ranges::any_of(book.names, isTitle))
        return;
    const int headings = sheet.frozenRows > 0 ? sheet.frozenRows - 1 : HeadingRow(sheet);
    Reference rows;
    rows.sheet = sheet.name;
    rows.area = {0, 0, ColumnLimit - 1, headings};
    rows.isArea = rows.fixedFirstRow = rows.fixedLastRow = true;
    QString titles = rows.Text();
    if (const int names = LastNameColumn(book, sheet, headings); page.fitWidth > 1 && names >= 0) {
        Reference columns;
        columns.sheet = sheet.name;
        columns.area = {0, 0, names, RowLimit - 1};
        columns.isArea = columns.fixedFirstColumn = columns.fixedLastColumn = true;
        titles = columns.Text() + u',' + titles;
    }
    book.names.push_back({QStringLiteral("Print_Titles"), number, titles, false});
}

void FitForPrint(Workbook &book)
{
    book.Calculate();
    for (size_t index = 0; index < book.sheets.size(); ++index) {
        Sheet &sheet = *book.sheets[index];
        if (sheet.visibility != Visibility::Visible)
            continue;
        WidenForNumbers(book, sheet);
        GrowRows(book, sheet);
        if (sheet.page == PageSetup())
            SetUpPage(book, static_cast<int>(index));
    }
}

} // namespace Book
