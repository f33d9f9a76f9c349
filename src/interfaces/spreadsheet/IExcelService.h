#pragma once

#include "IExcelSheet.h"

// Reads, fills and writes workbooks (.xls and .xlsx). Each instance has one open: the shared one comes from
// GetExcelService or the hub; who must keep a file open meanwhile makes an instance of its own at the root:
//
//   Ref<IInterface> own = GetServiceFactory()->CreateInstance(IExcelService::Guid);
//
// Sheets and cells belong to the open workbook and go with it, unless a Ref holds them.
struct IExcelService : virtual IInterface {
    static constexpr char Guid[] = "{580C2705-B3F5-4ACA-9D8E-9A870658781E}";

    virtual IExcelSheet *ActiveSheet() = 0; // the one chosen last, at first the one active in the file
    virtual QString LastError() const = 0; // why the last Open or SaveAs failed, for the user
    virtual IExcelSheets *Sheets() = 0;
    virtual void Activate(int index) = 0;
    virtual void Reset() = 0; // drops the workbook and starts one with a single empty sheet
    virtual bool Open(const QString &fileName) = 0; // the content decides on the format, not the name
    // Takes what another instance has open and nobody has written to. The next Open of the same file gives it, without
    // reading a large one again, unless the file has changed since.
    virtual void TakeOver(IExcelService &other) = 0;
    // As .xlsx when the name ends so, else as .xls. Refused, with the same error, after an Open that failed.
    virtual bool SaveAs(const QString &fileName) = 0;
};
