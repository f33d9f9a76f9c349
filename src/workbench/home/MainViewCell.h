#pragma once

class QGridLayout;
class QString;
class TFlowGridCell;

// Fills the grid of the home page, row by row: title, two spacers, six functions. Gives the cell of the persons,
// whose counts change.
TFlowGridCell *AddMainViewCells(QGridLayout *grid);

// Whether the menu offers what a cell opens, such as the company's way to pay.
bool IsInMenu(const TFlowGridCell &cell);

// Opens a function by its code. What can't be opened is told to the user.
void OpenFunction(const QString &code, QString parameters = {});
