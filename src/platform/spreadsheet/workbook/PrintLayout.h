#pragma once

#include "Workbook.h"

namespace Book {

// Makes a filled workbook fit to be read and printed: columns have room for their numbers, rows for their texts, and
// a sheet without a page setup of its own prints as a list: one page wide, its headings on every page.
void FitForPrint(Workbook &book);

} // namespace Book
