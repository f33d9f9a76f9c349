/*
 * Translates formulas between their text and the binary steps of the xls format, in which operands
 * come before the operator that joins them. Decoder walks through the steps and keeps a stack of
 * partial texts, from which each operator or function takes its operands and puts back the joined
 * text. Encoder goes the other way: it parses tokens by operator strength and writes each operator
 * after its operands, choosing for each reference the class in which it is wanted. Both keep a
 * flag that any failure clears for good, and a formula counts only if the flag is still set and
 * nothing is left over. Functions, sheets and names are matched through the same tables in both
 * directions.
 */
#include "XlsFormula.h"

#include "Formula.h"
#include "Workbook.h"

#include <QtEndian>

#include <algorithm>

namespace Book {

namespace {

constexpr int XlsRows = 65536;
constexpr int XlsColumns = 256;
constexpr int LongestFormula = 8192;
constexpr int MostSteps = 4096; // in bytes; office programs allow half of it

// The values from stAdd to stRange run in the order of Operators, so that a step minus stAdd is an
// index into it; both have to change together.
enum Step : quint8 {
    stShared = 0x01,
    stAdd = 0x03,
    stUnion = 0x10,
    stRange = 0x11,
    stPlus = 0x12,
    stMinus = 0x13,
    stPercent = 0x14,
    stParen = 0x15,
    stMissing = 0x16,
    stText = 0x17,
    stAttribute = 0x19,
    stError = 0x1C,
    stBoolean = 0x1D,
    stInteger = 0x1E,
    stNumber = 0x1F,
    // From here on a step has a class in its upper bits: 0x20 reference, 0x40 value, 0x60 array.
    stFunction = 0x21,
    stVariableFunction = 0x22,
    stName = 0x23,
    stCell = 0x24,
    stArea = 0x25,
    stSubFormula = 0x29,
    stLostCell = 0x2A,
    stLostArea = 0x2B,
    stNearCell = 0x2C,
    stNearArea = 0x2D,
    stSheetCell = 0x3A,
    stSheetArea = 0x3B,
    stLostSheetCell = 0x3C,
    stLostSheetArea = 0x3D,
};

// From step stAdd on.
constexpr const char *Operators[] = {"+", "-", "*", "/", "^", "&", "<", "<=", "=", ">=", ">", "<>", " ", ",", ":"};

// Each letter is the class that an argument is wanted in; the last one goes for all that follow.
struct KnownFunction {
    const char *name;
    quint16 number;
    // When fewest and most are equal the number of arguments is not written with the call, and the
    // decoder takes it from here.
    qint8 fewest;
    qint8 most;
    const char *classes;
};

// The decoder searches by number and the encoder by name. As an example of the classes, "VR" for
// IF takes the condition as a value and both results as references.
constexpr KnownFunction Functions[] = {
    {"COUNT", 0, 0, 30, "R"},        {"IF", 1, 2, 3, "VR"},          {"ISNA", 2, 1, 1, "V"},
    {"ISERROR", 3, 1, 1, "V"},       {"SUM", 4, 0, 30, "R"},         {"AVERAGE", 5, 1, 30, "R"},
    {"MIN", 6, 1, 30, "R"},          {"MAX", 7, 1, 30, "R"},         {"ROW", 8, 0, 1, "R"},
    {"COLUMN", 9, 0, 1, "R"},        {"NA", 10, 0, 0, "V"},          {"STDEV", 12, 1, 30, "R"},
    {"FIXED", 14, 2, 3, "V"},        {"SIN", 15, 1, 1, "V"},         {"COS", 16, 1, 1, "V"},
    {"TAN", 17, 1, 1, "V"},          {"PI", 19, 0, 0, "V"},          {"SQRT", 20, 1, 1, "V"},
    {"EXP", 21, 1, 1, "V"},          {"LN", 22, 1, 1, "V"},          {"LOG10", 23, 1, 1, "V"},
    {"ABS", 24, 1, 1, "V"},          {"INT", 25, 1, 1, "V"},         {"SIGN", 26, 1, 1, "V"},
    {"ROUND", 27, 2, 2, "V"},        {"LOOKUP", 28, 2, 3, "VR"},     {"INDEX", 29, 2, 4, "RV"},
    {"REPT", 30, 2, 2, "V"},         {"MID", 31, 3, 3, "V"},         {"LEN", 32, 1, 1, "V"},
    {"VALUE", 33, 1, 1, "V"},        {"TRUE", 34, 0, 0, "V"},        {"FALSE", 35, 0, 0, "V"},
    {"AND", 36, 1, 30, "R"},         {"OR", 37, 1, 30, "R"},         {"NOT", 38, 1, 1, "V"},
    {"MOD", 39, 2, 2, "V"},          {"VAR", 46, 1, 30, "R"},        {"TEXT", 48, 2, 2, "V"},
    {"RAND", 63, 0, 0, "V"},         {"MATCH", 64, 2, 3, "VR"},      {"DATE", 65, 3, 3, "V"},
    {"TIME", 66, 3, 3, "V"},         {"DAY", 67, 1, 1, "V"},         {"MONTH", 68, 1, 1, "V"},
    {"YEAR", 69, 1, 1, "V"},         {"WEEKDAY", 70, 1, 2, "V"},     {"HOUR", 71, 1, 1, "V"},
    {"MINUTE", 72, 1, 1, "V"},       {"SECOND", 73, 1, 1, "V"},      {"NOW", 74, 0, 0, "V"},
    {"ROWS", 76, 1, 1, "R"},         {"COLUMNS", 77, 1, 1, "R"},     {"OFFSET", 78, 3, 5, "RV"},
    {"SEARCH", 82, 2, 3, "V"},       {"CHOOSE", 100, 2, 30, "VR"},   {"HLOOKUP", 101, 3, 4, "VRRV"},
    {"VLOOKUP", 102, 3, 4, "VRRV"},  {"LOG", 109, 1, 2, "V"},        {"CHAR", 111, 1, 1, "V"},
    {"LOWER", 112, 1, 1, "V"},       {"UPPER", 113, 1, 1, "V"},      {"PROPER", 114, 1, 1, "V"},
    {"LEFT", 115, 1, 2, "V"},        {"RIGHT", 116, 1, 2, "V"},      {"EXACT", 117, 2, 2, "V"},
    {"TRIM", 118, 1, 1, "V"},        {"REPLACE", 119, 4, 4, "V"},    {"SUBSTITUTE", 120, 3, 4, "V"},
    {"CODE", 121, 1, 1, "V"},        {"FIND", 124, 2, 3, "V"},       {"ISERR", 126, 1, 1, "V"},
    {"ISTEXT", 127, 1, 1, "V"},      {"ISNUMBER", 128, 1, 1, "V"},   {"ISBLANK", 129, 1, 1, "V"},
    {"T", 130, 1, 1, "R"},           {"N", 131, 1, 1, "R"},          {"DATEVALUE", 140, 1, 1, "V"},
    {"TIMEVALUE", 141, 1, 1, "V"},   {"INDIRECT", 148, 1, 2, "V"},   {"CLEAN", 162, 1, 1, "V"},
    {"COUNTA", 169, 0, 30, "R"},     {"PRODUCT", 183, 0, 30, "R"},   {"ISNONTEXT", 190, 1, 1, "V"},
    {"TRUNC", 197, 1, 2, "V"},       {"ISLOGICAL", 198, 1, 1, "V"},  {"ROUNDUP", 212, 2, 2, "V"},
    {"ROUNDDOWN", 213, 2, 2, "V"},   {"RANK", 216, 2, 3, "VRV"},     {"ADDRESS", 219, 2, 5, "V"},
    {"DAYS360", 220, 2, 3, "V"},     {"TODAY", 221, 0, 0, "V"},      {"MEDIAN", 227, 1, 30, "R"},
    {"SUMPRODUCT", 228, 1, 30, "A"}, {"FLOOR", 285, 2, 2, "V"},      {"CEILING", 288, 2, 2, "V"},
    {"LARGE", 325, 2, 2, "RV"},      {"SMALL", 326, 2, 2, "RV"},     {"CONCATENATE", 336, 0, 30, "V"},
    {"POWER", 337, 2, 2, "V"},       {"SUBTOTAL", 344, 2, 30, "VR"}, {"SUMIF", 345, 2, 3, "RVR"},
    {"COUNTIF", 346, 2, 2, "RV"},    {"COUNTBLANK", 347, 1, 1, "R"}, {"DATEDIF", 351, 3, 3, "V"},
    {"HYPERLINK", 359, 1, 2, "V"},
};

// A call with this number carries the name of its function as the first argument, and the count of
// arguments includes it.
constexpr quint16 NamedFunction = 255;
// The oldest of them, for which text formulas leave the prefix out.
constexpr const char *PlainNames[] = {"IFERROR", "SUMIFS", "COUNTIFS", "AVERAGEIF", "AVERAGEIFS"};

// The comparison is exact, so the name has to be in capitals; the encoder converts function names
// before it asks.
bool IsPlainName(QStringView name)
{
    return std::any_of(std::begin(PlainNames), std::end(PlainNames),
                       [&](const char *known) { return name == QLatin1String(known); });
}

// Reads the steps and puts the text together on a stack.
class Decoder {
public:
    // The column and row are those of the cell with the formula, counted from 0; steps with
    // relative distances are resolved against them.
    Decoder(QByteArrayView steps, const XlsNames &names, int column, int row)
        : m_steps(steps), m_names(names), m_column(column), m_row(row)
    { }

