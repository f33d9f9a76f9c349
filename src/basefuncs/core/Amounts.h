#pragma once

#include <QString>

namespace Base {

QString FormatAmount(bool threeDecimals, double value);
QString AmountToChinese(double value);
QString FormatFloatKind(int kind, double value);

// Splits a column formula into tokens between "$": SUM(A1:C1)*D1 gives $($A$+$B$+$C$)$*$D$.
QString TokenizeFormula(const QString &formula);

} // namespace Base
