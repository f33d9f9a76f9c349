/*
 * Reads filings from Excel sheets and writes them into templates. The constructor finds the sheet
 * for each kind of rows, lets Locate match headings with the known columns, and refuses the file
 * if anything in it would be lost or misread. TakeHead and ReadRows then work on the parts found;
 * ReadRows collects faults by line, and Report and FaultLines put them into words. Write uses the
 * same Locate and FindCaption on a template, so captions in templates and column descriptions must
 * agree. Cell texts pass through CellOf on the way in and WriteCell on the way out.
 */
#include "FilingSheet.h"

#include "FilingColumns.h"
#include "frame/Ask.h"
#include "frame/Module.h"
#include "frame/PlainText.h"
#include "frame/services/GlobalVars.h"
#include "frame/sheets/CellTexts.h"
#include "frame/sheets/SheetPersons.h"
#include "frame/sheets/SheetTable.h"
#include "income/Refusal.h"
#include "income/exports/ExportBook.h"
#include "income/schedules/ScheduleSheet.h"
#include "income/sheets/OwnWorkbook.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFileInfo>

namespace {

// Keeps the search for headings short: only rows 0 to 59 are looked at, however long the sheet is.
constexpr int HighestHeadings = 60; // they stand above this line
const QString Total = QStringLiteral("合计");

// Captions are compared without marks, blanks and units, which people lose or add.
QString Plain(const QString &caption)
{
    return SheetTable::WithoutUnit(SheetTable::Plain(caption).remove(u':'));
}

bool IsAmount(int columnType)
{
    return columnType == 2 || columnType == 3;
}

// What a cell holds, however little of it is shown, and however a date or a number is written. Raises for a number
// that is none, such as 5000,33.
QString CellOf(const IExcelCells &cells, int column, int row, int type, const QString &caption)
{
    constexpr int date = 6;
    if (type == date) {
        const QString text = cells.DateText(column, row).trimmed();
        const std::optional<QDate> day = CellTexts::Date(text);
        // A text that is no date is passed on as it stands, so that whoever takes the value can
        // deal with it.
        return day ? PropertyText::FromDate(*day) : text;
    }
    if (!IsNumberColumn(type)) {
        const QString text = CellTexts::Said(cells.Text(column, row).trimmed());
        // Excel keeps only so many digits of a number. A long code typed as a number may have lost
        // its last ones, so it is refused rather than read wrongly.
        if (cells.IsNumber(column, row) && CellTexts::HasLostDigits(text, true))
            throw Refusal(ecMessage, LostDigitsText(QStringLiteral("【%1】").arg(caption)));
        return text;
    }
    const QString text = Narrow(cells.AmountText(column, row)).trimmed();
    // The percent sign is taken off for the check and put back afterwards: 12.5% is checked as
    // 12.5 and returned as 12.5%.
    const bool isRate = text.endsWith(u'%');
    const std::optional<QString> number = CellTexts::Number(isRate ? text.chopped(1) : text);
    if (!number)
        RefuseText(caption, text);
    return isRate ? *number + u'%' : *number;
}

bool IsOfPerson(const QString &property)
{
    // These columns tell who a row is about. ReadRows gathers them to find the person instead of
    // setting them as fields, and Locate doesn't count them when it judges the form.
    return property == u"GH" || property == u"XM" || property == u"ZZLX" || property == u"ZZHM";
}

// A number with the decimals that its text has.
void WriteCell(IExcelCells &cells, int column, int row, int type, const QString &text)
{
    bool isNumber = IsNumberColumn(type);
    // A text that can't be read as a number, such as 12.5% or an empty one, is written as text
    // even in a number column.
    const double number = isNumber ? text.toDouble(&isNumber) : 0;
    if (!isNumber)
        return cells.WriteText(column, row, text);
    // For 1234.50 the point is at 4 and the length is 7, which gives 7 - 4 - 1 = 2 decimals; a
    // text without a point gives 0.
    const qsizetype point = text.indexOf(u'.');
    cells.WriteNumberWithDecimals(column, row, number, point < 0 ? 0 : static_cast<int>(text.size() - point - 1));
}

template <class Object>
QString SheetText(const Object &object, const PropertyInfo &field)
{
    return field.type == pdtMoney ? AmountText(object, field) : object.CellText(field);
}

QString HeadText(const TFiling &filing, const QString &property)
{
    // What the filing doesn't have itself is looked up in GlobalKjywrInfo.
    if (const PropertyInfo *const field = filing.Properties().Find(property))
        return SheetText(filing, *field);
    return GlobalKjywrInfo()->GetPropValueByName(property);
}

} // namespace

