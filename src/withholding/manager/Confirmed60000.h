#pragma once

#include <QSet>
#include <QString>

struct IIncomeRow;

// Persons whose 60,000 are deducted at once in the year of the month. Raises when they can't be read.
QSet<QString> ConfirmedPersons(int company, const QString &month);

// The remark of a row says whether its person is one of them.
void MarkConfirmed(IIncomeRow &row, bool isConfirmed);

// Brings the stored rows of the year in line with the list, but for declared months. Who changed is to be calculated.
void MarkConfirmedRows(int company, const QString &year);
