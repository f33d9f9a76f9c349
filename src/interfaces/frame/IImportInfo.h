#pragma once

#include "IItems.h"

// What the user chose for an import.
struct IImportInfo : virtual IInterface {
    static constexpr char Guid[] = "{56B7423F-4B0F-4D90-98AF-FC5B2749739E}";

    virtual QString FileName() const = 0;
    virtual int ImportOption() const = 0;
    virtual QString SheetName() const = 0;
    virtual QString Tag() const = 0;

    virtual void SetFileName(const QString &value) = 0;
    virtual void SetImportOption(int value) = 0;
    virtual void SetSheetName(const QString &value) = 0;
    virtual void SetTag(const QString &value) = 0;
    virtual void Reset() = 0;
};
