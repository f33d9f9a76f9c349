#pragma once

#include <QSet>
#include <QString>

struct INsrItem;

// Which of these persons, by NSRID, have settled the year with the tax authority themselves: an amendment of its
// December can't change them any more. Nobody in another month. Raises an AskError when the authority can't say.
QSet<QString> PersonsWithSettledYear(const QStringList &nsrids);

// Whether one has, as the user reads it. Raises likewise.
QString DescribeSettlement(const INsrItem &person, const QString &year);
