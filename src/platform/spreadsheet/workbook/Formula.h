#pragma once

#include "Sheet.h"

#include <QStringView>

#include <functional>

namespace Book {

constexpr int RowLimit = 1048576;
constexpr int ColumnLimit = 16384;
// Cells can share a long formula: past so many characters of a file they keep only their values.
constexpr qint64 MostSharedText = 25'000'000;

// A cell or an area as a formula names it. Whole columns and rows are areas from edge to edge.
struct Reference {
    QString sheet; // "" = the formula's own
    Area area;
    bool isArea = false;
    bool fixedFirstColumn = false; // the $ signs
    bool fixedFirstRow = false;
    bool fixedLastColumn = false;
    bool fixedLastRow = false;

    void AppendTo(QString &text) const;
    QString Text() const
    {
        QString text;
        AppendTo(text);
        return text;
    }
};

struct Token {
    enum Kind { End, Number, Text, Reference, Name, Function, Error, Operator, Open, Close, Comma, Brace };

    Kind kind = End;
    QStringView source; // with the blanks before it
    QStringView text; // without; of a text without its quotes
    Book::Reference reference;
};

// Cuts a formula, without its equals sign, into tokens.
class Tokenizer {
public:
    explicit Tokenizer(QStringView formula) : m_formula(formula) { }
    Token Next();

private:
    QStringView Take(qsizetype length) { return m_formula.mid(m_position, length); }
    bool TakeReference(Token &token);
    bool TakeWord(Token &token);
    qsizetype QuotedEnd(qsizetype from, QChar quote) const;

    QStringView m_formula;
    qsizetype m_position = 0;
};

QString ColumnName(int column);

// How strongly an operator between two operands binds, from 1 on; 0 = none.
int OperatorStrength(QStringView sign);
constexpr int StrongestOperator = 5;

// The formula with each of its references passed through the function; where that says no stands #REF!.
QString MoveReferences(const QString &formula, const std::function<bool(Reference &)> &move);

// The formula of a cell so many columns and rows away from the one for which it was written.
QString CopiedFormula(const QString &formula, int columns, int rows);

// Rows that come in before a row (count > 0) or go from it on (count < 0). Both give false when nothing is left.
struct RowShift {
    int row = 0;
    int count = 0;

    bool Move(int &row) const;
    bool Move(int &firstRow, int &lastRow) const;
};

} // namespace Book
