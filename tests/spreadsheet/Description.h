#pragma once

#include "platform/spreadsheet/workbook/Workbook.h"

#include <QStringList>

// What a workbook holds as lines of text, so that two can be compared and a difference can be read.
enum class Detail { Values, All };

QStringList Describe(const Book::Workbook &book, Detail detail = Detail::All);

// The lines that only one of them has; empty when they agree.
std::string Difference(const QStringList &expected, const QStringList &found);
