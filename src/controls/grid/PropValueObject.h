#pragma once

#include "controls/Export.h"
#include "frame/BusinessObject.h"

// How a grid reads and writes the properties of its rows.
struct IPropValueObject : virtual IInterface {
    static constexpr char Guid[] = "{31ACC698-F3CB-48B9-8622-B92BE66523DE}";

    virtual PropertyValue GetValue(IBusinessObject *row, const QString &property) = 0; // monostate when there is none
    virtual void SetValue(IBusinessObject *row, const QString &property, const PropertyValue &value) = 0;
};

// Numbers, dates and Booleans as they are. A property that can't be read has no value; one that can't be
// written stays as it is, and a text that doesn't fit raises.
class CONTROLS_API TPropValueObject final : public TInterfacedObject, public IPropValueObject {
public:
    PropertyValue GetValue(IBusinessObject *row, const QString &property) override;
    void SetValue(IBusinessObject *row, const QString &property, const PropertyValue &value) override;
};

// The texts of the business layer, such as "1200.00" and "2024-03-05".
class CONTROLS_API TBusinessValueObject final : public TInterfacedObject, public IPropValueObject {
public:
    PropertyValue GetValue(IBusinessObject *row, const QString &property) override;
    void SetValue(IBusinessObject *row, const QString &property, const PropertyValue &value) override;
};
