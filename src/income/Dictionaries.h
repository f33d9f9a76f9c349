#pragma once

#include "Export.h"

#include <QString>

struct ICodeDict;

// A name that a dictionary gave. When it gave none because its file is missing or damaged, this raises with the
// dictionary's own text, so that nothing is declared without names or refused for them.
INCOME_API QString Known(const QString &name, const ICodeDict &dictionary);

// Rows have 0501 and 0601 for what the dictionary of income items calls 0500 and 0600.
INCOME_API QString DictionaryItemCode(const QString &sdxm);
INCOME_API QString StoredItemCode(const QString &code);
INCOME_API QString ItemName(const QString &sdxm);

// Interest and dividends of some kinds are taxed on a part of the income, all other items on the whole of it.
INCOME_API bool IsTaxedInPart(const QString &sdxm);
