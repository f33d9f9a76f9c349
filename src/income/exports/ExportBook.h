#pragma once

#include "DeclarationExport.h"
#include "interfaces/spreadsheet/IExcelService.h"

// A template that is filled and saved under another name. All of it raises what the user has to know.
class INCOME_API ExportBook {
public:
    // The template lies below the program's folder: Help/zy/a.xls. A message of its own can say that it is missing.
    explicit ExportBook(const QString &templateName, const QString &missing = {});

    IExcelSheets &Sheets() { return *m_excel->Sheets(); }
    void Choose(const QString &sheet); // the one that the rest is about
    void Write(int column, int row, const ExportCell &cell);
    void InsertRows(int row, int count);
    void Merge(int firstColumn, int firstRow, int lastColumn, int lastRow);
    void Save(const QString &fileName);

private:
    Ref<IExcelService> m_excel; // our own: another workbook may be open in the shared one
    IExcelSheet *m_sheet = nullptr;
    IExcelCells *m_cells = nullptr;
};