// The line with most of the headings. A sheet that has fewer than half of the fields is of another form; under another
// name it needs more.
std::optional<FilingSheet::Part> FilingSheet::Locate(const FilingRows &rows, IExcelSheet *sheet, bool isNamed)
{
    // Tries each of the first rows as the line of headings and keeps the one that matches the most
    // columns. The part it returns points to the given rows and sheet, which must outlive it.
    IColumnInfos *const infos = FilingColumns(rows.columns);
    IExcelCells *const cells = sheet->Cells();
    const int last = std::min(cells->RowCount(), HighestHeadings);
    std::optional<Part> best;
    for (int row = 0; row < last; ++row) {
        QHash<QString, int> headings;
        for (int column = 0; column < cells->ColumnCount(); ++column) {
            // If a heading is there twice, the leftmost column is taken.
            if (const QString text = Plain(cells->Text(column, row)); !text.isEmpty() && !headings.contains(text))
                headings.insert(text, column);
        }
        if (headings.isEmpty())
            continue;
        Part part{&rows, sheet, row, {}, {}};
        int fields = 0, found = 0;
        for (int index = 0; index < infos->GetCount(); ++index) {
            const IColumnInfo &info = *infos->Items(index);
            const int place = headings.value(Plain(info.Caption()), -1);
            const bool isField = !IsOfPerson(info.PropName());
            // Columns about the person don't count towards the form, as they are likely to stand
            // in other forms too.
            fields += isField;
            found += isField && place >= 0;
            if (place >= 0)
                part.columns.push_back({info.Caption(), info.PropName(), info.ColumnType(), place,
                                        IsAmount(info.ColumnType()) && info.Tag() != u"0", info.IsMust()});
            else if (isField || info.IsMust())
                part.missing.append(info.Caption());
        }
        // With 8 fields, a sheet found by its name needs 4 of them (2 * 4 + 1 > 8), any other
        // needs 5. Among lines that pass, more matched columns win, and on a tie the upper line
        // stays.
        if (2 * found + isNamed > fields && (!best || part.columns.size() > best->columns.size()))
            best = std::move(part);
    }
    return best;
}

// What a sheet has otherwise than its form: it would be lost, or taken for something else.
QStringList FilingSheet::Strange(const Part &part)
{
    const IExcelCells &cells = *part.sheet->Cells();
    const SheetTable table(*part.sheet);
    QStringList unknown, scaled;
    for (int column = 0; column < cells.ColumnCount(); ++column) {
        const QString heading = cells.Text(column, part.headings).simplified();
        const auto known = std::ranges::find(part.columns, column, &Column::index);
        if (known != part.columns.end()) {
            const auto place = static_cast<size_t>(column);
            // Headings are compared without their unit, so a column in another unit has matched
            // all the same. ReadRows takes its numbers as they stand, so they would come in wrong
            // by that factor.
            if (IsAmount(known->type) && place < table.Columns().size() && table.Columns()[place].Unit != 1)
                scaled.append(heading);
            continue;
        }
        if (heading.isEmpty() || heading == u"序号")
            continue;
        // An unknown column matters only if something stands below its heading; an empty one loses
        // nothing.
        bool isFilled = false;
        for (int row = part.headings + 1; row < cells.RowCount() && !isFilled; ++row)
            isFilled = !cells.Text(column, row).trimmed().isEmpty();
        if (isFilled)
            unknown.append(heading);
    }
    QStringList lines;
    const std::pair<const QStringList &, const char *> faults[] = {
        {part.missing, "缺少列【%1】，没有内容时请保留空列。"},
        {unknown, "无法识别列【%1】，请改为导入模板中的列名，不需要的请删除。"},
        {scaled, "列【%1】的单位不是元，请换算后导入。"}};
    for (const auto &[headings, text] : faults) {
        if (!headings.isEmpty())
            lines << QString::fromUtf8(text).arg(headings.join(QStringLiteral("】、【")));
    }
    return lines;
}

