#include "FilingSheet.h"

#include "FilingColumns.h"
#include "frame/Ask.h"
#include "frame/Module.h"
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

constexpr int HighestHeadings = 60; // they stand above this line
const QString Total = QStringLiteral("合计");

// Captions are compared without marks and blanks, which people lose or add.
QString Plain(QString caption)
{
    return caption.remove(u'*').remove(u' ').remove(u'\n').remove(u'\r').remove(u'：').remove(u':');
}

bool IsAmount(int columnType)
{
    return columnType == 2 || columnType == 3;
}

bool IsNumber(int columnType)
{
    return columnType == 1 || columnType == 10 || columnType == 12 || IsAmount(columnType);
}

// What a cell holds, however little of it is shown, and however a date or a number is written. Raises for a number
// that is none, such as 5000,33.
QString CellOf(const IExcelCells &cells, int column, int row, int type, const QString &caption)
{
    constexpr int date = 6;
    if (type == date) {
        const QString text = cells.DateText(column, row).trimmed();
        const std::optional<QDate> day = CellTexts::Date(text);
        return day ? PropertyText::FromDate(*day) : text;
    }
    if (!IsNumber(type)) {
        const QString text = CellTexts::Said(cells.Text(column, row).trimmed());
        if (cells.IsNumber(column, row) && CellTexts::HasLostDigits(text, true))
            throw Refusal(ecMessage, LostDigitsText(QStringLiteral("【%1】").arg(caption)));
        return text;
    }
    const QString text = cells.AmountText(column, row).trimmed();
    const bool isRate = text.endsWith(u'%');
    const std::optional<QString> number = CellTexts::Number(isRate ? text.chopped(1) : text);
    if (!number)
        RefuseText(caption, text);
    return isRate ? *number + u'%' : *number;
}

bool IsOfPerson(const QString &property)
{
    return property == u"GH" || property == u"XM" || property == u"ZZLX" || property == u"ZZHM";
}

// A number with the decimals that its text has.
void WriteCell(IExcelCells &cells, int column, int row, int type, const QString &text)
{
    bool isNumber = IsNumber(type);
    const double number = isNumber ? text.toDouble(&isNumber) : 0;
    if (!isNumber)
        return cells.WriteText(column, row, text);
    const qsizetype point = text.indexOf(u'.');
    cells.WriteNumberWithDecimals(column, row, number, point < 0 ? 0 : static_cast<int>(text.size() - point - 1));
}

QString HeadText(const TFiling &filing, const QString &property)
{
    if (const PropertyInfo *const field = filing.Properties().Find(property))
        return filing.CellText(*field);
    return GlobalKjywrInfo()->GetPropValueByName(property);
}

} // namespace

std::optional<FilingSheet::Part> FilingSheet::Locate(const FilingRows &rows, IExcelSheet *sheet)
{
    IColumnInfos *const infos = FilingColumns(rows.columns);
    IExcelCells *const cells = sheet->Cells();
    const int last = std::min(cells->RowCount(), HighestHeadings);
    for (int row = 0; row < last; ++row) {
        QHash<QString, int> headings;
        for (int column = 0; column < cells->ColumnCount(); ++column) {
            if (const QString text = Plain(cells->Text(column, row)); !text.isEmpty() && !headings.contains(text))
                headings.insert(text, column);
        }
        Part part{&rows, sheet, row, {}};
        bool isComplete = !headings.isEmpty();
        for (int index = 0; index < infos->GetCount() && isComplete; ++index) {
            const IColumnInfo &info = *infos->Items(index);
            const int found = headings.value(Plain(info.Caption()), -1);
            if (found >= 0)
                part.columns.push_back({info.Caption(), info.PropName(), info.ColumnType(), found,
                                        IsAmount(info.ColumnType()) && info.Tag() != u"0", info.IsMust()});
            isComplete = found >= 0 || !info.IsMust();
        }
        if (isComplete && !part.columns.empty())
            return part;
    }
    return {};
}