    QString Run()
    {
        while (m_good && m_at < m_steps.size())
            Take(Get<quint8>());
        // A complete formula leaves exactly one text on the stack. Anything else, like any failure
        // on the way, gives an empty string.
        return m_good && m_stack.size() == 1 ? m_stack.front() : QString();
    }

private:
    template <class T>
    T Get()
    {
        // Reading past the end gives zero, clears the flag and jumps to the end, so callers need
        // not check each value and the main loop stops.
        if (m_at + qsizetype(sizeof(T)) > m_steps.size()) {
            m_good = false;
            m_at = m_steps.size();
            return {};
        }
        const T value = qFromLittleEndian<T>(m_steps.data() + m_at);
        m_at += sizeof(T);
        return value;
    }

    QString Pop()
    {
        if (m_stack.isEmpty()) {
            m_good = false;
            return {};
        }
        return m_stack.takeLast();
    }

    void Push(const QString &text)
    {
        // The length is checked at each step and not just at the end, which keeps the partial
        // texts on the stack from growing without bound.
        m_good = m_good && text.size() <= LongestFormula;
        m_stack += text;
    }

    void Call(const QString &name, int count)
    {
        if (count > m_stack.size()) {
            m_good = false;
            return;
        }
        // The last argument is on top of the stack, so the topmost texts are already in order. An
        // argument left out is an empty text, which gives two commas in a row.
        const QStringList arguments = m_stack.mid(m_stack.size() - count);
        m_stack.resize(m_stack.size() - count);
        Push(name + '(' + arguments.join(',') + ')');
    }

