#pragma once

#include <QStringList>

class QLabel;

// What an amended month means for the others of its year, where their tax rests on it.

QStringList LaterMonths(); // declared ones that rest on the current month, as the tax authority last said
void ShowAmendmentDue(QLabel *label); // why the current month has to be amended itself; empty when it hasn't
