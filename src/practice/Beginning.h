#pragma once

#include "Store.h"

// Fills an empty store: the accounts, companies, offices and notices of the given file, and persons
// shared out among the companies. Any other is left as it is.
void Begin(Store &store, const QString &file, int persons);
