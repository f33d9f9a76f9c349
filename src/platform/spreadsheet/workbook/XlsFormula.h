#pragma once

#include <QByteArray>
#include <QHash>
#include <QStringList>

#include <vector>

namespace Book {

// Functions that came after the format have no number: they are called by a name that begins so.
constexpr QLatin1String FunctionNamePrefix("_xlfn.");

// Formulas of .xls files: the steps of a stack machine. These are the names that the steps give by number.
struct XlsNames {
    QStringList sheets; // by the number under which references to other sheets name them; "" = elsewhere
    QStringList names; // counted from 1
};

// The formula as text; null when it has what text formulas of ours don't know. The cell is that of a shared formula.
QString FormulaText(QByteArrayView steps, const XlsNames &names, int column = 0, int row = 0);

enum class FormulaUse { Cell, Area }; // a cell wants a value, names and lists of choices want the area itself

// False when an .xls file can't express the formula.
bool FormulaSteps(const QString &formula, const XlsNames &names, FormulaUse use, QByteArray &steps);

} // namespace Book
