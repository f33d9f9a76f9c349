#pragma once

// What an export of persons is for.
enum TPersonExport {
    peList = 1, // can be imported again
    peTaxHall, // the sheet that the counter of a tax hall reads
    peCentralDeclaration, // the list for a declaration through the tax authority's web service
};

// Asks which of them; 0, or -1 when cancelled.
int ExportNsrItems(TPersonExport &format);