// Sheets with rows whose names aren't those of the form.
QStringList FilingSheet::StrangeSheets() const
{
    QStringList lines;
    // Skipped for a form with a single kind of rows, where the constructor takes the first sheet
    // whatever its name. It relies on m_parts, so it may run only after all kinds have been
    // located.
    for (int index = 0; m_table.rows.size() > 1 && index < m_excel->Sheets()->Count(); ++index) {
        IExcelSheet *const sheet = m_excel->Sheets()->Sheet(index);
        if (!sheet->Visible() || std::ranges::any_of(m_parts, [&](const Part &part) { return part.sheet == sheet; }))
            continue;
        std::optional<Part> meant;
        for (const FilingRows &rows : m_table.rows) {
            // Called as unnamed, which asks for more matching columns. Of several kinds that fit,
            // the one with the fewest missing columns is taken as meant.
            if (std::optional<Part> part = Locate(rows, sheet, false);
                part && (!meant || part->missing.size() < meant->missing.size()))
                meant = std::move(part);
        }
        if (!meant)
            continue;
        bool hasRows = false;
        // A sheet with nothing but headings and a total line may keep its name, since nothing in
        // it would be lost.
        for (int row = meant->headings + 1; row < sheet->Cells()->RowCount() && !hasRows; ++row)
            hasRows = !sheet->Cells()->IsRowEmpty(row) && Plain(sheet->Cells()->Text(0, row)) != Total;
        if (hasRows)
            lines << QStringLiteral("无法识别工作表【%1】，请将名称改为【%2】。")
                         .arg(sheet->Name(), QString::fromUtf8(meant->rows->sheet));
    }
    return lines;
}

// Whether the form of that title stands above the headings.
bool FilingSheet::IsOf(const char *title) const
{
    return std::ranges::any_of(
        m_parts, [&](const Part &part) { return FindCaption(part, QString::fromUtf8(title)).has_value(); });
}

FilingSheet::FilingSheet(const QString &fileName, const FilingKind &kind, const QString &table)
    : m_table(kind.Table(table)), m_excel(OpenImportFile(fileName))
{
    QStringList faults;
    for (const FilingRows &rows : m_table.rows) {
        IExcelSheet *sheet = m_excel->Sheets()->Find(QString::fromUtf8(rows.sheet));
        // With one kind of rows the name of the sheet doesn't matter. With several, a kind whose
        // sheet isn't there is passed over; StrangeSheets then looks for it under other names.
        if (!sheet && m_table.rows.size() == 1)
            sheet = m_excel->Sheets()->Sheet(0);
        if (std::optional<Part> part = sheet ? Locate(rows, sheet) : std::nullopt) {
            for (const QString &fault : Strange(*part))
                faults << (m_table.rows.size() > 1 ? QStringLiteral("【%1】").arg(sheet->Name()) + fault : fault);
            m_parts.push_back(std::move(*part));
        }
    }
    faults << StrangeSheets();
    // Checked before the faults are told: for the form of another table, a list of missing columns
    // would only mislead. A file in which no part and no fault was found is turned away the same
    // way.
    const bool isOfOther = !IsOf(m_table.title)
        && std::ranges::any_of(kind.tables, [this](const FilingTable &other) { return IsOf(other.title); });
    if (isOfOther || (m_parts.empty() && faults.isEmpty()))
        throw OtherForm(ecMessage, QStringLiteral("您选择的文件非系统模板，请下载系统导入模板填写。"));
    // All faults are told at once, so that the file can be corrected in one go.
    if (!faults.isEmpty())
        throw Refusal(ecMessage, faults.join(u'\n'));
}

// Column and row of a caption above the headings; its value stands behind it.
std::optional<std::pair<int, int>> FilingSheet::FindCaption(const Part &part, const QString &caption)
{
    IExcelCells &cells = *part.sheet->Cells();
    for (int row = 0; row < part.headings; ++row) {
        for (int column = 0; column < cells.ColumnCount(); ++column) {
            // The whole cell must be the caption; one that merely contains it doesn't count. Both
            // sides go through Plain, and the first match from the top left wins.
            if (Plain(cells.Text(column, row)) == Plain(caption))
                return std::pair(column, row);
        }
    }
    return {};
}

std::optional<QString> FilingSheet::Head(const QString &property) const
{
    IColumnInfos &infos = *FilingColumns(m_table.columns);
    // The property must be one of the columns of the table, as the index isn't checked.
    const IColumnInfo &info = *infos.Items(infos.IndexOfPropName(property));
    for (const Part &part : m_parts) {
        // Gives nothing when no part has the caption, and an empty text when the caption is there
        // but the cell to its right is empty. TakeHead needs that difference. With several sheets,
        // the first that has the caption decides.
        if (const auto place = FindCaption(part, info.Caption()))
            return CellOf(*part.sheet->Cells(), place->first + 1, place->second, info.ColumnType(), info.Caption());
    }
    return {};
}

