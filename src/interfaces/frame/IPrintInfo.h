#pragma once

#include "IItems.h"

// What the user chose for a print.
struct IPrintInfo : virtual IInterface {
    static constexpr char Guid[] = "{06DAD754-41BD-4A19-B6E8-EBA7A050950F}";

    virtual int PrintOption() const = 0;
    virtual int PrintKind() const = 0;
    virtual QString ReportCode() const = 0;
    virtual IItems *Data() const = 0;

    virtual void SetPrintOption(int value) = 0;
    virtual void SetPrintKind(int value) = 0;
    virtual void SetReportCode(const QString &value) = 0;
    virtual void SetData(IItems *value) = 0;
    virtual void Reset() = 0; // lets Data go
};
