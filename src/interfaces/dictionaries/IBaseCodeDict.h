#pragma once

#include "ICodeDict.h"

// A list of codes with their names and short names, in a fixed order.
// A text is found whole, in any letter case; of equal texts the last one is found.
// What is not found gives a null text, which is empty too. Lists hold one entry a line, each ended by CR LF.
struct IBaseCodeDict : virtual ICodeDict {
    static constexpr char Guid[] = "{78E72270-C09D-4120-B6A7-E89F86E1A9FE}";

    virtual QString GetCodeByName(const QString &name) const = 0;
    virtual QString GetNameByCode(const QString &code) const = 0;
    virtual QString GetCodeByAnyName(const QString &name) const = 0; // name or short name; never null
    virtual QString GetShortNameByCode(const QString &code) const = 0;
    virtual QString GetCodeOrName(const QString &text) const = 0; // name or short name to code, else code to name
    virtual QString GetCodeList() const = 0;
    virtual QString GetNameList() const = 0;
    virtual QString GetShortNameList() const = 0;
    virtual int IndexOfCode(const QString &code) const = 0; // -1 when absent
    virtual int IndexOfName(const QString &name) const = 0;
    virtual int IndexOfShortName(const QString &name) const = 0;
};