void FilingSheet::TakeHead(TFiling &filing) const
{
    IColumnInfos *const infos = FilingColumns(m_table.columns);
    QStringList missing;
    for (int index = 0; index < infos->GetCount(); ++index) {
        const IColumnInfo &info = *infos->Items(index);
        const PropertyInfo *const field = filing.Fields().Find(info.PropName());
        if (!field || !info.IsImport())
            continue;
        if (const std::optional<QString> text = Head(info.PropName()); !text)
            missing.append(info.Caption());
        else if (!text->isEmpty())
            filing.SetCellText(*field, info.Caption(), *text);
    }
    // Raised after the loop to name all missing items together. The items found have been set by
    // then, so the filing may be partly filled when this raises.
    if (!missing.isEmpty())
        throw Refusal(
            ecMessage,
            QStringLiteral("缺少项目【%1】，没有内容时请保留其名称。").arg(missing.join(QStringLiteral("】、【"))));
}

// A line with a fault doesn't stop the reading: it goes to m_faults, and only lines that pass
// everything are returned. The parts share the counter and the list of faults.
std::vector<Ref<TFilingRow>> FilingSheet::ReadRows(const TFiling &filing, const Check &check, IProgressView *view,
                                                   bool withPersonsWhoLeft)
{
    Progress progress(view, QStringLiteral("正在加载数据，请稍候..."));
    std::vector<Ref<TFilingRow>> rows;
    for (const Part &part : m_parts) {
        IExcelCells &cells = *part.sheet->Cells();
        const int count = cells.RowCount();
        const QString sheet = m_table.rows.size() > 1 ? QString::fromUtf8(part.rows->sheet) : QString();
        const auto number = std::ranges::find(part.columns, QStringLiteral("ZZHM"), &Column::property);
        const auto document = std::ranges::find(part.columns, QStringLiteral("ZZLX"), &Column::property);
        // A line is about a person if it has a number and a document type that can be recognised.
        // This tells people below the total from notes and signatures.
        const auto isPerson = [&](int line) {
            return number != part.columns.end() && document != part.columns.end()
                && !cells.Text(number->index, line).trimmed().isEmpty()
                && !SheetPersons::CodeOf(cells.Text(document->index, line)).isEmpty();
        };
        bool isBelowTotal = false; // where the form ends, but people go on with the next department
        std::vector<const PropertyInfo *> fields;
        for (int line = part.headings + 1; line < count; ++line) {
            if (line % 100 == 0)
                progress.MoveTo(line * 100 / count);
            if (cells.IsRowEmpty(line))
                continue;
            // Stays set for the rest of the sheet. With a person, the total, a note and another
            // person below each other, the two persons are read and the lines between them are
            // left out.
            isBelowTotal = isBelowTotal || Plain(cells.Text(0, line)) == Total;
            if (isBelowTotal && !isPerson(line))
                continue;
            if (number != part.columns.end() && SheetTable::IsFooter(cells, line, number->index))
                continue;
            // Counts each line that is tried, good or not; Report sets it against the number of
            // good ones.
            ++m_read;
            // Rows are counted from 0 here, but from 1 in Excel and in the messages.
            m_line = line + 1;
            try {
                const Ref<TFilingRow> row = filing.kind.newRow(QString::fromUtf8(part.rows->code));
                row->SetFiling(&filing);
                QHash<QString, QString> person;
                // Looked up once per part, with the first row, as all rows of a part are of the
                // same kind. The order is that of part.columns, and an entry is null where the row
                // has no such field.
                if (fields.empty()) {
                    for (const Column &column : part.columns)
                        fields.push_back(row->Fields().Find(column.property));
                }
                for (size_t index = 0; index < part.columns.size(); ++index) {
                    const Column &column = part.columns[index];
                    const QString text = CellOf(cells, column.index, line, column.type, column.caption);
                    if (IsOfPerson(column.property))
                        person.insert(column.property, text);
                    else if (fields[index] && !text.isEmpty())
                        row->SetCellText(*fields[index], column.caption, text);
                    else if (fields[index] && column.isMust && fields[index]->type == pdtText
                             && !row->Text(*fields[index]).isEmpty()) // 0 is a price, an empty cell is none
                        throw Refusal(ecMessage, QStringLiteral("【%1】不能为空。").arg(column.caption));
                }
                // Looked up after all cells are read, because name, document type and number may
                // stand in any order.
                if (person.contains(QStringLiteral("ZZHM")))
                    row->SetPerson(FindSheetPerson(person["XM"], person["ZZLX"], person["ZZHM"], withPersonsWhoLeft));
                // The row is completed before it is checked, so check sees it with its filing,
                // fields and person in place.
                row->Complete(filing);
                check(*row);
                rows.push_back(row);
            } catch (const Error &error) {
                m_faults.push_back({sheet, m_line, error.Message()});
            }
        }
    }
    return rows;
}

