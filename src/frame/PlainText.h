#pragma once

#include <QString>

// Without the marks that nobody sees but that come along from web pages and chats: a name with one is another name.
QString WithoutMarks(const QString &text);
// With the narrow letters that a Chinese keyboard may give wide: １２３．５０ is 123.50.
QString Narrow(const QString &text);
// The number of a document as it is stored and compared: in capitals and narrow letters, without the blanks,
// apostrophes and invisible marks that come along from sheets and other programs.
QString PlainNumber(const QString &number);
// Nothing for the - or / that people write where there is nothing; else the text.
QString WithoutDashes(const QString &text);