FilingSheet::FilingSheet(const QString &fileName, const FilingTable &table)
    : m_table(table), m_excel(OpenImportFile(fileName))
{
    for (const FilingRows &rows : table.rows) {
        IExcelSheet *sheet = m_excel->Sheets()->Find(QString::fromUtf8(rows.sheet));
        if (!sheet && table.rows.size() == 1)
            sheet = m_excel->Sheets()->Sheet(0);
        if (std::optional<Part> part = sheet ? Locate(rows, sheet) : std::nullopt)
            m_parts.push_back(std::move(*part));
    }
    if (m_parts.empty())
        throw OtherForm(ecMessage, QStringLiteral("您选择的文件非系统模板，请下载系统导入模板填写。"));
}

// Column and row of a caption above the headings; its value stands behind it.
std::optional<std::pair<int, int>> FilingSheet::FindCaption(const Part &part, const QString &caption)
{
    IExcelCells &cells = *part.sheet->Cells();
    for (int row = 0; row < part.headings; ++row) {
        for (int column = 0; column < cells.ColumnCount(); ++column) {
            if (Plain(cells.Text(column, row)) == Plain(caption))
                return std::pair(column, row);
        }
    }
    return {};
}

std::optional<QString> FilingSheet::Head(const QString &property) const
{
    IColumnInfos &infos = *FilingColumns(m_table.columns);
    const IColumnInfo &info = *infos.Items(infos.IndexOfPropName(property));
    for (const Part &part : m_parts) {
        if (const auto place = FindCaption(part, info.Caption()))
            return CellOf(*part.sheet->Cells(), place->first + 1, place->second, info.ColumnType(), info.Caption());
    }
    return {};
}

void FilingSheet::TakeHead(TFiling &filing) const
{
    IColumnInfos *const infos = FilingColumns(m_table.columns);
    for (int index = 0; index < infos->GetCount(); ++index) {
        const IColumnInfo &info = *infos->Items(index);
        const PropertyInfo *const field = filing.Fields().Find(info.PropName());
        if (!field || !info.IsImport())
            continue;
        if (const std::optional<QString> text = Head(info.PropName()); text && !text->isEmpty())
            filing.SetCellText(*field, info.Caption(), *text);
    }
}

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
            isBelowTotal = isBelowTotal || Plain(cells.Text(0, line)) == Total;
            if (isBelowTotal && !isPerson(line))
                continue;
            if (number != part.columns.end() && SheetTable::IsFooter(cells, line, number->index))
                continue;
            ++m_read;
            m_line = line + 1;
            try {
                const Ref<TFilingRow> row = filing.kind.newRow(QString::fromUtf8(part.rows->code));
                row->SetFiling(&filing);
                QHash<QString, QString> person;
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
                if (person.contains(QStringLiteral("ZZHM")))
                    row->SetPerson(FindSheetPerson(person["XM"], person["ZZLX"], person["ZZHM"], withPersonsWhoLeft));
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
    QHash<QString, std::vector<const TFilingRow *>> byKind;
    for (const TFilingRow *row : filing.Rows())
        byKind[row->code].push_back(row);
    for (const FilingRows &kind : table.rows) {
        IExcelSheet *const sheet = book.Sheets().Find(QString::fromUtf8(kind.sheet));
        const std::optional<Part> part = sheet ? Locate(kind, sheet) : std::nullopt;
        if (!part)
            throw Refusal(ecMessage, QStringLiteral("Excel模板文件读取出错。"));
        IExcelCells &cells = *sheet->Cells();
        for (int index = 0; index < head->GetCount(); ++index) {
            const IColumnInfo &info = *head->Items(index);
            if (const auto place = FindCaption(*part, info.Caption()))
                WriteCell(cells, place->first + 1, place->second, info.ColumnType(), HeadText(filing, info.PropName()));
        }
        const std::vector<const TFilingRow *> &rows = byKind[QString::fromUtf8(kind.code)];
        if (rows.empty())
            continue;
        int line = part->headings + 1;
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
                WriteCell(cells, column.index, line, column.type, row->CellText(*fields[index]));
                if (column.hasTotal)
                    totals[index] += std::get<Money>(fields[index]->value(*row)).Rounded();
            }
            ++line;
        }
        for (size_t index = 0; index < fields.size(); ++index) {
            if (part->columns[index].hasTotal)
                WriteCell(cells, part->columns[index].index, line, part->columns[index].type, totals[index].ToText());
        }
    }
    book.Save(fileName);
}

QString FilingTemplate(const char *title)
{
    return GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Help/zy/%1.xls").arg(QString::fromUtf8(title));
}