    void CallNamed(int count)
    {
        if (count < 1 || count > m_stack.size()) {
            m_good = false;
            return;
        }
        // The name lies below its arguments. For IFERROR(A1,0) the count is 3: the name is taken
        // from the third place from the top, and the two texts above it become the arguments.
        QString name = m_stack.takeAt(m_stack.size() - count);
        if (name.startsWith(FunctionNamePrefix) && IsPlainName(QStringView(name).mid(FunctionNamePrefix.size())))
            name.remove(0, FunctionNamePrefix.size());
        Call(name, count - 1);
    }

    void CallKnown(int number, int count)
    {
        // This number is not in the table, so it has to be caught before the search.
        if (number == NamedFunction) {
            CallNamed(count);
            return;
        }
        const auto known = std::find_if(std::begin(Functions), std::end(Functions),
                                        [&](const KnownFunction &function) { return function.number == number; });
        if (known == std::end(Functions))
            m_good = false;
        else
            Call(QString::fromLatin1(known->name), count < 0 ? known->fewest : count);
    }

    // Both rows come before both columns, and a single cell has one of each. The two top bits of a
    // column word tell whether the column (0x4000) and the row (0x8000) are relative.
    void TakeReferenceStep(bool isArea, bool near, const QString &sheet)
    {
        const int row1 = Get<quint16>();
        const int row2 = isArea ? Get<quint16>() : row1;
        const int column1 = Get<quint16>();
        const int column2 = isArea ? Get<quint16>() : column1;
        Reference reference;
        reference.sheet = sheet;
        reference.isArea = isArea;
        reference.fixedFirstColumn = !(column1 & 0x4000);
        reference.fixedLastColumn = !(column2 & 0x4000);
        reference.fixedFirstRow = !(column1 & 0x8000);
        reference.fixedLastRow = !(column2 & 0x8000);
        // Distances wrap around the sheet, which makes negative ones work: 65535 from row 5 gives
        // 65540 % 65536 = 4, the row above.
        const auto row = [&](int value, bool fixed) { return near && !fixed ? (value + m_row) % XlsRows : value; };
        const auto column = [&](int value, bool fixed) {
            // The remainder also strips the two flag bits, as both are multiples of 256: 0xC0FF
            // from column 3 gives column 2.
            return (near && !fixed ? value + m_column : value) % XlsColumns;
        };
        reference.area = {column(column1, reference.fixedFirstColumn), row(row1, reference.fixedFirstRow),
                          column(column2, reference.fixedLastColumn), row(row2, reference.fixedLastRow)};
        // An area over all rows of the xls format means whole columns, so it is stretched to the
        // larger limit used in the model; the next check does the same for whole rows. The
        // encoder's clip turns this back.
        if (isArea && reference.area.firstRow == 0 && reference.area.lastRow == XlsRows - 1)
            reference.area.lastRow = RowLimit - 1;
        if (isArea && reference.area.firstColumn == 0 && reference.area.lastColumn == XlsColumns - 1)
            reference.area.lastColumn = ColumnLimit - 1;
        Push(reference.Text());
    }

