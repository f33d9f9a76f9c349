/*
 * Does the work on a workbook in memory: its sheets, shared texts and styles, formulas and names.
 * Text and formula cells hold just an index into the shared tables, so reading a cell goes through
 * Result, which puts the last result in the place of a formula, and Display then turns that value
 * into text by the cell's style. SetValue and ShiftRows mark the workbook as changed, and
 * Calculate has to run before results are up to date again. Shifted rows and renamed sheets go
 * through MoveAllReferences, which rewrites formulas, names and validations alike.
 */
#include "Workbook.h"

#include "Calculator.h"
#include "frame/PlainText.h"

#include <QSet>

#include <algorithm>
#include <cmath>

namespace Book {

static constexpr struct {
    int code;
    const char *text;
} Errors[] = {{errNull, "#NULL!"}, {errDivision, "#DIV/0!"}, {errValue, "#VALUE!"}, {errReference, "#REF!"},
              {errName, "#NAME?"}, {errNumber, "#NUM!"},     {errMissing, "#N/A"}};

// An unknown code reads as #N/A, the same fallback that ErrorCodeOf takes for an unknown text.
const char *ErrorText(int code)
{
    for (const auto &error : Errors) {
        if (error.code == code)
            return error.text;
    }
    return "#N/A";
}

int ErrorCodeOf(QStringView text)
{
    for (const auto &error : Errors) {
        if (text == QLatin1String(error.text))
            return error.code;
    }
    return errMissing;
}

std::unique_ptr<Workbook> Workbook::New()
{
    auto book = std::make_unique<Workbook>();
    book->AddSheet(NameOfNew);
    return book;
}

Sheet &Workbook::AddSheet(const QString &name)
{
    sheets.push_back(std::make_unique<Sheet>());
    sheets.back()->name = name;
    return *sheets.back();
}

int Workbook::FindSheet(const QString &name) const
{
    // The first match wins; AllowsName uses this search to keep names unique in any letter case.
    for (size_t i = 0; i < sheets.size(); ++i) {
        if (sheets[i]->name.compare(name, Qt::CaseInsensitive) == 0)
            return static_cast<int>(i);
    }
    return -1;
}

bool Workbook::AllowsName(const QString &name) const
{
    static constexpr QStringView Forbidden = u"[]:*?/\\";
    // The length counts UTF-16 units. An apostrophe is refused at either end but allowed inside,
    // so "Bob's" passes and "'Bob" does not.
    return !name.isEmpty() && name.size() <= 31 && !name.startsWith('\'') && !name.endsWith('\'') && FindSheet(name) < 0
        && std::ranges::none_of(name, [](QChar c) { return Forbidden.contains(c); });
}

int Workbook::ShownSheet() const
{
    const auto visible = [](const auto &sheet) { return sheet->visibility == Visibility::Visible; };
    if (active < static_cast<int>(sheets.size()) && visible(sheets[static_cast<size_t>(active)]))
        return active;
    const auto first = std::ranges::find_if(sheets, visible);
    // With no visible sheet at all it gives 0, even when there are no sheets, so the caller has to
    // check before indexing.
    return first == sheets.end() ? 0 : static_cast<int>(first - sheets.begin());
}

Value Workbook::TextValue(QStringView text)
{
    Value value;
    // An empty text is not stored; the value stays as it was constructed, without an index into
    // the texts.
    if (!text.isEmpty()) {
        value.index = texts.Add(text.toUtf8().toStdString());
        value.kind = Kind::Text;
    }
    return value;
}

QString Workbook::Text(quint32 index) const
{
    const std::string_view text = texts.At(index);
    return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

Value Workbook::FormulaValue(const QString &text, int sheet, const Value &result)
{
    // Every call adds an entry, even for a formula text used before, because each formula has its
    // own sheet and result. Only the text itself is shared.
    formulas.push_back({texts.Add(text.toStdString()), static_cast<quint32>(sheet), result});
    Value value;
    value.index = static_cast<quint32>(formulas.size() - 1);
    value.kind = Kind::Formula;
    return value;
}

void Workbook::Calculate()
{
    // The flag is cleared after the run, so a run that ends in an exception leaves the workbook
    // marked as changed.
    if (changed && !formulas.empty())
        Calculator(*this).Run();
    changed = false;
}

Value Workbook::Result(const Cell &cell) const
{
    return cell.kind == Kind::Formula ? formulas[cell.index].result : cell.Value();
}

const NumberFormat &Workbook::FormatOf(quint16 style) const
{
    // The formats are parsed on first use and kept by style number. The list grows to the present
    // count of styles, so the number must be one that the style table gave out. Growing moves only
    // the pointers, and references returned earlier stay valid.
    if (style >= m_formats.size())
        m_formats.resize(static_cast<size_t>(styles.Count()));
    if (!m_formats[style])
        m_formats[style] = std::make_unique<const NumberFormat>(styles.At(style).format);
    return *m_formats[style];
}

QString Workbook::Display(const Cell &cell) const
{
    const Value value = Result(cell);
    switch (value.kind) {
    case Kind::Text:
        return Text(value.index);
    case Kind::Number:
        return FormatOf(cell.style).Text(value.number, from1904);
    case Kind::Boolean:
        return value.number != 0 ? QStringLiteral("TRUE") : QStringLiteral("FALSE");
    case Kind::Error:
        return QString::fromLatin1(ErrorText(static_cast<int>(value.number)));
    default:
        return {};
    }
}

// For a percent format the value is scaled to match the sign: 0.25 becomes PlainText of 25
// followed by "%". Anything but a number goes through Display.
QString Workbook::AmountText(const Cell &cell) const
{
    const Value value = Result(cell);
    if (value.kind != Kind::Number)
        return WithoutDashes(Display(cell));
    return FormatOf(cell.style).IsPercent() ? PlainText(value.number * 100) + u'%' : PlainText(value.number);
}

QString Workbook::DateText(const Cell &cell) const
{
    const Value value = Result(cell);
    // A value below 1 is only a time of day, so it has no date to show and takes the ordinary
    // display.
    const bool isDay = value.kind == Kind::Number && value.number >= 1 && FormatOf(cell.style).IsDate();
    return isDay ? DateOf(value.number, from1904).toString(Qt::ISODate) : WithoutDashes(Display(cell));
}

bool Workbook::Holds(const Cell &cell) const
{
    const Value value = Result(cell);
    // A text of nothing but spaces, tabs and line breaks counts as empty, and so does a formula
    // whose result is blank.
    return value.kind == Kind::Text ? texts.At(value.index).find_first_not_of(" \t\r\n") != std::string_view::npos
                                    : value.kind != Kind::Blank;
}

std::vector<quint32> Workbook::UsedTexts(std::vector<quint32> &places, quint32 &uses) const
{
    // Cells with the texts 5, 2 and 5 give the list {5, 2}, place 0 for text 5, place 1 for text
    // 2, NoText for the rest, and 3 uses.
    places.assign(texts.Count(), NoText);
    uses = 0;
    std::vector<quint32> used;
    for (const auto &sheet : sheets) {
        for (const Row &row : sheet->rows) {
            for (const Cell &cell : row.cells) {
                // Formulas that result in a text are not counted, since the cell's own kind is
                // Formula.
                if (cell.kind != Kind::Text)
                    continue;
                ++uses;
                if (places[cell.index] == NoText) {
                    places[cell.index] = static_cast<quint32>(used.size());
                    used.push_back(cell.index);
                }
            }
        }
    }
    return used;
}

Cell &Workbook::SetValue(int sheet, int column, int row, const Value &value)
{
    Cell &cell = sheets[static_cast<size_t>(sheet)]->Take(column, row);
    cell.Set(value);
    changed = true;
    return cell;
}

void Workbook::Merge(Sheet &sheet, const Area &area)
{
    // Merged areas must not overlap, so each one that meets the new area goes first. An area of a
    // single cell is not added, which makes this the way to undo a merge too.
    std::erase_if(sheet.merges, [&](const Area &other) { return other.Meets(area); });
    if (area.firstColumn != area.lastColumn || area.firstRow != area.lastRow)
        sheet.merges.push_back(area);
}

// The callback gets each reference together with the sheet of the formula it stands in, which it
// needs to resolve references that name no sheet. For a name that belongs to all sheets that
// number is -1.
void Workbook::MoveAllReferences(const std::function<bool(Reference &, int)> &move)
{
    const auto moved = [&](const QString &formula, int sheet) {
        return MoveReferences(formula, [&](Reference &reference) { return move(reference, sheet); });
    };
    // Add gives a new index when the text has changed. The old text stays in the table, because
    // other formulas or cells may share it.
    for (Formula &formula : formulas)
        formula.text = texts.Add(moved(Text(formula.text), static_cast<int>(formula.sheet)).toStdString());
    for (Name &entry : names)
        entry.formula = moved(entry.formula, entry.sheet);
    for (size_t i = 0; i < sheets.size(); ++i) {
        for (Validation &validation : sheets[i]->validations) {
            validation.formula1 = moved(validation.formula1, static_cast<int>(i));
            validation.formula2 = moved(validation.formula2, static_cast<int>(i));
        }
    }
}

bool Workbook::RenameSheet(int number, const QString &name)
{
    QString &current = sheets[static_cast<size_t>(number)]->name;
    if (current == name)
        return true;
    // A change of letter case alone, such as "data" to "Data", is refused by AllowsName because
    // the search finds the sheet itself; that case is let through here.
    if (!AllowsName(name) && (FindSheet(name) != number || name.isEmpty()))
        return false;
    MoveAllReferences([&](Reference &reference, int) {
        if (reference.sheet.compare(current, Qt::CaseInsensitive) == 0)
            reference.sheet = name;
        return true;
    });
    // This has to come last: current refers to the sheet's own name, and the callback above
    // compares the references with the old one.
    current = name;
    return true;
}

static void ShiftAreas(std::vector<Area> &areas, const RowShift &shift)
{
    // Move changes the rows in place and gives false for an area that is to be dropped, so one
    // pass both shifts and removes.
    std::erase_if(areas, [&](Area &area) { return !shift.Move(area.firstRow, area.lastRow); });
}

// New rows look like the one above them, the first ones like the row that was there.
static void InsertFormattedRows(std::vector<Row> &rows, const RowShift &shift, const Row *model)
{
    // Without a model no rows are inserted; those below have already moved and simply leave a gap
    // in the indexes.
    if (!model)
        return;
    Row blank = *model;
    // A copy of a hidden row would be hidden as well, and the new rows would not show.
    blank.hidden = false;
    for (Cell &cell : blank.cells)
        cell.Set({});
    // The rows are in order of their index, and those from the shift on have already moved down,
    // so this is the place where the gap begins. For row 5 and count 3 the new ones get 5, 6 and
    // 7.
    const auto place = std::find_if(rows.begin(), rows.end(), [&](const Row &row) { return row.index >= shift.row; });
    auto added = rows.insert(place, static_cast<size_t>(shift.count), blank);
    for (int i = 0; i < shift.count; ++i)
        (added++)->index = shift.row + i;
}

// A positive count inserts rows and a negative one removes them. It refuses a shift by nothing, a
// negative row and one that would push the last row to RowLimit or beyond; these checks come
// before anything is altered.
bool Workbook::ShiftRows(int number, const RowShift &shift)
{
    Sheet &sheet = *sheets[static_cast<size_t>(number)];
    const int last = sheet.rows.empty() ? 0 : sheet.rows.back().index;
    if (shift.row < 0 || !shift.count || std::max(last, shift.row) + qint64(shift.count) >= RowLimit)
        return false;
    const Row *above = sheet.FindRow(std::max(shift.row - 1, 0));
    // The model is copied because the next step moves and erases rows, after which the pointer may
    // show another row. From then on the pointer is only tested for null.
    const Row model = above ? *above : Row();
    std::erase_if(sheet.rows, [&](Row &row) { return !shift.Move(row.index); });
    if (shift.count > 0)
        InsertFormattedRows(sheet.rows, shift, above ? &model : nullptr);
    ShiftAreas(sheet.merges, shift);
    // Removing rows can shrink a merged area to one cell, which is no merge any more.
    std::erase_if(sheet.merges, [](const Area &area) {
        return area.firstColumn == area.lastColumn && area.firstRow == area.lastRow;
    });
    for (Validation &validation : sheet.validations)
        ShiftAreas(validation.areas, shift);
    // A validation goes once none of its areas is left.
    std::erase_if(sheet.validations, [](const Validation &validation) { return validation.areas.empty(); });
    std::erase_if(sheet.page.rowBreaks, [&](int &row) { return !shift.Move(row); });
    MoveAllReferences([&](Reference &reference, int own) {
        // A reference without a sheet means the sheet of its own formula; one with a sheet counts
        // when it names the shifted sheet. All others stay as they are.
        const bool meant =
            reference.sheet.isEmpty() ? own == number : reference.sheet.compare(sheet.name, Qt::CaseInsensitive) == 0;
        return !meant || shift.Move(reference.area.firstRow, reference.area.lastRow);
    });
    changed = true;
    return true;
}

bool Workbook::CopySheet(int number, const QString &name)
{
    if (!AllowsName(name))
        return false;
    const QString old = sheets[static_cast<size_t>(number)]->name;
    sheets.push_back(std::make_unique<Sheet>(*sheets[static_cast<size_t>(number)]));
    Sheet &copy = *sheets.back();
    copy.name = name;
    const int copyNumber = static_cast<int>(sheets.size()) - 1;
    for (Row &row : copy.rows) {
        for (Cell &cell : row.cells) {
            if (cell.kind == Kind::Formula) {
                // The copied cells still hold the indexes of the original's formulas. Each gets
                // its own entry, tied to the new sheet, so that later changes and results of the
                // two sheets stay apart.
                Formula formula = formulas[cell.index];
                formula.sheet = static_cast<quint32>(copyNumber);
                formulas.push_back(formula);
                cell.index = static_cast<quint32>(formulas.size() - 1);
            }
        }
    }
    // The count is taken before the loop because it appends to the same list. Only names that
    // belong to the copied sheet are doubled; those for all sheets stay single.
    for (size_t i = 0, count = names.size(); i < count; ++i) {
        if (names[i].sheet != number)
            continue;
        Name entry = names[i];
        entry.sheet = copyNumber;
        entry.formula = MoveReferences(entry.formula, [&](Reference &reference) {
            if (reference.sheet == old)
                reference.sheet = name;
            return true;
        });
        names.push_back(entry);
    }
    return true;
}

static constexpr int LongestChoices = 255;

// Choices that are too long for the cell's own rule stand on a hidden sheet, one column a list, behind a name.
QString Workbook::ListName(const QStringList &choices)
{
    static const QString store = QStringLiteral("_choices");
    if (FindSheet(store) < 0)
        AddSheet(store).visibility = Visibility::VeryHidden;
    const int number = FindSheet(store);
    Sheet &sheet = *sheets[static_cast<size_t>(number)];
    // Each list takes the first column after those in use, so earlier lists and the names that
    // point to them are not touched.
    const int column = sheet.ColumnCount();
    for (int i = 0; i < choices.size(); ++i)
        sheet.Take(column, i).Set(TextValue(choices[i]));
    Reference area;
    area.sheet = store;
    area.area = {column, 0, column, std::max<int>(0, static_cast<int>(choices.size()) - 1)};
    // All ends are fixed, so that the area means the same cells whichever cell the rule is used
    // from.
    area.isArea = area.fixedFirstColumn = area.fixedFirstRow = area.fixedLastColumn = area.fixedLastRow = true;
    names.push_back({QStringLiteral("_choices_%1").arg(column + 1), -1, area.Text(), true});
    return names.back().name;
}

void Workbook::SetChoices(int number, const Area &area, const QStringList &choices)
{
    const QString joined = choices.join(',');
    // A comma separates the choices within the rule, so a choice that contains one needs the
    // hidden sheet, however short the list is. The choices a and b fit and become "a,b" in quotes.
    const bool fits = joined.size() <= LongestChoices && choices.filter(QStringLiteral(",")).isEmpty();
    Validation validation;
    validation.areas = {area};
    validation.type = 3;
    validation.formula1 = fits ? '"' + QString(joined).replace('"', QLatin1String("\"\"")) + '"' : ListName(choices);
    validation.errorTitle = QStringLiteral("输入有误");
    validation.error = QStringLiteral("请从下拉列表中选择。");
    auto &validations = sheets[static_cast<size_t>(number)]->validations;
    // Only a rule for exactly this area is replaced; one that merely overlaps it stays. An empty
    // list of choices therefore just removes the rule.
    std::erase_if(validations, [&](const Validation &other) { return other.areas == validation.areas; });
    if (!choices.isEmpty())
        validations.push_back(validation);
}

int TextWidth(QStringView line)
{
    // Characters from U+1100 on count twice: two Latin letters and one Chinese character make 3 +
    // 1 = 4.
    const auto wide = std::ranges::count_if(line, [](QChar c) { return c.unicode() >= 0x1100; });
    return static_cast<int>(line.size() + wide);
}

static bool HasFixedDecimals(const QString &format)
{
    // "0.00" qualifies, while "General" and "#,##0" do not. The empty format is excluded by
    // itself, since all_of is true for it.
    return std::ranges::all_of(format, [](QChar c) { return c == u'0' || c == u'.'; }) && !format.isEmpty();
}

void Workbook::FitColumn(int number, int column)
{
    static constexpr int Widest = 100;
    Sheet &sheet = *sheets[static_cast<size_t>(number)];
    int width = 0;
    const auto measure = [&](const Cell &cell) {
        const QString text = Display(cell);
        for (const QStringView line : QStringView(text).split('\n'))
            width = std::max(width, TextWidth(line));
    };
    // With a fixed number of decimals the lowest and the highest number of a style are the widest.
    QHash<int, std::pair<const Cell *, const Cell *>> ends;
    for (const Row &row : sheet.rows) {
        const Cell *const cell = sheet.Find(column, row.index);
        if (!cell || cell->kind == Kind::Blank)
            continue;
        // Formulas are measured one by one too, since their own kind is not Number. For plain
        // numbers in a fixed format it is enough to note two cells for each style, which spares
        // formatting every number of a long column.
        if (cell->kind != Kind::Number || !HasFixedDecimals(styles.At(cell->style).format)) {
            measure(*cell);
            continue;
        }
        // A style seen for the first time gets two null pointers, so its first number becomes both
        // the lowest and the highest.
        auto &[lowest, highest] = ends[cell->style];
        if (!lowest || cell->number < lowest->number)
            lowest = cell;
        if (!highest || cell->number > highest->number)
            highest = cell;
    }
    for (const auto &[lowest, highest] : std::as_const(ends)) {
        measure(*lowest);
        measure(*highest);
    }
    // A column without any visible text keeps its width. Otherwise two characters of margin are
    // added after the cap, so 102 is the widest result.
    if (width)
        sheet.TakeColumn(column).width = std::min(width, Widest) + 2;
}

} // namespace Book
