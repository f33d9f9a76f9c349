#pragma once

#include "IBaseCodeDict.h"

// Education phases and degree levels (教育阶段); the lists of IBaseCodeDict are empty here.
struct IEduPhaseCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{4C5A2CEA-F685-4476-9F95-69657B6AF8B9}";

    virtual QString GetDegreeCodeList() const = 0;
    virtual QString GetDegreeNameList() const = 0;
    virtual QString GetPhaseCodeList() const = 0;
    virtual QString GetPhaseNameList() const = 0;
    virtual int IndexOfPhaseCode(const QString &code) const = 0;
    virtual int IndexOfDegreeCode(const QString &code) const = 0;
    virtual QString GetDefaultPhaseCode() const = 0;
    virtual QString GetPhaseNameByCode(const QString &code) const = 0;
    virtual QString GetPhaseCodeByName(const QString &name) const = 0;
    virtual QString GetDegreeNameByCode(const QString &code) const = 0;
    virtual QString GetDegreeCodeByName(const QString &name) const = 0;
};
