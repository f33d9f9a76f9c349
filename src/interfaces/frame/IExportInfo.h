#pragma once

#include "IItems.h"

// What the user chose for an export. ExportOption 1 exports everything; Data holds the rows.
struct IExportInfo : virtual IInterface {
    static constexpr char Guid[] = "{06DAD754-41BD-4A19-B6E8-EBA7A050950F}";

    virtual QString FileName() const = 0;
    virtual int ExportOption() const = 0;
    virtual int ExportKind() const = 0;
    virtual QString ReportCode() const = 0;
    virtual IItems *Data() const = 0;

    virtual void SetFileName(const QString &value) = 0;
    virtual void SetExportOption(int value) = 0;
    virtual void SetExportKind(int value) = 0;
    virtual void SetReportCode(const QString &value) = 0;
    virtual void SetData(IItems *value) = 0;
    virtual void Reset() = 0; // empties the list that Data holds
};
