#include "PropValueObject.h"

#include "frame/PropertyReader.h"

PropertyValue TPropValueObject::GetValue(IBusinessObject *row, const QString &property)
{
    const auto *object = As<TBusinessObject>(row);
    return object ? PropertyReader(property).Value(*object) : PropertyValue();
}

void TPropValueObject::SetValue(IBusinessObject *row, const QString &property, const PropertyValue &value)
{
    if (!row)
        return;
    const QString text = PropertyText::FromValue(value);
    const TPropDataType type = row->GetPropDataTypeByName(property);
    const bool whole = type == pdtInteger || type == pdtInt64 || type == pdtEnumeration;
    row->SetPropValueByName(property, whole && text.isEmpty() ? QStringLiteral("0") : text);
}

PropertyValue TBusinessValueObject::GetValue(IBusinessObject *row, const QString &property)
{
    return row ? row->GetPropValueByName(property) : PropertyValue();
}

void TBusinessValueObject::SetValue(IBusinessObject *row, const QString &property, const PropertyValue &value)
{
    if (row)
        row->SetPropValueByName(property, PropertyText::FromValue(value));
}
