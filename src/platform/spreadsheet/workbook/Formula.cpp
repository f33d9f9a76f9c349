#include "Formula.h"

#include <algorithm>

namespace Book {

QString ColumnName(int column)
{
    QString name;
    for (int rest = column + 1; rest > 0; rest = (rest - 1) / 26)
        name.prepend(QChar('A' + (rest - 1) % 26));
    return name;
}

int OperatorStrength(QStringView sign)
{
    static constexpr QStringView Levels[StrongestOperator] = {u" = < > <= >= <> ", u" & ", u" + - ", u" * / ", u" ^ "};
    for (int level = 0; level < StrongestOperator; ++level) {
        if (Levels[level].contains(u' ' + sign.toString() + u' '))
            return level + 1;
    }
    return 0;
}

static bool IsWordPart(QChar c)
{
    return c.isLetterOrNumber() || c == '_' || c == '.' || c == '\\' || c == '?';
}

void Reference::AppendTo(QString &text) const
{
    if (!sheet.isEmpty()) {
        const bool plain = std::ranges::all_of(sheet, [](QChar c) { return c.isLetter() || c == '_'; });
        text += plain ? sheet + '!' : '\'' + QString(sheet).replace('\'', QLatin1String("''")) + QLatin1String("'!");
    }
    const bool wholeColumns = isArea && area.firstRow == 0 && area.lastRow == RowLimit - 1;
    const bool wholeRows = isArea && area.firstColumn == 0 && area.lastColumn == ColumnLimit - 1;
    const auto corner = [&](int column, bool fixedColumn, int row, bool fixedRow) {
        if (!wholeRows || wholeColumns)
            (fixedColumn ? text += '$' : text) += ColumnName(column);
        if (!wholeColumns)
            (fixedRow ? text += '$' : text) += QString::number(row + 1);
    };
    corner(area.firstColumn, fixedFirstColumn, area.firstRow, fixedFirstRow);
    if (isArea) {
        text += ':';
        corner(area.lastColumn, fixedLastColumn, area.lastRow, fixedLastRow);
    }
}

qsizetype Tokenizer::QuotedEnd(qsizetype from, QChar quote) const
{
    for (qsizetype i = from; i < m_formula.size(); ++i) {
        if (m_formula[i] != quote)
            continue;
        if (i + 1 == m_formula.size() || m_formula[i + 1] != quote)
            return i;
        ++i;
    }
    return -1;
}

namespace {

struct Corner {
    int column = -1;
    int row = -1;
    bool fixedColumn = false;
    bool fixedRow = false;
};

// Reads "$AB$12", "$AB" or "$12" and gives the place behind it, or -1.
qsizetype ReadCorner(QStringView text, qsizetype at, Corner &corner)
{
    const auto dollar = [&] {
        const bool found = at < text.size() && text[at] == '$';
        at += found;
        return found;
    };
    bool fixed = dollar();
    int column = 0;
    for (; at < text.size() && column <= ColumnLimit; ++at) {
        const char16_t letter = text[at].unicode() & ~0x20;
        if (letter < 'A' || letter > 'Z' || text[at].unicode() > 'z')
            break;
        column = column * 26 + letter - 'A' + 1;
    }
    if (column > ColumnLimit)
        return -1;
    if (column) {
        corner.column = column - 1;
        corner.fixedColumn = fixed;
        fixed = dollar();
    }
    qint64 row = 0;
    for (; at < text.size() && text[at] >= '0' && text[at] <= '9' && row <= RowLimit; ++at)
        row = row * 10 + text[at].unicode() - '0';
    if (row > RowLimit || (!row && (fixed || !column)))
        return -1;
    corner.row = static_cast<int>(row) - 1;
    corner.fixedRow = row && fixed;
    return at;
}

} // namespace

bool Tokenizer::TakeReference(Token &token)
{
    qsizetype at = m_position;
    Reference reference;
    if (m_formula[at] == '\'') {
        const qsizetype end = QuotedEnd(at + 1, '\'');
        if (end < 0 || end + 1 >= m_formula.size() || m_formula[end + 1] != '!')
            return false;
        reference.sheet =
            m_formula.mid(at + 1, end - at - 1).toString().replace(QLatin1String("''"), QLatin1String("'"));
        at = end + 2;
    } else {
        qsizetype end = at;
        while (end < m_formula.size() && IsWordPart(m_formula[end]))
            ++end;
        if (end > at && end < m_formula.size() && m_formula[end] == '!') {
            reference.sheet = m_formula.mid(at, end - at).toString();
            at = end + 1;
        }
    }
    Corner first;
    at = ReadCorner(m_formula, at, first);
    if (at < 0)
        return false;
    Corner last;
    const qsizetype end = at < m_formula.size() && m_formula[at] == ':' ? ReadCorner(m_formula, at + 1, last) : -1;
    const bool isArea = end > 0 && (last.row < 0) == (first.row < 0) && (last.column < 0) == (first.column < 0);
    if (isArea)
        at = end;
    else if (first.row < 0 || first.column < 0)
        return false;
    if (at < m_formula.size() && (IsWordPart(m_formula[at]) || m_formula[at] == '(' || m_formula[at] == '!'))
        return false;
    if (!isArea)
        last = first;
    reference.isArea = isArea;
    reference.area = {first.column < 0 ? 0 : std::min(first.column, last.column),
                      first.row < 0 ? 0 : std::min(first.row, last.row),
                      last.column < 0 ? ColumnLimit - 1 : std::max(first.column, last.column),
                      last.row < 0 ? RowLimit - 1 : std::max(first.row, last.row)};
    reference.fixedFirstColumn = first.fixedColumn;
    reference.fixedFirstRow = first.fixedRow;
    reference.fixedLastColumn = last.fixedColumn;
    reference.fixedLastRow = last.fixedRow;
    token.kind = Token::Reference;
    token.text = Take(at - m_position);
    token.reference = reference;
    m_position = at;
    return true;
}

bool Tokenizer::TakeWord(Token &token)
{
    qsizetype end = m_position;
    while (end < m_formula.size()
           && (IsWordPart(m_formula[end]) || m_formula[end] == '!' || m_formula[end] == '[' || m_formula[end] == ']'
               || m_formula[end] == '$'))
        ++end;
    if (end == m_position)
        return false;
    token.text = Take(end - m_position);
    token.kind = end < m_formula.size() && m_formula[end] == '(' ? Token::Function : Token::Name;
    m_position = end;
    return true;
}

static qsizetype NumberEnd(QStringView text, qsizetype at)
{
    const auto digits = [&] {
        while (at < text.size() && text[at] >= '0' && text[at] <= '9')
            ++at;
    };
    digits();
    if (at < text.size() && text[at] == '.') {
        ++at;
        digits();
    }
    if (at + 1 < text.size() && (text[at] == 'E' || text[at] == 'e')) {
        const qsizetype exponent = at + 1 + (text[at + 1] == '+' || text[at + 1] == '-');
        if (exponent < text.size() && text[exponent].isDigit()) {
            at = exponent;
            digits();
        }
    }
    return at;
}

Token Tokenizer::Next()
{
    Token token;
    const qsizetype start = m_position;
    while (m_position < m_formula.size() && m_formula[m_position].isSpace())
        ++m_position;
    const auto finish = [&](Token::Kind kind, qsizetype length) {
        token.kind = kind;
        token.text = Take(length);
        m_position += length;
    };
    if (m_position < m_formula.size()) {
        const QChar c = m_formula[m_position];
        const QStringView rest = m_formula.mid(m_position);
        if (c == '"') {
            const qsizetype end = QuotedEnd(m_position + 1, '"');
            token.kind = Token::Text;
            token.text = m_formula.mid(m_position + 1, (end < 0 ? m_formula.size() : end) - m_position - 1);
            m_position = end < 0 ? m_formula.size() : end + 1;
        } else if (c == '#') {
            qsizetype length = 1;
            while (length < rest.size() && (rest[length].isLetterOrNumber() || rest[length] == '/'))
                ++length;
            if (length < rest.size() && (rest[length] == '!' || rest[length] == '?'))
                ++length;
            finish(Token::Error, length);
        } else if (TakeReference(token)) {
        } else if ((c >= '0' && c <= '9') || c == '.') {
            finish(Token::Number, std::max<qsizetype>(1, NumberEnd(m_formula, m_position) - m_position));
        } else if (c == '(' || c == ')' || c == ',') {
            finish(c == '(' ? Token::Open : c == ')' ? Token::Close : Token::Comma, 1);
        } else if (c == '{' || c == '}' || c == ';') {
            finish(Token::Brace, 1);
        } else if (!TakeWord(token)) {
            const bool two = rest.startsWith(QLatin1String("<=")) || rest.startsWith(QLatin1String(">="))
                || rest.startsWith(QLatin1String("<>"));
            finish(Token::Operator, two ? 2 : 1);
        }
    }
    token.source = m_formula.mid(start, m_position - start);
    return token;
}

QString MoveReferences(const QString &formula, const std::function<bool(Reference &)> &move)
{
    QString result;
    Tokenizer tokens(formula);
    for (Token token = tokens.Next(); token.kind != Token::End; token = tokens.Next()) {
        if (token.kind != Token::Reference) {
            result += token.source;
            continue;
        }
        result += token.source.left(token.source.size() - token.text.size());
        if (move(token.reference))
            token.reference.AppendTo(result);
        else
            result += QLatin1String("#REF!");
    }
    return result;
}

QString CopiedFormula(const QString &formula, int columns, int rows)
{
    return MoveReferences(formula, [&](Reference &reference) {
        Area &area = reference.area;
        const bool wholeColumns = area.firstRow == 0 && area.lastRow == RowLimit - 1;
        const bool wholeRows = area.firstColumn == 0 && area.lastColumn == ColumnLimit - 1;
        // What leaves the sheet on one side comes in on the other.
        const auto move = [](int &place, bool fixed, int by, int limit) {
            if (!fixed)
                place = ((place + by) % limit + limit) % limit;
        };
        if (!wholeRows) {
            move(area.firstColumn, reference.fixedFirstColumn, columns, ColumnLimit);
            move(area.lastColumn, reference.isArea ? reference.fixedLastColumn : reference.fixedFirstColumn, columns,
                 ColumnLimit);
        }
        if (!wholeColumns) {
            move(area.firstRow, reference.fixedFirstRow, rows, RowLimit);
            move(area.lastRow, reference.isArea ? reference.fixedLastRow : reference.fixedFirstRow, rows, RowLimit);
        }
        return true;
    });
}

bool RowShift::Move(int &place) const
{
    if (place < row)
        return true;
    if (count < 0 && place < row - count)
        return false;
    place += count;
    return true;
}

bool RowShift::Move(int &firstRow, int &lastRow) const
{
    if (firstRow == 0 && lastRow == RowLimit - 1)
        return true;
    const int goneEnd = count < 0 ? row - count : row;
    if (firstRow >= row && lastRow < goneEnd)
        return false;
    firstRow = firstRow < row ? firstRow : std::max(firstRow, goneEnd) + count;
    lastRow = lastRow < row ? lastRow : lastRow < goneEnd ? row - 1 : lastRow + count;
    lastRow = std::min(lastRow, RowLimit - 1);
    return true;
}

} // namespace Book
