#pragma once

#include <QStringList>

#include <optional>
#include <span>
#include <vector>

// An arithmetic expression of the tax formulas, parsed once and computed many times.
//
// It knows + - * / and parentheses, the comparisons > < >= <= = <> with the values 1 and 0, & for "and",
// max(a,b,...), and c:v, which is v when c holds and else 0. From the loosest to the tightest:  :  &  comparisons
// + -  * /. A number has no sign of its own: a minus may stand where nothing but a sum is under way, so -5+3 and
// 2+(-3) can be read and 3*(-5) can't.
class TCalcExpr {
public:
    // names stand for values given later. Raises ConvertError when the text can't be read.
    explicit TCalcExpr(const QString &text, const QStringList &names = {});

    // Raises Error on a division by zero. Every step keeps fifteen significant digits.
    double Evaluate(std::span<const double> values = {}) const;

private:
    class Parser;
    enum class Action : quint8 {
        Number,
        Name,
        Negate,
        Add,
        Subtract,
        Multiply,
        Divide,
        Greater,
        Less,
        GreaterEqual,
        LessEqual,
        Equal,
        NotEqual,
        And,
        When,
        Max,
    };
    struct Step {
        Action action;
        size_t name = 0;
        double number = 0;
    };

    static double Compute(Action action, double left, double right);

    std::vector<Step> m_steps; // in the order of computation
};

// The number that the whole text is, with blanks around it allowed.
std::optional<double> ReadNumber(QStringView text);
