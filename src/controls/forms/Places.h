#pragma once

#include "controls/Export.h"

#include <QStringList>

class TVertListControl;

// A place in China in up to four levels, province to street: as codes in a record, as names in a field.

CONTROLS_API QString PlacesBelow(const QStringList &names); // one a line; for TVertListControl::OnListClick
CONTROLS_API QStringList PlaceNames(const QStringList &codes); // as far as they are known
CONTROLS_API void ShowPlace(TVertListControl &field, const QStringList &codes);
CONTROLS_API QStringList PlaceCodes(const TVertListControl &field); // always four; empty where nothing was chosen
