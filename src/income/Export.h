#pragma once

#include <QtGlobal>

// Marks what modules use of the income library.
#ifdef INCOME_LIBRARY
#define INCOME_API Q_DECL_EXPORT
#else
#define INCOME_API Q_DECL_IMPORT
#endif
