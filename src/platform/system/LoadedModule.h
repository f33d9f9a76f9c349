#pragma once

#include "interfaces/frame/Export.h"

#include <QString>

// The library that a function or variable belongs to, and where it lies in memory.
struct TELQUIN_API LoadedModule {
    explicit LoadedModule(const void *address);

    QString file; // empty when the address belongs to no library
    quintptr base = 0;
};
