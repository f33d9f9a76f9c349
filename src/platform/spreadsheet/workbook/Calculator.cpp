#include "Calculator.h"

#include <algorithm>
#include <cmath>

namespace Book {

static constexpr int Deepest = 200;
static constexpr qint64 MostVisits = 100'000'000;

void Calculator::Complete(bool zerosMayBeTexts)
{
    m_completes = true;
    for (size_t i = 0; i < m_states.size(); ++i) {
        const Formula &formula = m_book.formulas[i];
        const bool isZero = formula.result.kind == Kind::Number && formula.result.number == 0;
        if (formula.stored == Formula::Stored::Good && !(zerosMayBeTexts && isZero))
            m_states[i] = State::Done;
    }
    Run();
    for (Formula &formula : m_book.formulas) { // nobody may take it for nothing
        if (formula.stored == Formula::Stored::None)
            formula.result = NumberValue(errName, Kind::Error);
    }
}

void Calculator::Store(Formula &formula, const Value &result) const
{
    if (m_completes && formula.stored == Formula::Stored::Good && result.kind != Kind::Text)
        return;
    const bool isEmpty = result.kind == Kind::Text && m_book.texts.At(result.index).empty();
    formula.result = isEmpty ? Value() : result;
    formula.stored = Formula::Stored::Good;
}

void Calculator::Run()
{
    static constexpr int TurnAfter = 10;
    const size_t count = m_states.size();
    // Long rows of formulas may need each other in either direction: where one way gets stuck, the other is tried.
    int stuck = 0;
    for (bool backwards = false; stuck < 2; backwards = !backwards) {
        int waiting = 0;
        ++stuck;
        for (size_t place = 0; place < count && waiting < TurnAfter; ++place) {
            const size_t i = backwards ? count - 1 - place : place;
            if (m_states[i] != State::Waiting)
                continue;
            try {
                Compute(i);
                stuck = 0;
            } catch (Deferred) {
                ++waiting;
            }
        }
    }
}

void Calculator::Compute(size_t number)
{
    if (m_depth >= Deepest)
        throw Deferred();
    const int depth = m_depth++;
    m_states[number] = State::Running;
    const int sheet = std::exchange(m_sheet, static_cast<int>(m_book.formulas[number].sheet));
    Tokenizer *const tokens = m_tokens;
    const Token token = m_token;
    bool deferred = false;
    try {
        const Value result = Parse(m_book.Text(m_book.formulas[number].text), m_sheet);
        Store(m_book.formulas[number], result);
    } catch (Unknown) {
        // Its result stays; the program that opens the file is told to work it out.
    } catch (Deferred) {
        deferred = true;
    }
    m_states[number] = deferred ? State::Waiting : State::Done;
    m_sheet = sheet;
    m_tokens = tokens;
    m_token = token;
    m_depth = depth;
    if (deferred)
        throw Deferred();
}

Value Calculator::Parse(const QString &formula, int sheet)
{
    m_sheet = sheet;
    Tokenizer tokens(formula);
    m_tokens = &tokens;
    m_token = tokens.Next();
    Value result = ValueOf(Expression(0));
    if (m_token.kind != Token::End)
        throw Unknown();
    return result.kind == Kind::Blank ? NumberValue(0) : result;
}

Calculator::Operand Calculator::Expression(int above)
{
    static constexpr int Nesting = 100;
    if (++m_depth > Deepest + Nesting)
        throw Unknown();
    Operand left = Single();
    while (m_token.kind == Token::Operator) {
        const QString sign = m_token.text.toString();
        if (sign == QLatin1String("%")) {
            left = {Combine(QStringLiteral("/"), ValueOf(left), NumberValue(100)), nullptr, {}};
            m_token = m_tokens->Next();
            continue;
        }
        const int strength = OperatorStrength(sign);
        if (!strength)
            throw Unknown();
        if (strength <= above)
            break;
        m_token = m_tokens->Next();
        const Operand right = Expression(strength);
        left = {Combine(sign, ValueOf(left), ValueOf(right)), nullptr, {}};
    }
    --m_depth;
    return left;
}

Calculator::Operand Calculator::Single()
{
    const Token token = m_token;
    m_token = m_tokens->Next();
    Operand result;
    switch (token.kind) {
    case Token::Number:
        result.value = NumberValue(token.text.toDouble());
        break;
    case Token::Text:
        result.value = NewText(token.text.toString().replace(QLatin1String("\"\""), QLatin1String("\"")));
        break;
    case Token::Error:
        result.value = NumberValue(ErrorCodeOf(token.text), Kind::Error);
        break;
    case Token::Reference:
        return Take(token.reference);
    case Token::Function:
        return Call(token.text.toString().toUpper());
    case Token::Open:
        result = Expression(0);
        if (m_token.kind != Token::Close)
            throw Unknown();
        m_token = m_tokens->Next();
        break;
    case Token::Operator: {
        const Value value = ValueOf(Expression(StrongestOperator));
        if (token.text != QLatin1String("-") && token.text != QLatin1String("+"))
            throw Unknown();
        result.value = token.text == QLatin1String("-") ? Combine(QStringLiteral("-"), NumberValue(0), value) : value;
        break;
    }
    case Token::Name: {
        const QString name = token.text.toString().toUpper();
        if (name != QLatin1String("TRUE") && name != QLatin1String("FALSE"))
            throw Unknown();
        result.value = NumberValue(name == QLatin1String("TRUE"), Kind::Boolean);
        break;
    }
    default:
        throw Unknown();
    }
    return result;
}

Calculator::Operand Calculator::Take(const Reference &reference)
{
    const int sheet = reference.sheet.isEmpty() ? m_sheet : m_book.FindSheet(reference.sheet);
    if (sheet < 0)
        throw Unknown();
    return {{}, m_book.sheets[static_cast<size_t>(sheet)].get(), reference.area};
}

Value Calculator::CellValue(const Cell &cell)
{
    if (cell.kind != Kind::Formula)
        return cell.Value();
    if (m_states[cell.index] == State::Running)
        throw Unknown();
    if (m_states[cell.index] == State::Waiting)
        Compute(cell.index);
    const Formula &formula = m_book.formulas[cell.index];
    if (formula.stored == Formula::Stored::None)
        throw Unknown();
    return formula.result.kind == Kind::Blank ? NewText({}) : formula.result;
}

Value Calculator::ValueOf(const Operand &operand)
{
    if (!operand.sheet)
        return operand.value;
    const Area &area = operand.area;
    if (area.firstColumn != area.lastColumn || area.firstRow != area.lastRow)
        throw Unknown();
    const Cell *cell = operand.sheet->Find(area.firstColumn, area.firstRow);
    return cell ? CellValue(*cell) : Value();
}

// Formulas can double a text from cell to cell.
Value Calculator::NewText(const QString &text)
{
    static constexpr qsizetype Longest = 32767;
    static constexpr qint64 MostText = 50'000'000;
    if (text.size() > Longest)
        return NumberValue(errValue, Kind::Error);
    if ((m_newText += text.size()) > MostText)
        throw Unknown();
    Value value;
    value.index = m_book.texts.Add(text.toStdString());
    value.kind = Kind::Text;
    return value;
}

QString Calculator::TextOf(const Value &value) const
{
    switch (value.kind) {
    case Kind::Text:
        return m_book.Text(value.index);
    case Kind::Number:
        return PlainText(value.number);
    case Kind::Boolean:
        return value.number != 0 ? QStringLiteral("TRUE") : QStringLiteral("FALSE");
    default:
        return {};
    }
}

double Calculator::NumberOf(const Value &value) const
{
    if (value.kind != Kind::Text)
        return value.kind == Kind::Blank ? 0 : value.number;
    bool good = false;
    const double number = m_book.Text(value.index).toDouble(&good);
    return good ? number : std::nan("");
}

int Calculator::Compare(const Value &left, const Value &right) const
{
    const bool leftIsText = left.kind == Kind::Text || (left.kind == Kind::Blank && right.kind == Kind::Text);
    const bool rightIsText = right.kind == Kind::Text || (right.kind == Kind::Blank && left.kind == Kind::Text);
    if (leftIsText && rightIsText)
        return TextOf(left).compare(TextOf(right), Qt::CaseInsensitive);
    if (leftIsText != rightIsText)
        return leftIsText ? 1 : -1;
    const double difference = NumberOf(left) - NumberOf(right);
    return difference < 0 ? -1 : difference > 0;
}

Value Calculator::Combine(const QString &sign, const Value &left, const Value &right)
{
    for (const Value &side : {left, right}) {
        if (side.kind == Kind::Error)
            return side;
    }
    const char16_t first = sign[0].unicode();
    if (first == '&')
        return NewText(TextOf(left) + TextOf(right));
    if (first == '<' || first == '>' || first == '=') {
        const int order = Compare(left, right);
        const bool holds = (order < 0 && first == '<') || (order > 0 && sign.contains('>'))
            || (order == 0 && sign != QLatin1String("<>") && sign.contains('='));
        return NumberValue(holds, Kind::Boolean);
    }
    const double a = NumberOf(left);
    const double b = NumberOf(right);
    if (std::isnan(a) || std::isnan(b))
        return NumberValue(errValue, Kind::Error);
    switch (first) {
    case '+':
        return NumberValue(a + b);
    case '-':
        return NumberValue(a - b);
    case '*':
        return NumberValue(a * b);
    case '/':
        return b == 0 ? NumberValue(errDivision, Kind::Error) : NumberValue(a / b);
    default:
        return NumberValue(std::pow(a, b));
    }
}

// Each value that the operands hold, with whether it stands in a cell.
template <class Visit>
void Calculator::ForEach(const std::vector<Operand> &operands, Visit &&visit)
{
    for (const Operand &operand : operands) {
        if (!operand.sheet) {
            visit(operand.value, false);
            continue;
        }
        const Area &area = operand.area;
        const auto &rows = operand.sheet->rows;
        for (auto row = std::ranges::lower_bound(rows, area.firstRow, {}, &Row::index);
             row != rows.end() && row->index <= area.lastRow; ++row) {
            for (auto cell = std::ranges::lower_bound(row->cells, area.firstColumn, {}, &Cell::column);
                 cell != row->cells.end() && cell->column <= area.lastColumn; ++cell) {
                if (++m_visits > MostVisits)
                    throw Unknown();
                if (cell->kind != Kind::Blank)
                    visit(CellValue(*cell), true);
            }
        }
    }
}

Value Calculator::Aggregate(const QString &name, const std::vector<Operand> &operands)
{
    double sum = 0;
    double product = 1;
    double least = INFINITY;
    double most = -INFINITY;
    int numbers = 0;
    int values = 0;
    Value error;
    ForEach(operands, [&](const Value &value, bool inCell) {
        ++values;
        if (value.kind == Kind::Error && error.kind == Kind::Blank)
            error = value;
        if (value.kind != Kind::Number && (inCell || value.kind != Kind::Boolean))
            return;
        ++numbers;
        sum += value.number;
        product *= value.number;
        least = std::min(least, value.number);
        most = std::max(most, value.number);
    });
    if (name == QLatin1String("COUNT"))
        return NumberValue(numbers);
    if (name == QLatin1String("COUNTA"))
        return NumberValue(values);
    if (error.kind == Kind::Error)
        return error;
    if (name == QLatin1String("SUM"))
        return NumberValue(sum);
    if (name == QLatin1String("AVERAGE"))
        return numbers ? NumberValue(sum / numbers) : NumberValue(errDivision, Kind::Error);
    return NumberValue(!numbers                           ? 0
                           : name == QLatin1String("MIN") ? least
                           : name == QLatin1String("MAX") ? most
                                                          : product);
}

Value Calculator::Function(const QString &name, const std::vector<Operand> &operands)
{
    static const QStringList Aggregates{QStringLiteral("SUM"),    QStringLiteral("AVERAGE"), QStringLiteral("MIN"),
                                        QStringLiteral("MAX"),    QStringLiteral("COUNT"),   QStringLiteral("COUNTA"),
                                        QStringLiteral("PRODUCT")};
    if (Aggregates.contains(name))
        return Aggregate(name, operands);
    Value found;
    if (Lookup(name, operands, found))
        return found;
    std::vector<Value> values;
    for (const Operand &operand : operands)
        values.push_back(ValueOf(operand));
    const auto is = [&](const char *known, size_t count) {
        return name == QLatin1String(known) && values.size() == count;
    };
    if (is("IFERROR", 2))
        return values[values[0].kind == Kind::Error];
    if (is("ISERROR", 1))
        return NumberValue(values[0].kind == Kind::Error, Kind::Boolean);
    const bool anyError = name != QLatin1String("IF")
        && std::ranges::any_of(values, [](const Value &value) { return value.kind == Kind::Error; });
    if (anyError || (!values.empty() && values[0].kind == Kind::Error))
        return *std::ranges::find(values, Kind::Error, &Value::kind);
    if ((is("IF", 3) || is("IF", 2)) && std::isnan(NumberOf(values[0])))
        return NumberValue(errValue, Kind::Error);
    if (is("IF", 3) || is("IF", 2))
        return NumberOf(values[0]) != 0 ? values[1] : values.size() > 2 ? values[2] : NumberValue(0, Kind::Boolean);
    if (name == QLatin1String("AND") || name == QLatin1String("OR")) {
        const bool all = std::ranges::all_of(values, [&](const Value &value) { return NumberOf(value) != 0; });
        const bool any = std::ranges::any_of(values, [&](const Value &value) { return NumberOf(value) != 0; });
        return NumberValue(name == QLatin1String("AND") ? all : any, Kind::Boolean);
    }
    if (is("NOT", 1))
        return NumberValue(NumberOf(values[0]) == 0, Kind::Boolean);
    if (is("ABS", 1))
        return NumberValue(std::fabs(NumberOf(values[0])));
    if (is("INT", 1))
        return NumberValue(std::floor(NumberOf(values[0])));
    if (is("ROUND", 2)) {
        const int decimals = static_cast<int>(std::clamp(NumberOf(values[1]), -15.0, 15.0));
        const double scale = std::pow(10.0, std::max(0, -decimals));
        return NumberValue(FixedText(NumberOf(values[0]) / scale, std::max(0, decimals)).toDouble() * scale);
    }
    return TextFunction(name, values);
}

Calculator::Operand Calculator::Call(const QString &name)
{
    m_token = m_tokens->Next(); // the opening parenthesis
    std::vector<Operand> operands;
    while (m_token.kind != Token::Close) {
        operands.push_back(Expression(0));
        if (m_token.kind == Token::Comma)
            m_token = m_tokens->Next();
        else if (m_token.kind != Token::Close)
            throw Unknown();
    }
    m_token = m_tokens->Next();
    return {Function(name, operands), nullptr, {}};
}

} // namespace Book
