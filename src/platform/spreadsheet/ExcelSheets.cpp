#include "ExcelSheets.h"

#include "frame/Guarded.h"

#include <algorithm>

namespace {

constexpr qsizetype LongestText = 32767; // that office programs take in a cell

class TExcelCell final : public TInterfacedObject, public IExcelCell {
public:
    TExcelCell(Ref<IExcelCells> cells, int column, int row)
        : m_cells(std::move(cells)), m_column(column), m_row(row) { }

    QString Text() const override { return m_cells->Text(m_column, m_row); }
    void SetNumber(double number) override { m_cells->WriteNumber(m_column, m_row, number); }
    void SetText(const QString &text) override { m_cells->WriteText(m_column, m_row, text); }

private:
    Ref<IExcelCells> m_cells;
    int m_column;
    int m_row;
};

bool InSheet(int column, int row)
{
    return column >= 0 && column < Book::ColumnLimit && row >= 0 && row < Book::RowLimit;
}

std::optional<Book::Area> AreaOf(int firstColumn, int firstRow, int lastColumn, int lastRow)
{
    if (!InSheet(firstColumn, firstRow) || !InSheet(lastColumn, lastRow) || lastColumn < firstColumn
        || lastRow < firstRow)
        return {};
    return Book::Area{firstColumn, firstRow, lastColumn, lastRow};
}

// Texts can outgrow what a workbook holds: then the operation fails, with a line in the log.
template <class Result, class Body>
Result Kept(const char *operation, Result failure, Body &&body)
{
    try {
        return body();
    } catch (const std::exception &exception) {
        ReportFailure(QString::fromLatin1(operation), QString::fromUtf8(exception.what()), nullptr);
        return failure;
    }
}

} // namespace

int TExcelSheet::ColumnCount() const
{
    if (!m_columns)
        m_columns = Sheet().ColumnCount();
    return *m_columns;
}

void TExcelSheet::FitColumnWidth(int column)
{
    if (InSheet(column, 0))
        m_book->FitColumn(m_number, column);
}

void TExcelSheet::FormatAsText(int column)
{
    if (!InSheet(column, 0))
        return;
    Book::Columns &span = Sheet().TakeColumn(column);
    span.style = m_book->styles.WithFormat(span.style, QStringLiteral("@"));
}

bool TExcelSheet::InsertRows(int row, int count)
{
    return count == 0 || Kept("TExcelSheet.InsertRows", false, [&] {
               return count > 0 && m_book->ShiftRows(m_number, {row, count});
           });
}

bool TExcelSheet::DeleteRows(int firstRow, int lastRow)
{
    m_columns.reset();
    return Kept("TExcelSheet.DeleteRows", false, [&] {
        return firstRow <= lastRow && m_book->ShiftRows(m_number, {firstRow, firstRow - lastRow - 1});
    });
}

void TExcelSheet::MergeCells(int firstColumn, int firstRow, int lastColumn, int lastRow)
{
    if (const auto area = AreaOf(firstColumn, firstRow, lastColumn, lastRow))
        m_book->Merge(Sheet(), *area);
}

bool TExcelSheet::SetName(const QString &name)
{
    return Kept("TExcelSheet.SetName", false, [&] { return m_book->RenameSheet(m_number, name); });
}

bool TExcelSheet::SetVisible(bool visible)
{
    const auto others = std::ranges::count_if(m_book->sheets, [this](const auto &sheet) {
        return sheet.get() != &Sheet() && sheet->visibility == Book::Visibility::Visible;
    });
    if (!visible && !others)
        return false;
    Sheet().visibility = visible ? Book::Visibility::Visible : Book::Visibility::Hidden;
    return true;
}

void TExcelSheet::SetChoices(int firstColumn, int firstRow, int lastColumn, int lastRow, const QStringList &choices)
{
    Kept("TExcelSheet.SetChoices", false, [&] {
        const auto area = AreaOf(firstColumn, firstRow, lastColumn, lastRow);
        if (area)
            m_book->SetChoices(m_number, *area, choices);
        return area.has_value();
    });
}

template <class Result, class Reading>
Result TExcelSheet::Read(int column, int row, Reading &&read) const
{
    const Book::Cell *const cell = Sheet().Find(column, row);
    if (!cell)
        return {};
    return Kept("TExcelSheet.Read", Result(), [&]() -> Result {
        if (cell->kind == Book::Kind::Formula)
            m_book->Calculate();
        return read(*cell);
    });
}

QString TExcelSheet::Text(int column, int row) const
{
    return Read<QString>(column, row, [this](const Book::Cell &cell) { return m_book->Display(cell); });
}

QString TExcelSheet::AmountText(int column, int row) const
{
    return Read<QString>(column, row, [this](const Book::Cell &cell) { return m_book->AmountText(cell); });
}

