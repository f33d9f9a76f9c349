#pragma once

#include <QString>

class QLabel;
class QWidget;

// The code that leads the employees of this company to next year's deductions.
void ShowDeductionsCode(QWidget *panel, QLabel *picture);
// Tells about that code until it was confirmed for this company.
void ShowBusinessTips(QWidget *owner);

// Walks a new user through a month, once. Gives the function that the user goes on with, mostly none.
QString ShowFirstSteps(QWidget *window);

// Tells that the tax authority has deductions which aren't here, such as those that employees have entered themselves.
void ShowHomePageHint();

// Tells once about a company whose declarations need the consent of the persons.
void ShowNotWhiteListEnterpriseTips();

// Which process runs, for other programs of the desktop.
void WritePID();
