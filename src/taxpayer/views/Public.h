#pragma once

#include "interfaces/frame/IColumnInfos.h"

// What the windows of the register share.

// The register's columns as its two lists have them: of persons with a resident identity card, and of the others.
IColumnInfos *PersonColumns(bool foreign);

// The text of a field's label; what has to be filled in bears a mark.
QString CaptionText(const QString &caption, bool isMust);