QString TExcelSheet::DateText(int column, int row) const
{
    return Read<QString>(column, row, [this](const Book::Cell &cell) { return m_book->DateText(cell); });
}

bool TExcelSheet::IsNumber(int column, int row) const
{
    return Read<bool>(column, row,
                      [this](const Book::Cell &cell) { return m_book->Result(cell).kind == Book::Kind::Number; });
}

bool TExcelSheet::IsRowEmpty(int row) const
{
    const Book::Row *found = Sheet().FindRow(row);
    return !found || std::ranges::none_of(found->cells, [this](const Book::Cell &cell) { return m_book->Holds(cell); });
}

// Who folds up a whole department wants to see its sum, and doesn't mean to do without its people. A filter leaves some
// of them.
bool TExcelSheet::IsRowHidden(int row) const
{
    const auto is = [this](int at, auto member) {
        const Book::Row *const found = Sheet().FindRow(at);
        return found && found->*member;
    };
    if (!is(row, &Book::Row::hidden) || !is(row, &Book::Row::group))
        return is(row, &Book::Row::hidden);
    if (row < m_group.first || row > m_group.last) {
        m_group = {row, row, true};
        while (is(m_group.first - 1, &Book::Row::group))
            --m_group.first;
        while (is(m_group.last + 1, &Book::Row::group))
            ++m_group.last;
        for (int at = m_group.first; at <= m_group.last; ++at)
            m_group.isFolded = m_group.isFolded && is(at, &Book::Row::hidden);
    }
    return !m_group.isFolded;
}

bool TExcelSheet::IsColumnHidden(int column) const
{
    const Book::Columns *const span = Sheet().FindColumn(column);
    return span && span->hidden;
}

Book::Cell *TExcelSheet::Write(int column, int row, const Book::Value &value)
{
    if (!InSheet(column, row))
        return nullptr;
    m_columns.reset();
    return &m_book->SetValue(m_number, column, row, value);
}

void TExcelSheet::WriteNumber(int column, int row, double number)
{
    Write(column, row, Book::NumberValue(number));
}

void TExcelSheet::WriteInteger(int column, int row, qint64 number)
{
    Write(column, row, Book::NumberValue(static_cast<double>(number)));
}

void TExcelSheet::WriteText(int column, int row, const QString &text)
{
    const QString lines = QString(text).replace(QLatin1String("\r\n"), QLatin1String("\n")).left(LongestText);
    const Book::Value value = Kept("TExcelSheet.WriteText", Book::Value(), [&] { return m_book->TextValue(lines); });
    Book::Cell *cell = Write(column, row, value);
    if (cell && lines.contains('\n'))
        cell->style = m_book->styles.Wrapped(cell->style);
}

void TExcelSheet::WriteDate(int column, int row, const QDate &date)
{
    Book::Cell *cell =
        Write(column, row, date.isValid() ? Book::NumberValue(Book::DaysOf(date, m_book->from1904)) : Book::Value());
    if (cell && date.isValid() && !Book::NumberFormat(m_book->styles.At(cell->style).format).IsDate())
        cell->style = m_book->styles.WithFormat(cell->style, QStringLiteral("yyyy-mm-dd"));
}

void TExcelSheet::WriteNumberWithDecimals(int column, int row, double number, int decimals)
{
    if (Book::Cell *cell = Write(column, row, Book::NumberValue(number)))
        cell->style = m_book->styles.WithFormat(cell->style, Book::NumberFormat::WithDecimals(decimals));
}

Ref<IExcelCell> TExcelSheet::Cell(int column, int row)
{
    return Ref<IExcelCell>(new TExcelCell(Ref<IExcelCells>(this), column, row));
}

TExcelSheets::TExcelSheets(std::shared_ptr<Book::Workbook> book) : m_book(std::move(book))
{
    AddMissing();
}

void TExcelSheets::AddMissing()
{
    while (m_sheets.size() < m_book->sheets.size())
        m_sheets.push_back(MakeRef<TExcelSheet>(m_book, static_cast<int>(m_sheets.size())));
}

IExcelSheet *TExcelSheets::Sheet(int index)
{
    return index >= 0 && index < Count() ? m_sheets[static_cast<size_t>(index)].Get() : nullptr;
}

IExcelSheet *TExcelSheets::Find(const QString &name)
{
    const auto sheet = std::ranges::find_if(m_sheets, [&](const auto &candidate) { return candidate->Name() == name; });
    return sheet == m_sheets.end() ? nullptr : sheet->Get();
}

IExcelSheet *TExcelSheets::Copy(int index, const QString &name)
{
    const auto copy = [&] { return Sheet(index) && m_book->CopySheet(index, name); };
    if (!Kept("TExcelSheets.Copy", false, copy))
        return nullptr;
    AddMissing();
    return m_sheets.back().Get();
}
