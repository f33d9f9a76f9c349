/*
 * Turns the text of an expression into a flat list of steps in postfix order and runs that list on
 * a stack of doubles. The constructor takes a text that is one plain number directly and leaves
 * the rest to the parser, which appends to the same m_steps. The parser holds operators and open
 * parentheses in m_waiting until their operands are written, so 1+2*3 becomes 1 2 3 * +. Evaluate
 * changes nothing in the object and doesn't check the stack: it relies on the parser having
 * refused a text whose operators and operands don't match.
 */
#include "CalcExpr.h"

#include "frame/Error.h"
#include "frame/Rounding.h"

#include <QVarLengthArray>

#include <algorithm>
#include <cmath>

std::optional<double> ReadNumber(QStringView text)
{
    bool read = false;
    const double number = text.trimmed().toDouble(&read);
    return read && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

// Operators wait until what binds tighter has been written; the steps come out in the order of computation.
class TCalcExpr::Parser {
public:
    // Lower case lets MAX( match the token below. names and steps are kept by reference and must
    // outlive the parser.
    Parser(const QString &text, const QStringList &names, std::vector<Step> &steps)
        : m_text(text.toLower()), m_names(names), m_steps(steps)
    { }

    void Run()
    {
        // Token takes at least one character or throws, so the loop ends.
        while (SkipBlanks())
            Token();
        // Refuses an empty text and one that ends in an operator, such as 3+.
        if (!m_operandBefore)
            Fail();
        Reduce(0);
        if (!m_waiting.empty())
            Fail(); // an open parenthesis
    }

private:
    struct Waiting {
        Action action;
        int level; // 0 for what opens a parenthesis
        int argument = 0; // of max, from 1; 0 in a plain parenthesis
    };
    struct Operator {
        QLatin1String text;
        Action action;
        int level;
    };
    static constexpr int Sum = 4;
    // The longer ones first, so that <= is not taken for <.
    static constexpr Operator Operators[] = {
        {QLatin1String(">="), Action::GreaterEqual, 3}, {QLatin1String("<="), Action::LessEqual, 3},
        {QLatin1String("<>"), Action::NotEqual, 3},     {QLatin1String(">"), Action::Greater, 3},
        {QLatin1String("<"), Action::Less, 3},          {QLatin1String("="), Action::Equal, 3},
        {QLatin1String(":"), Action::When, 1},          {QLatin1String("&"), Action::And, 2},
        {QLatin1String("+"), Action::Add, Sum},         {QLatin1String("-"), Action::Subtract, Sum},
        {QLatin1String("*"), Action::Multiply, 5},      {QLatin1String("/"), Action::Divide, 5},
    };

    [[noreturn]] void Fail() const { throw ConvertError(QStringLiteral("'%1' is not an expression").arg(m_text)); }

    bool SkipBlanks()
    {
        // Everything up to the blank counts, so tabs and line breaks are skipped too. A blank ends
        // a number: 1 2 is two operands in a row and fails.
        while (m_position < m_text.size() && m_text.at(m_position) <= QLatin1Char(' '))
            ++m_position;
        return m_position < m_text.size();
    }

    bool Take(QLatin1String token)
    {
        // The position moves only on a match, so Token can try one token after another at the same
        // place.
        if (!QStringView(m_text).sliced(m_position).startsWith(token))
            return false;
        m_position += token.size();
        return true;
    }

    void Token()
    {
        // The parenthesis is part of this token, so it has to be tried before the plain one, and
        // max followed by a blank is not the function.
        if (Take(QLatin1String("max(")))
            return Open(1);
        if (Take(QLatin1String("(")))
            return Open(0);
        if (Take(QLatin1String(")")))
            return Close();
        if (Take(QLatin1String(",")))
            return NextArgument();
        for (const Operator &candidate : Operators) {
            if (Take(candidate.text))
                return TwoOperands(candidate);
        }
        Value();
    }

    void Value()
    {
        if (m_operandBefore)
            Fail();
        // The longest matching name wins, so with the names ab and abc the text abc is the second.
        // Of equal names the first counts. Names go before numbers.
        const auto rest = QStringView(m_text).sliced(m_position);
        qsizetype length = 0;
        Step step{Action::Name};
        for (qsizetype index = 0; index < m_names.size(); ++index) {
            const QString &name = m_names.at(index);
            if (name.size() > length && rest.startsWith(name, Qt::CaseInsensitive)) {
                length = name.size();
                step.name = static_cast<size_t>(index);
            }
        }
        if (length == 0) {
            // Neither sign nor exponent belongs to a number here: 1e5 inside an expression fails
            // at the e, while as the whole text the constructor reads it. 1.2.3 is gathered whole
            // and then refused by ReadNumber.
            const auto partOfNumber = [](QChar c) { return (c >= u'0' && c <= u'9') || c == u'.'; };
            length = std::find_if_not(rest.begin(), rest.end(), partOfNumber) - rest.begin();
            const auto number = ReadNumber(rest.first(length));
            if (!number)
                Fail();
            step = {Action::Number, 0, *number};
        }
        m_position += length;
        m_steps.push_back(step);
        ++m_values;
        m_operandBefore = true;
    }

    void TwoOperands(const Operator &next)
    {
        // After an operand the operator takes two. Writing equal levels first makes them group
        // from the left: 8-3-2 becomes 8 3 - 2 -, which is 3.
        if (m_operandBefore) {
            Reduce(next.level);
            m_waiting.push_back({next.action, next.level});
        } else {
            // Here the operator is a sign. Before the first value it may follow anything that
            // waits, as in max(-1,2). Later only additions and plain parentheses may wait: 2+(-3)
            // passes, while 2-(-3) and max(1,-2) fail.
            const bool onlySums = std::all_of(m_waiting.begin(), m_waiting.end(), [](const Waiting &before) {
                return before.action == Action::Add || (before.level == 0 && before.argument == 0);
            });
            if (next.level != Sum || (m_values > 0 && !onlySums))
                Fail();
            // A plus sign needs no step. Negate waits at the level of sums, so -5*3 is computed as
            // -(5*3).
            if (next.action == Action::Subtract)
                m_waiting.push_back({Action::Negate, Sum});
        }
        m_operandBefore = false;
    }

    void Open(int argument)
    {
        if (m_operandBefore)
            Fail();
        // Max is only a filler for a plain parenthesis. Reduce stops at level 0, so this entry's
        // action is never written from there; the argument number decides.
        m_waiting.push_back({Action::Max, 0, argument});
    }

    void Write(Action action)
    {
        // Negate replaces one value by one; the other actions written here take two and leave one.
        m_steps.push_back({action});
        if (action != Action::Negate)
            --m_values;
    }

    // Writes what binds at least as tight as the level; a parenthesis holds it back.
    void Reduce(int level)
    {
        // The floor of 1 makes Reduce(0) write everything back to the nearest open parenthesis but
        // keep its entry, which EndArgument and Close still need.
        while (!m_waiting.empty() && m_waiting.back().level >= std::max(level, 1)) {
            Write(m_waiting.back().action);
            m_waiting.pop_back();
        }
    }

    void EndArgument()
    {
        // Refuses (), (1+) and an empty argument of max. The test for an empty m_waiting below
        // catches 1) and a comma outside parentheses, and lets the callers use back().
        if (!m_operandBefore)
            Fail();
        Reduce(0);
        if (m_waiting.empty())
            Fail();
        // max(4,9,2) becomes 4 9 Max 2 Max. The first argument has nothing to be compared with, so
        // max(4) writes no Max at all.
        if (m_waiting.back().argument > 1)
            Write(Action::Max); // of this argument and the largest so far
    }

    void NextArgument()
    {
        // The argument just ended must be written under its own number, before the count goes up.
        EndArgument();
        if (m_waiting.back().argument == 0)
            Fail();
        ++m_waiting.back().argument;
        m_operandBefore = false;
    }

    void Close()
    {
        EndArgument();
        // m_operandBefore stays true, since the closed parenthesis is itself an operand: (1)(2)
        // fails.
        m_waiting.pop_back();
    }

    const QString m_text;
    const QStringList &m_names;
    std::vector<Step> &m_steps;
    std::vector<Waiting> m_waiting;
    qsizetype m_position = 0;
    int m_values = 0; // not yet taken by an operator
    bool m_operandBefore = false;
};

TCalcExpr::TCalcExpr(const QString &text, const QStringList &names)
{
    if (const auto number = ReadNumber(text))
        m_steps.push_back({Action::Number, 0, *number});
    else
        Parser(text, names, m_steps).Run();
}

// Fifteen significant digits, as the result would have if it were written down and read again.
static double Written(double value)
{
    if (!std::isfinite(value))
        throw Error(QStringLiteral("floating point overflow"));
    // A whole number below 1e15 has no more than fifteen digits and skips the rounding. Without
    // rounding, tails such as that of 0.1+0.2, which is 0.30000000000000004, would reach the exact
    // comparisons in Compute.
    return value == std::trunc(value) && std::abs(value) < 1e15 ? value : RoundTo(300, value);
}

// Both operands are already computed when this runs, so c:v doesn't shield v: 0:1/0 still raises
// the division error. For & and : anything but 0 holds. Comparisons group from the left as well:
// 3>2>1 is 1>1, which is 0.
double TCalcExpr::Compute(Action action, double left, double right)
{
    switch (action) {
    case Action::Add:
        return Written(left + right);
    case Action::Subtract:
        return Written(left - right);
    case Action::Multiply:
        return Written(left * right);
    case Action::Divide:
        if (right == 0)
            throw Error(QStringLiteral("division by zero"));
        return Written(left / right);
    case Action::Greater:
        return left > right;
    case Action::Less:
        return left < right;
    case Action::GreaterEqual:
        return left >= right;
    case Action::LessEqual:
        return left <= right;
    case Action::Equal:
        return left == right;
    case Action::NotEqual:
        return left != right;
    case Action::And:
        return left != 0 && right != 0;
    case Action::When:
        return left != 0 ? right : 0;
    case Action::Max:
        return std::max(left, right);
    default:
        Q_UNREACHABLE();
    }
}

// values must have one entry for each name, in the order of the names given to the constructor;
// the index is not checked.
double TCalcExpr::Evaluate(std::span<const double> values) const
{
    QVarLengthArray<double, 16> stack;
    for (const Step &step : m_steps) {
        switch (step.action) {
        case Action::Number:
            stack.append(step.number);
            break;
        case Action::Name:
            stack.append(values[step.name]);
            break;
        case Action::Negate:
            stack.last() = -stack.last();
            break;
        default: {
            // The right operand was written last and lies on top. The order matters for - and /
            // and the comparisons: 8 2 / is 8/2.
            const double right = stack.last();
            stack.removeLast();
            stack.last() = Compute(step.action, stack.last(), right);
        }
        }
    }
    return stack.last();
}