    QString TakeSheet()
    {
        const QString sheet = m_names.sheets.value(Get<quint16>());
        // An index outside the list gives an empty name, which fails the formula instead of
        // letting the reference fall back to the formula's own sheet.
        m_good = m_good && !sheet.isEmpty();
        return sheet;
    }

    void TakeText()
    {
        const int length = Get<quint8>();
        // The lowest bit of the flags tells whether each character takes two bytes or one. The
        // length counts characters, so 3 wide ones take 6 bytes.
        const bool wide = Get<quint8>() & 1;
        QString text;
        for (int i = 0; i < length && m_good; ++i)
            text += QChar(wide ? Get<quint16>() : Get<quint8>());
        // Quotes within the text are doubled, as formulas write them; the encoder halves them
        // again.
        Push('"' + text.replace('"', QLatin1String("\"\"")) + '"');
    }

    void TakeAttribute()
    {
        const quint8 kind = Get<quint8>();
        const quint16 data = Get<quint16>();
        // With this bit a table of data + 1 words follows, which the text doesn't need: for data 3
        // it skips 8 bytes. The minimum keeps the position within the steps.
        if (kind & 0x04)
            m_at = std::min<qsizetype>(m_steps.size(), m_at + (data + 1) * 2);
        // This short form of SUM has exactly one argument, the text on top of the stack.
        if (kind & 0x10)
            Call(QStringLiteral("SUM"), 1);
    }

