#pragma once

#include "IBaseCodeDictEx.h"

// Relationships to the taxpayer (与纳税人关系).
struct IRelationShipCodeDict : virtual IBaseCodeDictEx {
    static constexpr char Guid[] = "{D8026A65-2852-4AD8-994F-4AA0D9E86147}";

    virtual QString GetSelfCode() const = 0;
    virtual QString GetSpouseCode() const = 0;
    virtual QString GetSonCode() const = 0;
    virtual QString GetDaughterCode() const = 0;
    virtual QString GetGrandparentsCode() const = 0;
    virtual QString GetParentsCode() const = 0;
    virtual QString GetSiblingCode() const = 0;
    virtual QString GetElderCodeList() const = 0;
    virtual QString GetChildRelationCodeList() const = 0;
    virtual QString GetSpareCodeList() const = 0;
    virtual QString GetElderNameList() const = 0;
    virtual int IndexOfElderCode(const QString &code) const = 0;
};
