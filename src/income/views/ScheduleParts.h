#pragma once

#include <QString>

class TVSTGridViewer;
struct INsrItem;
struct TVSTCell;

// What schedules show of a person, who may have left the register. Empty for any other property.
QString GetPersonText(const INsrItem *person, const QString &property);

// Columns of a layout file, with clickable words in the column "CZ" and totals of the amounts. One column takes the
// width that is left.
void BuildScheduleColumns(TVSTGridViewer *grid, const QString &layout, const QString &widest);

// Of a list whose rows the user adds and deletes: the words in the column "CZ".
inline const QString AddWord = QStringLiteral("增加");
QString GetRowWords(const TVSTCell &cell, const TVSTGridViewer &grid, bool editable);
