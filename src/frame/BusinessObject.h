#pragma once

#include "InterfacedObject.h"
#include "PropertyTable.h"

// Base of every manager, item and value object.
class TBusinessObject : public TInterfacedObject, public virtual IBusinessObject {
public:
    // The properties of this object's class; see PropertyTable.
    virtual const PropertyTable &Properties() const { return BaseProperties(); }
    static const PropertyTable &BaseProperties();

    QString GetTagText() const override { return m_tagText; }
    int GetRefCount() const override { return References(); }
    TPropDataType GetPropDataType(int index) const override { return Properties().At(index).type; }
    TPropDataType GetPropDataTypeByName(const QString &name) const override;
    int GetPropCount() const override { return Properties().Count(); }
    QString GetPropName(int index) const override { return Properties().At(index).name; }
    QString GetPropValue(int index) const override;
    QString GetPropValueByName(const QString &name) const override;
    void SetTagText(const QString &text) override { m_tagText = text; }
    void SetPropValue(int index, const QString &text) override;
    void SetPropValueByName(const QString &name, const QString &text) override;
    void AssignFrom(IBusinessObject *source) override;
    void Clear() override;
    bool HasProperty(const QString &name) const override;
    int IndexOfProperty(const QString &name) const override { return Properties().IndexOf(name); }

    // For who looks a property up once and reads it many times.
    QString Text(const PropertyInfo &property) const { return property.text ? property.text(*this) : QString(); }
    virtual void SetPropValueByInfo(const PropertyInfo &property, const QString &text);

protected:
    TBusinessObject() = default;

    // The class's name as messages show it.
    QString ClassName() const;

private:
    QString m_tagText;
};
