#pragma once

#include <QtGlobal>

// Marks what modules use of the controls library.
#ifdef CONTROLS_LIBRARY
#define CONTROLS_API Q_DECL_EXPORT
#else
#define CONTROLS_API Q_DECL_IMPORT
#endif
