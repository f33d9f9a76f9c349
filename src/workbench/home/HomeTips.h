#pragma once

#include <QJsonObject>

// What the home page tells about the tax of a month, from the authority's lists of what is to be declared,
// was declared and is to be paid. Empty when all is done.
QString UndeclaredTaxText(const QJsonObject &obligations);

// Tells once about a company whose declarations need the consent of the persons.
void ShowNotWhiteListEnterpriseTips();

// Which process runs, for other programs of the desktop.
void WritePID();