    void Take(quint8 step)
    {
        // The text is the same for all three classes, so they are folded into one: 0x44 and 0x64
        // both become 0x24, stCell.
        if (step >= 0x40)
            step = static_cast<quint8>((step & 0x1F) | 0x20);
        if (step >= stAdd && step <= stRange) {
            // The right operand was put on the stack last, so it has to be taken first. Step 0x05
            // takes Operators[2], and 2 and 3 become "2*3".
            const QString right = Pop();
            Push(Pop() + QLatin1String(Operators[step - stAdd]) + right);
            return;
        }
        switch (step) {
        case stPlus:
            Push('+' + Pop());
            break;
        case stMinus:
            Push('-' + Pop());
            break;
        case stPercent:
            Push(Pop() + '%');
            break;
        // The order of the steps settles the calculation by itself; this step is what brings the
        // parentheses back into the text.
        case stParen:
            Push('(' + Pop() + ')');
            break;
        case stMissing:
            Push({});
            break;
        case stText:
            TakeText();
            break;
        case stAttribute:
            TakeAttribute();
            break;
        case stError:
            Push(QString::fromLatin1(ErrorText(Get<quint8>())));
            break;
        case stBoolean:
            Push(Get<quint8>() ? QStringLiteral("TRUE") : QStringLiteral("FALSE"));
            break;
        case stInteger:
            Push(QString::number(Get<quint16>()));
            break;
        case stNumber:
            // Seventeen digits are enough to get exactly the same double back from the text,
            // though 0.1 then reads 0.10000000000000001.
            Push(QString::number(Get<double>(), 'g', 17));
            break;
        case stFunction:
            CallKnown(Get<quint16>(), -1);
            break;
        case stVariableFunction: {
            // The top bit of the count and that of the function number are not part of the values
            // and are masked off.
            const int count = Get<quint8>() & 0x7F;
            CallKnown(Get<quint16>() & 0x7FFF, count);
            break;
        }
        case stName: {
            // Names are numbered from 1. A 0 becomes index -1, for which value() gives an empty
            // string, and the formula fails.
            const QString name = m_names.names.value(Get<quint16>() - 1);
            // The word after the number isn't used, but has to be read to reach the next step.
            Get<quint16>();
            m_good = m_good && !name.isEmpty();
            Push(name);
            break;
        }
        case stCell:
            TakeReferenceStep(false, false, {});
            break;
        case stArea:
            TakeReferenceStep(true, false, {});
            break;
        case stNearCell:
            TakeReferenceStep(false, true, {});
            break;
        case stNearArea:
            TakeReferenceStep(true, true, {});
            break;
        case stSheetCell:
            // The sheet is read as an argument, before the method starts on the rows, which is the
            // order in the file.
            TakeReferenceStep(false, false, TakeSheet());
            break;
        case stSheetArea:
            TakeReferenceStep(true, false, TakeSheet());
            break;
        case stSubFormula:
            // Only the length is skipped. The steps inside follow directly and are taken by the
            // main loop like all others.
            Get<quint16>();
            break;
        case stLostCell:
            // The sizes are those of the steps with a valid target: two words for a cell and four
            // for an area, plus one word when a sheet is named.
            Lost(4);
            break;
        case stLostArea:
            Lost(8);
            break;
        case stLostSheetCell:
            Lost(6);
            break;
        case stLostSheetArea:
            Lost(10);
            break;
        default:
            // A step without a case, such as stShared, makes the whole formula unreadable, as its
            // length isn't known here.
            m_good = false;
        }
    }

    void Lost(int size)
    {
        m_at = std::min<qsizetype>(m_steps.size(), m_at + size);
        Push(QStringLiteral("#REF!"));
    }

    // The steps are a view and the names a reference, so both must outlive the decoder.
    QByteArrayView m_steps;
    const XlsNames &m_names;
    int m_column;
    int m_row;
    qsizetype m_at = 0;
    bool m_good = true;
    QStringList m_stack;
};

// Parses the text by the binding strength of its operators and writes the steps as it goes.
class Encoder {
public:
    // The first token is read at once: all parsing methods expect m_token to be the next one not
    // yet used.
    Encoder(const QString &formula, const XlsNames &names) : m_tokens(formula), m_names(names) { Next(); }

