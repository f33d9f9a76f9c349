#pragma once

#include "IBaseCodeDict.h"

// Countries and regions (国家或地区).
struct IGJDQCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{558AD0C5-DAF5-4A02-9CF9-3D2DD95002C3}";

    virtual QString GetCode156() const = 0;
    virtual QString GetShortName156() const = 0;
    virtual QString GetCode344() const = 0;
    virtual QString GetShortName344() const = 0;
    virtual QString GetCode446() const = 0;
    virtual QString GetShortName446() const = 0;
    virtual QString GetCode158() const = 0;
    virtual QString GetShortName158() const = 0;

    virtual bool IsChinaCode(const QString &code) const = 0; // one of the four above
    virtual bool IsChinaName(const QString &name) const = 0;
    // Short names that fit an identity document.
    virtual QString GetRegionNameList(const QString &documentType) const = 0;
};
