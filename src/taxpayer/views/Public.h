#pragma once

#include "interfaces/frame/IColumnInfos.h"

struct INsrItem;
struct INsrItems;

// What the windows of the register share.

// The register's columns as its two lists have them: of persons with a resident identity card, and of the others.
IColumnInfos *PersonColumns(bool foreign);

// The text of a field's label; what has to be filled in bears a mark.
QString CaptionText(const QString &caption, bool isMust);

// Whether the register says that somebody doesn't work here any more: who is set to normal then has come back.
bool HasLeft(const INsrItem &person);

// Tells the tax authority of them, as SubmitNsrItems does, and asks the user where somebody else has changed the same.
int ReportPersons(INsrItems *persons, const QString &parameters = {});
