#pragma once

#include <QStringList>

// The entries of a text such as "保存;取消": blanks separate them too, unless the entry stands in double
// quotes, and a delimiter at the very end adds an empty last entry.
QStringList DelimitedList(const QString &text, QChar delimiter);

// One line of several remarks; a semicolon stands behind those that don't end as sentences do.
QString JoinSentences(const QStringList &remarks);
