#pragma once

#include "Workbook.h"

namespace Book {

// Works out the formulas of a workbook after cells have changed, since not every program that opens the file
// does. Those with a function unknown here keep the result that they had.
class Calculator {
public:
    explicit Calculator(Workbook &book) : m_book(book), m_states(book.formulas.size(), State::Waiting) { }
    void Run();
    // Works out what the file has no good result for. Some programs write 0 in place of the texts that formulas
    // gave: of those only the texts.
    void Complete(bool zerosMayBeTexts);

private:
    enum class State : quint8 { Waiting, Running, Done };
    struct Unknown { }; // thrown where a formula can't be worked out
    struct Deferred { }; // thrown where too many formulas wait for each other

    // A single value, or the cells of an area.
    struct Operand {
        Value value;
        const Sheet *sheet = nullptr;
        Area area;
    };

    void Compute(size_t number);
    void Store(Formula &formula, const Value &result) const;
    Value Parse(const QString &formula, int sheet);
    Operand Expression(int above);
    Operand Single();
    Operand Call(const QString &name);
    Operand Take(const Reference &reference);
    Value ValueOf(const Operand &operand);
    Value CellValue(const Cell &cell);
    Value NewText(const QString &text); // an empty one is something else than a blank cell
    Value Combine(const QString &sign, const Value &left, const Value &right);
    int Compare(const Value &left, const Value &right) const;
    double NumberOf(const Value &value) const;
    QString TextOf(const Value &value) const;
    template <class Visit>
    void ForEach(const std::vector<Operand> &operands, Visit &&visit);
    Value Aggregate(const QString &name, const std::vector<Operand> &operands);
    Value Function(const QString &name, const std::vector<Operand> &operands);
    // The place of a value in a row or column, from 0; -1 when it is not there.
    int Search(const Value &wanted, const Sheet &sheet, const Area &line, bool exact);
    bool Lookup(const QString &name, const std::vector<Operand> &operands, Value &result);
    Value TextFunction(const QString &name, const std::vector<Value> &values);

    Workbook &m_book;
    std::vector<State> m_states;
    bool m_completes = false; // good results stay
    int m_depth = 0;
    qint64 m_visits = 0;
    qint64 m_searched = 0;
    qint64 m_newText = 0;

    // Of the formula at work.
    int m_sheet = 0;
    Tokenizer *m_tokens = nullptr;
    Token m_token;
};

} // namespace Book
