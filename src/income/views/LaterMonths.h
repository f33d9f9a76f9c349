#pragma once

#include "interfaces/income/IKRV_DeclareManager.h"

#include <QStringList>

class QLabel;

// What an amended month means for the others of its year, where their tax rests on it.

QStringList LaterMonths(); // declared ones that rest on the current month, as the tax authority last said
void ShowAmendmentDue(QLabel *label); // why the current month has to be amended itself; empty when it hasn't

// Asks what the tax authority has of the year; false without an answer. Who only shows it can do with the answer that
// another one got within the last minute.
bool AskDeclared(bool isToShow = false);
void NoteDeclaredAnswer(); // somebody else has just got the same
// The same for a page that opens. Who goes back and forth between pages doesn't wait for it each time.
bool AskDeclaredOnOpening();
TDeclaredMonth DeclaredThere(); // what it has of the month, as it last said
QString DescribeDeclared(); // where the rows here are others than it has