QString FilingSheet::Report(int good) const
{
    // The number of good rows comes from the caller, who may have refused some after reading.
    QString errors;
    for (const Fault &fault : m_faults) {
        const QString sheet = fault.sheet.isEmpty() ? QString() : QStringLiteral("【%1】").arg(fault.sheet);
        errors += ImportEntry(sheet + QStringLiteral("行:%1 ").arg(fault.line), fault.text);
    }
    return ImportReport(m_read, good, {errors});
}

QStringList FilingSheet::FaultLines() const
{
    QStringList lines;
    for (const Fault &fault : m_faults) {
        const QString sheet = fault.sheet.isEmpty() ? QString() : QStringLiteral("【%1】").arg(fault.sheet);
        // The same faults as in Report, one text for each, for callers that show them themselves.
        lines << sheet + QStringLiteral("第%1行：").arg(fault.line) + fault.text;
    }
    return lines;
}

void FilingSheet::Write(const TFiling &filing, const QString &fileName, IProgressView *view)
{
    const Progress progress(view, QStringLiteral("正在导出到Excel文件，请稍候"));
    const FilingTable &table = filing.Table();
    ExportBook book(QStringLiteral("Misc/Template/%1.xls").arg(QString::fromUtf8(table.title)));
    IColumnInfos *const head = FilingColumns(table.columns);
    // Grouped by code, since each kind of rows goes to a sheet of its own; within a kind the order
    // of the filing is kept.
    QHash<QString, std::vector<const TFilingRow *>> byKind;
    for (const TFilingRow *row : filing.Rows())
        byKind[row->code].push_back(row);
    for (const FilingRows &kind : table.rows) {
        IExcelSheet *const sheet = book.Sheets().Find(QString::fromUtf8(kind.sheet));
        // The template is read with the same search as a file to be imported, so its headings must
        // match the column descriptions.
        const std::optional<Part> part = sheet ? Locate(kind, sheet) : std::nullopt;
        if (!part)
            throw Refusal(ecMessage, QStringLiteral("Excel模板文件读取出错。"));
        IExcelCells &cells = *sheet->Cells();
        for (int index = 0; index < head->GetCount(); ++index) {
            const IColumnInfo &info = *head->Items(index);
            // Head items that this sheet doesn't name are skipped. They stand above the headings,
            // so the rows inserted later don't move them.
            if (const auto place = FindCaption(*part, info.Caption()))
                WriteCell(cells, place->first + 1, place->second, info.ColumnType(), HeadText(filing, info.PropName()));
        }
        const std::vector<const TFilingRow *> &rows = byKind[QString::fromUtf8(kind.code)];
        // A kind without rows keeps the blank line and the total line of the template.
        if (rows.empty())
            continue;
        int line = part->headings + 1;
        // The template has one line for rows and the total right below it. With the headings in
        // row 5 and three rows, two lines are inserted at row 7; the rows fill 6 to 8, and the
        // total has moved from 7 to 9.
        if (!sheet->InsertRows(line + 1, static_cast<int>(rows.size()) - 1))
            throw Refusal(ecMessage, QStringLiteral("数据过多，超出了Excel文件的最大行数，无法导出。"));
        std::vector<const PropertyInfo *> fields;
        for (const Column &column : part->columns)
            fields.push_back(rows.front()->Properties().Find(column.property));
        std::vector<Money> totals(part->columns.size());
        for (const TFilingRow *row : rows) {
            for (size_t index = 0; index < fields.size(); ++index) {
                const Column &column = part->columns[index];
                if (!fields[index])
                    continue;
                WriteCell(cells, column.index, line, column.type, SheetText(*row, *fields[index]));
                // Rounded before adding, so the total is the sum of the rounded amounts and not
                // the rounded sum of the exact ones. A column with a total must belong to a field
                // that holds Money, or std::get raises.
                if (column.hasTotal)
                    totals[index] += std::get<Money>(fields[index]->value(*row)).Rounded();
            }
            ++line;
        }
        // The loop above has left line just behind the last row, which is where the total stands.
        for (size_t index = 0; index < fields.size(); ++index) {
            if (part->columns[index].hasTotal)
                WriteCell(cells, part->columns[index].index, line, part->columns[index].type, totals[index].ToText());
        }
    }
    // Saved last, so a refusal in any of the sheets comes before anything is written under that
    // name.
    book.Save(fileName);
}

QString FilingTemplate(const char *title)
{
    // The title is the file name here and in Write, and also the caption by which IsOf knows a
    // form. Whoever changes it must rename both files and change the text in the sheets.
    return GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Help/zy/%1.xls").arg(QString::fromUtf8(title));
}
