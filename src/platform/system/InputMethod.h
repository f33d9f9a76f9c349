#pragma once

#include "interfaces/frame/Export.h"

#include <QString>

// The input method by which the desktop turns keys into text. Empty when keys are taken as they are, and
// on a desktop that doesn't tell.
TELQUIN_API QString CurrentInputMethod();
TELQUIN_API void ActivateInputMethod(const QString &name);