    // The steps are handed over even after a failure, so the caller has to look at the result
    // first. Text left after a complete expression is a failure too.
    bool Run(char wanted, QByteArray &steps)
    {
        Expression(0, wanted);
        // Areas one after the other, such as the rows and columns repeated on each page.
        bool several = false;
        // Commas between areas are accepted only here, at the outermost level and where a
        // reference is wanted; within a call they separate arguments.
        while (m_good && wanted == 'R' && m_token.kind == Token::Comma) {
            Next();
            Expression(0, wanted);
            Put<quint8>(stUnion);
            several = true;
        }
        steps = m_steps;
        if (several) {
            char head[3] = {stSubFormula};
            // The length is taken before the head is put in front, so it covers just the areas and
            // unions: two areas with a sheet take 11 bytes each, and with the union step that
            // makes 23.
            qToLittleEndian(static_cast<quint16>(steps.size()), head + 1);
            steps.prepend(head, 3);
        }
        return m_good && m_token.kind == Token::End;
    }

private:
    static constexpr int Deepest = 60;

    void Next() { m_token = m_tokens.Next(); }

    template <class T>
    void Put(T value)
    {
        char bytes[sizeof(T)];
        qToLittleEndian(value, bytes);
        m_steps.append(bytes, sizeof(T));
    }

    void PutClass(quint8 step, char wanted)
    {
        // The lower five bits name the step and the class goes above them: stCell, 0x24, becomes
        // 0x44 where a value is wanted and 0x64 for an array.
        Put<quint8>(static_cast<quint8>((step & 0x1F) | (wanted == 'R' ? 0x20 : wanted == 'A' ? 0x60 : 0x40)));
    }

    void Expression(int above, char wanted)
    {
        // Parentheses, arguments and right operands all come back to this method, so the depth
        // counted here bounds the recursion for any text.
        m_good = m_good && ++m_depth <= Deepest;
        if (!m_good)
            return;
        const qsizetype start = m_steps.size();
        Operand(wanted);
        while (m_good && m_token.kind == Token::Operator) {
            // The percent sign follows its operand and binds before any operator with two sides,
            // so its step is written at once.
            if (m_token.text == QLatin1String("%")) {
                Put<quint8>(stPercent);
                Next();
                continue;
            }
            const QString text = m_token.text.toString();
            const int strength = OperatorStrength(text);
            m_good = strength > 0;
            // An operator that binds no more strongly than the one to the left is left to the
            // caller. In 1-2-3 the inner call stops at the second minus, and the steps become 1 2
            // - 3 -, so the left pair is calculated first.
            if (strength <= above)
                break;
            // The left side was taken for an area; as part of a calculation it is a value.
            if (wanted == 'R')
                ToValue(start);
            // Once there is a calculation its operands are wanted as values, and the left side
            // needs converting only the first time.
            wanted = wanted == 'R' ? 'V' : wanted;
            Next();
            Expression(strength, wanted);
            const auto found = std::find_if(std::begin(Operators), std::end(Operators),
                                            [&](const char *known) { return text == QLatin1String(known); });
            // The operator follows both operands; for "*" the index is 2 and the step 0x05.
            Put<quint8>(static_cast<quint8>(stAdd + (found - std::begin(Operators))));
        }
        --m_depth;
    }

    void ToValue(qsizetype start)
    {
        // Only the first step of the left side is looked at, and only its reference form is
        // changed. Adding 0x20 moves it to the value class, 0x24 to 0x44, so steps that already
        // have another class stay.
        const auto step = static_cast<quint8>(m_steps[start]);
        if (step == stCell || step == stArea || step == stName || step == stSheetCell || step == stSheetArea)
            m_steps[start] = static_cast<char>(step + 0x20);
    }

