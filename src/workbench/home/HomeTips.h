#pragma once

#include <QJsonObject>

class QLabel;
class QWidget;

// What the home page tells about the tax of a month, from the authority's lists of what is to be declared,
// was declared and is to be paid. Empty when all is done.
QString UndeclaredTaxText(const QJsonObject &obligations);

// The code that leads the employees of this company to next year's deductions.
void ShowDeductionsCode(QWidget *panel, QLabel *picture);
// Tells about that code until it was confirmed for this company.
void ShowBusinessTips(QWidget *owner);

// Walks a new user through a month, once. Gives the function that the user goes on with, mostly none.
QString ShowFirstSteps(QWidget *window);

// Tells once about a company whose declarations need the consent of the persons.
void ShowNotWhiteListEnterpriseTips();

// Which process runs, for other programs of the desktop.
void WritePID();
