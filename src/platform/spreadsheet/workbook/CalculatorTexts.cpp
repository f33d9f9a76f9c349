#include "Calculator.h"

#include <algorithm>
#include <cmath>

namespace Book {

static constexpr qint64 MostSearched = 2'000'000; // cells

int Calculator::Search(const Value &wanted, const Sheet &sheet, const Area &line, bool exact)
{
    const bool down = line.firstColumn == line.lastColumn;
    const int last = down ? std::min(line.lastRow, sheet.rows.empty() ? -1 : sheet.rows.back().index) - line.firstRow
                          : line.lastColumn - line.firstColumn;
    int found = -1;
    for (int i = 0; i <= last; ++i) {
        if (++m_searched > MostSearched)
            throw Unknown();
        const Cell *cell =
            down ? sheet.Find(line.firstColumn, line.firstRow + i) : sheet.Find(line.firstColumn + i, line.firstRow);
        if (!cell || cell->kind == Kind::Blank)
            continue;
        const Value value = CellValue(*cell);
        if ((value.kind == Kind::Text) != (wanted.kind == Kind::Text))
            continue;
        const int order = Compare(value, wanted);
        if (exact && order == 0)
            return i;
        if (!exact && order > 0)
            break; // in order, so that the rest is greater too
        found = exact ? -1 : i;
    }
    return found;
}

bool Calculator::Lookup(const QString &name, const std::vector<Operand> &operands, Value &result)
{
    const size_t count = operands.size();
    const auto number = [&](size_t place, double otherwise) {
        return place < count ? NumberOf(ValueOf(operands[place])) : otherwise;
    };
    const auto cellAt = [&](const Operand &area, double column, double row) {
        const Area &a = area.area;
        if (!(column >= 1 && row >= 1 && column <= a.lastColumn - a.firstColumn + 1
              && row <= a.lastRow - a.firstRow + 1))
            return NumberValue(errReference, Kind::Error);
        const Cell *cell =
            area.sheet->Find(a.firstColumn + static_cast<int>(column) - 1, a.firstRow + static_cast<int>(row) - 1);
        return cell ? CellValue(*cell) : Value();
    };
    const bool isTable = name == QLatin1String("VLOOKUP") && (count == 3 || count == 4);
    if ((isTable || (name == QLatin1String("MATCH") && (count == 2 || count == 3))) && operands[1].sheet) {
        const Value wanted = ValueOf(operands[0]);
        Area line = operands[1].area;
        if (isTable)
            line.lastColumn = line.firstColumn;
        const double order = number(isTable ? 3 : 2, 1);
        const QString text = TextOf(wanted);
        const bool pattern = text.contains('*') || text.contains('?');
        if (pattern || order < 0 || (line.firstColumn != line.lastColumn && line.firstRow != line.lastRow))
            throw Unknown();
        const int place = wanted.kind == Kind::Error ? -1 : Search(wanted, *operands[1].sheet, line, order == 0);
        result = place < 0 ? NumberValue(errMissing, Kind::Error)
            : isTable      ? cellAt(operands[1], number(2, 1), place + 1)
                           : NumberValue(place + 1);
        return true;
    }
    if (name == QLatin1String("INDEX") && (count == 2 || count == 3) && operands[0].sheet) {
        const Area &area = operands[0].area;
        const bool across = count == 2 && area.firstRow == area.lastRow;
        result = across ? cellAt(operands[0], number(1, 1), 1) : cellAt(operands[0], number(2, 1), number(1, 1));
        return true;
    }
    return false;
}

// The text of a number in a format whose every sign counts; ours leaves some out, so that numbers can be read.
static QString FormattedText(double number, const QString &format, bool from1904)
{
    const NumberFormat known(format);
    const bool plain = std::ranges::all_of(format, [](QChar c) { return QStringView(u"0#.%").contains(c); });
    return known.IsDate() || plain ? known.Text(number, from1904) : QString();
}

Value Calculator::TextFunction(const QString &name, const std::vector<Value> &values)
{
    const size_t count = values.size();
    const auto is = [&](const char *known, size_t fewest, size_t most) {
        return name == QLatin1String(known) && count >= fewest && count <= most;
    };
    const auto text = [&](size_t place) { return TextOf(values[place]); };
    const auto whole = [&](size_t place, double otherwise) {
        const double number = place < count ? NumberOf(values[place]) : otherwise;
        if (!(number >= 0 && number < 1e9))
            throw Unknown();
        return static_cast<qsizetype>(number);
    };
    if (is("LEFT", 1, 2))
        return NewText(text(0).left(whole(1, 1)));
    if (is("RIGHT", 1, 2))
        return NewText(text(0).right(whole(1, 1)));
    if (is("MID", 3, 3))
        return NewText(text(0).mid(std::max<qsizetype>(whole(1, 1), 1) - 1, whole(2, 0)));
    if (is("LEN", 1, 1))
        return NumberValue(static_cast<double>(text(0).size()));
    if (is("TRIM", 1, 1))
        return NewText(text(0).split(' ', Qt::SkipEmptyParts).join(' '));
    if (is("UPPER", 1, 1))
        return NewText(text(0).toUpper());
    if (is("LOWER", 1, 1))
        return NewText(text(0).toLower());
    if (is("CONCATENATE", 1, 30)) {
        QString all;
        for (size_t i = 0; i < count; ++i)
            all += text(i);
        return NewText(all);
    }
    if (is("CHOOSE", 2, 30)) {
        const auto place = static_cast<size_t>(whole(0, 0));
        return place >= 1 && place < count ? values[place] : NumberValue(errValue, Kind::Error);
    }
    if (is("TEXT", 2, 2) && values[0].kind == Kind::Number) {
        const QString shown = FormattedText(values[0].number, text(1), m_book.from1904);
        if (!shown.isEmpty())
            return NewText(shown);
    }
    if (is("DATE", 3, 3)) {
        const qsizetype year = whole(0, 0);
        if (year < 1900 || year > 9999)
            throw Unknown();
        const QDate month = QDate(static_cast<int>(year), 1, 1).addMonths(static_cast<int>(whole(1, 1)) - 1);
        return NumberValue(DaysOf(month.addDays(whole(2, 1) - 1), m_book.from1904));
    }
    const QDate date = count == 1 ? DateOf(static_cast<double>(whole(0, 0)), m_book.from1904) : QDate();
    if (is("YEAR", 1, 1))
        return NumberValue(date.year());
    if (is("MONTH", 1, 1))
        return NumberValue(date.month());
    if (is("DAY", 1, 1))
        return NumberValue(date.day());
    throw Unknown();
}

} // namespace Book
