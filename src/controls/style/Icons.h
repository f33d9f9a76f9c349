#pragma once

#include "controls/Export.h"

#include <QColor>
#include <QIcon>

namespace Look {

// A picture of src/controls/icons by its file name without ".svg", sharp at every size. Line icons take
// the colour (the text colour when none is given); pictures with colours of their own keep them.
CONTROLS_API QIcon Icon(const QString &name, const QColor &colour = {});

} // namespace Look
