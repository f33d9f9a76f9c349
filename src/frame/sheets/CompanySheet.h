#pragma once

struct IExcelSheet;

// Has the sheet say whose rows it holds. Its first line stays that of the headings, so that it can be imported again.
void NameAfterCompany(IExcelSheet &sheet);