    void Operand(char wanted)
    {
        // The token is copied because Next replaces m_token, while its kind and content are still
        // needed below.
        const Token token = m_token;
        Next();
        switch (token.kind) {
        case Token::Operator:
            // The strongest level makes a sign take just the operand behind it, with any percent
            // signs: -A1+B1 negates A1 alone, and -5% gives the steps 5 % -.
            Expression(StrongestOperator, 'V');
            Put<quint8>(token.text == QLatin1String("-") ? stMinus : stPlus);
            // Any other operator in front of an operand is an error, although a step has been
            // written for it; the cleared flag makes the result void.
            m_good = m_good && (token.text == QLatin1String("-") || token.text == QLatin1String("+"));
            break;
        case Token::Number:
            PutNumber(token.text.toDouble());
            break;
        case Token::Text:
            PutText(token.text.toString().replace(QLatin1String("\"\""), QLatin1String("\"")));
            break;
        case Token::Error:
            Put<quint8>(stError);
            Put<quint8>(static_cast<quint8>(ErrorCodeOf(token.text)));
            break;
        case Token::Reference:
            PutReference(token.reference, wanted);
            break;
        case Token::Name:
            PutName(token.text.toString(), wanted);
            break;
        case Token::Function:
            PutCall(token.text.toString().toUpper());
            break;
        case Token::Open:
            Expression(0, wanted);
            m_good = m_good && m_token.kind == Token::Close;
            Put<quint8>(stParen);
            Next();
            break;
        default:
            m_good = false;
        }
    }

    void PutNumber(double number)
    {
        // Whole numbers up to 65535 take three bytes with their step instead of nine. The range is
        // tested first, since converting a double outside it to quint16 is undefined.
        if (number >= 0 && number <= 65535 && number == static_cast<quint16>(number)) {
            Put<quint8>(stInteger);
            Put(static_cast<quint16>(number));
        } else {
            Put<quint8>(stNumber);
            Put(number);
        }
    }

    void PutText(const QString &text)
    {
        // The length has to fit into one byte. The flag 1 that follows it says that each character
        // takes two bytes, so "ab" needs 7 bytes in all.
        m_good = m_good && text.size() <= 255;
        Put<quint8>(stText);
        Put(static_cast<quint8>(text.size()));
        Put<quint8>(1);
        for (const QChar c : text)
            Put<quint16>(c.unicode());
    }

    void PutReference(Reference reference, char wanted)
    {
        Area &area = reference.area;
        // Office programs repeat titles only when the ends of their whole rows are fixed.
        const auto clip = [&](int first, int &last, int limit, int xlsLimit, bool &fixedFirst, bool &fixedLast) {
            // Only areas that reach the last row or column of the model are cut to the xls limit.
            // Others stay as they are, and those that don't fit fail in the check after the two
            // calls.
            if (!reference.isArea || last != limit - 1)
                return;
            last = xlsLimit - 1;
            // The ends are made fixed only when the area starts at 0 and so covers everything; an
            // area from row 5 to the end is shortened but keeps its relative ends.
            fixedFirst = fixedFirst || first == 0;
            fixedLast = fixedLast || first == 0;
        };
        clip(area.firstRow, area.lastRow, RowLimit, XlsRows, reference.fixedFirstRow, reference.fixedLastRow);
        clip(area.firstColumn, area.lastColumn, ColumnLimit, XlsColumns, reference.fixedFirstColumn,
             reference.fixedLastColumn);
        m_good = m_good && area.lastRow < XlsRows && area.lastColumn < XlsColumns;
        if (reference.sheet.isEmpty()) {
            PutClass(reference.isArea ? stArea : stCell, wanted);
        } else {
            // The index in the list is what the file stores. A sheet that isn't in the list gives
            // -1 and fails the formula.
            const qsizetype sheet = m_names.sheets.indexOf(reference.sheet);
            m_good = m_good && sheet >= 0;
            PutClass(reference.isArea ? stSheetArea : stSheetCell, wanted);
            Put(static_cast<quint16>(sheet));
        }
        const auto column = [&](int number, bool fixedColumn, bool fixedRow) {
            // The bits mark relative parts, so they are set when a part is not fixed: a relative
            // B3 has row 2 and the column word 0xC001.
            Put(static_cast<quint16>(number | (fixedColumn ? 0 : 0x4000) | (fixedRow ? 0 : 0x8000)));
        };
        Put(static_cast<quint16>(area.firstRow));
        if (reference.isArea)
            Put(static_cast<quint16>(area.lastRow));
        column(area.firstColumn, reference.fixedFirstColumn, reference.fixedFirstRow);
        if (reference.isArea)
            column(area.lastColumn, reference.fixedLastColumn, reference.fixedLastRow);
    }

