#pragma once

#include "frame/Ask.h"
#include "frame/Painting.h"
#include "frame/services/ExcelService.h"

// The shared service with a new workbook, which is dropped at the end.
class NewWorkbook {
public:
    explicit NewWorkbook(const QString &sheet)
    {
        GetExcelService()->Reset();
        Sheet().SetName(sheet);
    }
    ~NewWorkbook() { GetExcelService()->Reset(); }
    Q_DISABLE_COPY_MOVE(NewWorkbook)

    IExcelSheet &Sheet() { return *GetExcelService()->Sheets()->Sheet(0); }
    void SaveAs(const QString &fileName)
    {
        bool isSaved = false;
        PaintDuring([&, sheet = &Sheet()] {
            for (int column = 0; column < sheet->ColumnCount(); ++column)
                sheet->FitColumnWidth(column);
            isSaved = GetExcelService()->SaveAs(fileName);
        });
        if (!isSaved)
            throw AskError({}, GetExcelService()->LastError());
    }
};
