#pragma once

#include "IBaseCodeDict.h"

// Named system parameters (系统参数).
struct IXTCSCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{D4B8552E-090A-4863-A9F1-049F22081AED}";

    virtual QString GetParamNoteList() const = 0;
    virtual QString GetParamValueList() const = 0;
    virtual int IndexOfParamNote(const QString &note) const = 0;
    virtual int IndexOfParamValue(const QString &value) const = 0;
    virtual QString GetNRByCode(const QString &code) const = 0; // the value of a parameter

    virtual QString GetHqsbCode() const = 0;
    virtual QString GetHqsbName() const = 0;
    virtual QString GetHqsbValue() const = 0;
    virtual QString GetQzsbbsCode() const = 0;
    virtual QString GetQzsbbsName() const = 0;
    virtual QString GetQzsbbsValue() const = 0;
    virtual QString GetSfrzCode() const = 0;
    virtual QString GetSfrzName() const = 0;
    virtual QString GetSfrzValue() const = 0;
    virtual QString GetSbcsqzCode() const = 0;
    virtual QString GetSbcsqzName() const = 0;
    virtual QString GetSbcsqzValue() const = 0;
    virtual QString GetGzSfyzcxkgCode() const = 0;
    virtual QString GetGzSfyzcxkgName() const = 0;
    virtual QString GetGzSfyzcxkgValue() const = 0;
};
