#pragma once

#include "Export.h"

#include <QString>

struct ICodeDict;

// A name that a dictionary gave. When it gave none because its file is missing or damaged, this raises with the
// dictionary's own text, so that nothing is declared without names or refused for them.
INCOME_API QString Known(const QString &name, const ICodeDict &dictionary);
