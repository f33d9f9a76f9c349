#pragma once

#include "Interface.h"

// What kind of value a property holds; the numbers are known to grids, imports and stored layouts.
enum TPropDataType {
    pdtUnknown = -1,
    pdtInteger = 0,
    pdtText = 1,
    pdtFloat = 2,
    pdtMoney = 3,
    pdtDate = 4,
    pdtTime = 5,
    pdtDateTime = 6,
    pdtEnumeration = 8,
    pdtSet = 9,
    pdtObject = 10,
    pdtMethod = 11,
    pdtStaticArray = 12,
    pdtVariant = 13,
    pdtRecord = 14,
    pdtInterface = 15,
    pdtInt64 = 16,
    pdtDynamicArray = 17,
};

// A record, item, list or manager whose properties can be read and written as text, by index,
// by name (in any letter case) or by a dotted path through the objects it holds.
struct IBusinessObject : virtual IInterface {
    static constexpr char Guid[] = "{925E9B5F-73A0-40C5-BA2A-36DFC8282801}";

    virtual QString GetTagText() const = 0;
    virtual int GetRefCount() const = 0;
    virtual TPropDataType GetPropDataType(int index) const = 0;
    virtual TPropDataType GetPropDataTypeByName(const QString &name) const = 0;
    virtual int GetPropCount() const = 0;
    virtual QString GetPropName(int index) const = 0;
    virtual QString GetPropValue(int index) const = 0;
    virtual QString GetPropValueByName(const QString &name) const = 0;
    virtual void SetTagText(const QString &text) = 0;
    virtual void SetPropValue(int index, const QString &text) = 0;
    virtual void SetPropValueByName(const QString &name, const QString &text) = 0;
    virtual void AssignFrom(IBusinessObject *source) = 0;
    virtual void Clear() = 0;
    virtual bool HasProperty(const QString &name) const = 0;
    virtual int IndexOfProperty(const QString &name) const = 0;
};
