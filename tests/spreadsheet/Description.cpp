#include "Description.h"

using namespace Book;

static QString AreaText(const Area &area)
{
    return QStringLiteral("%1%2:%3%4")
        .arg(ColumnName(area.firstColumn))
        .arg(area.firstRow + 1)
        .arg(ColumnName(area.lastColumn))
        .arg(area.lastRow + 1);
}

static QString StyleText(const Style &style)
{
    QString text = QStringLiteral("%1 %2 %3%4%5 #%6 h%7 v%8%9")
                       .arg(style.format, style.font.name)
                       .arg(style.font.points)
                       .arg(style.font.bold ? " bold" : "", style.font.italic ? " italic" : "")
                       .arg(style.font.color, 0, 16)
                       .arg(style.horizontal)
                       .arg(style.vertical)
                       .arg(style.wrap ? " wrap" : "");
    if (style.fill.pattern)
        text += QStringLiteral(" fill %1 #%2").arg(style.fill.pattern).arg(style.fill.foreground, 0, 16);
    for (const Border &border : style.borders)
        text += border.line ? QStringLiteral(" |%1 #%2").arg(border.line).arg(border.color, 0, 16) : QString();
    return text;
}

QStringList Describe(const Workbook &book, Detail detail)
{
    const bool all = detail == Detail::All;
    QStringList lines;
    for (const Name &name : book.names)
        lines += QStringLiteral("name %1 %2 %3").arg(name.name).arg(name.sheet).arg(name.formula);
    for (const auto &sheet : book.sheets) {
        lines += QStringLiteral("== %1%2").arg(sheet->name, sheet->visibility == Visibility::Visible ? "" : " hidden");
        for (const Columns &columns : sheet->columns) {
            if (all)
                lines += QStringLiteral("columns %1-%2 %3%4")
                             .arg(columns.first)
                             .arg(columns.last)
                             .arg(columns.width, 0, 'f', 1)
                             .arg(columns.hidden ? " hidden" : "");
        }
        for (const Row &row : sheet->rows) {
            if (row.hidden || (all && row.height))
                lines +=
                    QStringLiteral("row %1 %2%3").arg(row.index + 1).arg(row.height).arg(row.hidden ? " hidden" : "");
            for (const Cell &cell : row.cells) {
                if (cell.kind == Kind::Blank && (!all || !cell.style))
                    continue;
                QString line =
                    QStringLiteral("%1%2 [%3]").arg(ColumnName(cell.column)).arg(row.index + 1).arg(book.Display(cell));
                if (cell.kind == Kind::Formula)
                    line += " =" + book.Text(book.formulas[cell.index].text);
                lines += all ? line + "  " + StyleText(book.styles.At(cell.style)) : line;
            }
        }
        for (const Area &area : sheet->merges)
            lines += "merged " + AreaText(area);
        for (const Validation &validation : sheet->validations) {
            QString line = QStringLiteral("rule %1 %2").arg(validation.type).arg(validation.formula1);
            for (const Area &area : validation.areas)
                line += ' ' + AreaText(area);
            lines += line;
        }
        const PageSetup &page = sheet->page;
        if (all)
            lines += QStringLiteral("page %1%2 %3% %4x%5 %6 %7 [%8] [%9]")
                         .arg(page.paper)
                         .arg(page.landscape ? " landscape" : "")
                         .arg(page.scale)
                         .arg(page.fit ? page.fitWidth : 0)
                         .arg(page.fit ? page.fitHeight : 0)
                         .arg(page.left, 0, 'f', 2)
                         .arg(page.top, 0, 'f', 2)
                         .arg(page.headerText, page.footerText);
        if (all && (sheet->frozenColumns || sheet->frozenRows))
            lines += QStringLiteral("frozen %1 %2").arg(sheet->frozenColumns).arg(sheet->frozenRows);
    }
    return lines;
}

std::string Difference(const QStringList &expected, const QStringList &found)
{
    QString text;
    for (const QString &line : expected)
        text += found.contains(line) ? QString() : "missing " + line + '\n';
    for (const QString &line : found)
        text += expected.contains(line) ? QString() : "new " + line + '\n';
    return text.toStdString();
}
