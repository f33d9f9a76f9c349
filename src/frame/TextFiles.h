#pragma once

#include <QString>

// A text file in UTF-8 or, when it isn't that, in GBK; null when it can't be read.
QString ReadTextFile(const QString &fileName);

// Writes beside the file and renames over it; with the mark by which every editor sees UTF-8.
bool WriteTextFile(const QString &fileName, const QString &text, QString *error = nullptr);

QString FileNamePart(QString text); // what may stand in a file name
