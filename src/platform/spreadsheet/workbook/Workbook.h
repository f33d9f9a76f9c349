#pragma once

#include "Formula.h"
#include "NumberFormat.h"
#include "Sheet.h"
#include "Style.h"
#include "TextTable.h"

#include <memory>

namespace Book {

struct Formula {
    // What the file says of the result: other programs leave it out, or write 0 until the file is opened.
    enum class Stored : quint8 { Good, Doubtful, None };

    quint32 text = 0; // without the equals sign
    quint32 sheet = 0;
    Value result;
    Stored stored = Stored::Good;
};

// A named area or formula; "Print_Area" and "Print_Titles" of a sheet are such.
struct Name {
    QString name;
    int sheet = -1; // the sheet to which it belongs; -1 = to all
    QString formula;
    bool hidden = false;
};

// The one model that both file formats are read into and written from.
class Workbook {
public:
    std::vector<std::unique_ptr<Sheet>> sheets;
    TextTable texts;
    StyleTable styles;
    std::vector<Formula> formulas;
    std::vector<Name> names;
    int active = 0;
    bool changed = false; // cells, so that the results of formulas may be others
    bool from1904 = false; // days count from 1904 instead of 1900

    static inline const QString NameOfNew = QStringLiteral("Sheet1");
    static std::unique_ptr<Workbook> New(); // with one empty sheet
    static std::unique_ptr<Workbook> Open(const QString &fileName); // raises Error with a reason for the user
    void Save(const QString &fileName); // likewise

    Sheet &AddSheet(const QString &name);
    int FindSheet(const QString &name) const; // in any letter case, as in formulas; -1 = none
    bool AllowsName(const QString &name) const;
    int ShownSheet() const; // the active one, unless it is hidden

    Value TextValue(QStringView text);
    QString Text(quint32 index) const;
    Value FormulaValue(const QString &text, int sheet, const Value &result);
    void Calculate(); // after changes
    Value Result(const Cell &cell) const;
    QString Display(const Cell &cell) const; // see IExcelCells::Text
    QString AmountText(const Cell &cell) const; // likewise
    QString DateText(const Cell &cell) const;
    bool Holds(const Cell &cell) const; // something that can be seen

    // Those that cells hold, in order, with the place of each in it (NoText for the others).
    std::vector<quint32> UsedTexts(std::vector<quint32> &places, quint32 &uses) const;

    Cell &SetValue(int sheet, int column, int row, const Value &value);
    void Merge(Sheet &sheet, const Area &area);
    bool ShiftRows(int sheet, const RowShift &shift);
    bool RenameSheet(int sheet, const QString &name); // formulas follow
    bool CopySheet(int sheet, const QString &name);
    void SetChoices(int sheet, const Area &area, const QStringList &choices);
    void FitColumn(int sheet, int column);

private:
    const NumberFormat &FormatOf(quint16 style) const;
    void MoveAllReferences(const std::function<bool(Reference &, int sheet)> &move); // that of the formula
    QString ListName(const QStringList &choices);

    mutable std::vector<std::unique_ptr<const NumberFormat>> m_formats; // by style
};

constexpr quint32 NoText = 0xFFFFFFFF;
constexpr size_t MostCells = 12'000'000; // of one file, so that a hostile one can't fill the memory

int TextWidth(QStringView line); // in characters; Chinese ones take two

const char *ErrorText(int code);
int ErrorCodeOf(QStringView text); // #N/A for what is none

} // namespace Book
