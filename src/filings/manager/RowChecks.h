#pragma once

#include "Filing.h"

#include <functional>

// The first fault in a list that is saved whole with its filing; empty when all is well. Rows are called by their place
// in the grid, so blank ones count. The title above the grid names what is missing when there are none.
using RowFault = std::function<QString(const TFilingRow &row)>;
QString FirstRowFault(const IItems &rows, const QString &title, const RowFault &fault, const QString &prefix = {});

// What a row or a filing says, as the user sees it: two with the same text are the same. The order of rows doesn't
// matter.
QString ContentOf(const TFilingRow &row);
QString ContentOf(const TFiling &filing);
// Whom rows are about, for messages: three names at most, then how many there are.
QString NamesIn(const std::vector<const TFilingRow *> &rows);