    void PutName(const QString &name, char wanted)
    {
        const QString upper = name.toUpper();
        // The tokenizer can hand over TRUE and FALSE as names; they are constants and must not be
        // looked up in the list.
        if (upper == QLatin1String("TRUE") || upper == QLatin1String("FALSE")) {
            Put<quint8>(stBoolean);
            Put<quint8>(upper == QLatin1String("TRUE"));
            return;
        }
        const qsizetype number = m_names.names.indexOf(name);
        m_good = m_good && number >= 0;
        PutClass(stName, wanted);
        // The number counts from 1, and the zero word after it is the one that the decoder reads
        // and drops.
        Put(static_cast<quint16>(number + 1));
        Put<quint16>(0);
    }

    void PutCall(const QString &name)
    {
        const auto known = std::find_if(std::begin(Functions), std::end(Functions), [&](const KnownFunction &function) {
            return name == QLatin1String(function.name);
        });
        if (known == std::end(Functions)) {
            // A function outside the table is called by its name, which goes before the arguments.
            // The name has to be in the list of names, with the prefix for the plain ones, or the
            // formula fails.
            PutName(IsPlainName(name) ? FunctionNamePrefix + name : name, 'R');
            // The name counts as an argument, so IFERROR(A1,0) is written with 3.
            const int count = PutArguments("R") + 1;
            PutClass(stVariableFunction, 'V');
            Put(static_cast<quint8>(count));
            Put(NamedFunction);
            return;
        }
        const int count = PutArguments(known->classes);
        // The arguments are already written when their number is known, which works because the
        // step of the call comes after them.
        m_good = m_good && count >= known->fewest && count <= known->most;
        if (known->fewest == known->most) {
            PutClass(stFunction, 'V');
        } else {
            PutClass(stVariableFunction, 'V');
            Put(static_cast<quint8>(count));
        }
        Put(known->number);
    }

    int PutArguments(const char *wanted) // their number
    {
        Next(); // the opening parenthesis
        int count = 0;
        const auto classes = static_cast<int>(strlen(wanted));
        while (m_good && m_token.kind != Token::Close) {
            // A comma where an argument should begin means that it was left out. IF(A1,,) gives A1
            // and two missing arguments, the second from the check for a closing parenthesis
            // below.
            if (m_token.kind == Token::Comma)
                Put<quint8>(stMissing);
            else
                Expression(0, wanted[std::min(count, classes - 1)]);
            ++count;
            if (m_token.kind == Token::Comma) {
                Next();
                if (m_token.kind == Token::Close) {
                    Put<quint8>(stMissing);
                    ++count;
                }
            } else {
                // After an argument only a comma or the closing parenthesis may follow; the end of
                // the text clears the flag and so ends the loop.
                m_good = m_good && m_token.kind == Token::Close;
            }
        }
        Next();
        return count;
    }

    Tokenizer m_tokens;
    Token m_token;
    const XlsNames &m_names;
    QByteArray m_steps;
    int m_depth = 0;
    bool m_good = true;
};

} // namespace

// An empty string stands for a formula that can't be turned into text, including one whose steps
// are over the limit.
QString FormulaText(QByteArrayView steps, const XlsNames &names, int column, int row)
{
    return steps.size() > MostSteps ? QString() : Decoder(steps, names, column, row).Run();
}

bool FormulaSteps(const QString &formula, const XlsNames &names, FormulaUse use, QByteArray &steps)
{
    // A cell needs a single value from its formula; the other uses need the areas themselves, and
    // only they may list several.
    return Encoder(formula, names).Run(use == FormulaUse::Cell ? 'V' : 'R', steps);
}

} // namespace Book
