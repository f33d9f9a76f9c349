#pragma once

#include "interfaces/frame/IColumnInfos.h"

struct INsrItems;

// What the windows of the register share.

// The register's columns as its two lists have them: of persons with a resident identity card, and of the others.
IColumnInfos *PersonColumns(bool foreign);

// The text of a field's label; what has to be filled in bears a mark.
QString CaptionText(const QString &caption, bool isMust);

// Tells the tax authority of them, as SubmitNsrItems does, and asks the user where somebody else has changed the same.
int ReportPersons(INsrItems *persons, const QString &parameters = {});
