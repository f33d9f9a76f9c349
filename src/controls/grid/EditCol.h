#pragma once

#include "controls/Export.h"

#include <QStringList>

#include <functional>

class TVSTGridViewer;

// A change of one column in many rows.
struct TEditColRec {
    enum TOperator { opNone, opSet, opAdd, opSubtract, opMultiply, opDivide };
    enum TScope { scSelected, scPage, scAll };

    QString Caption;
    int Column = -1; // in the grid's columns
    QString Value;
    TOperator Operator = opNone;
    TScope Scope = scPage;
};

struct TEditColOptions {
    // The values that a column may take: their texts, what each stands for, and the chosen one.
    std::function<void(const QString &propName, QStringList &texts, int &index, QStringList &values)> OnGetValues;
    bool AllowJCFY = false; // the standard deduction can be changed
    bool HideCumulative = false; // months that are declared rest on what is accumulated
    std::function<bool(const QString &propName)> IsEntered; // and not worked out from other columns
};

// "批量修改": asks for column, operator, value and rows; the form applies the answer. False when cancelled.
CONTROLS_API bool ShowEditCol(TVSTGridViewer *grid, const QString &title, TEditColRec &record,
                              const TEditColOptions &options = {});
CONTROLS_API QString GetOperatorText(TEditColRec::TOperator value); // "=", "＋", "－", "×", "÷"
