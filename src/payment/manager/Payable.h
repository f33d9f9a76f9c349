#pragma once

#include "frame/BusinessObject.h"
#include "frame/Value.h"
#include "interfaces/payment/IPayable.h"

class TPayable final : public TBusinessObject, public IPayable {
public:
    const PropertyTable &Properties() const override
    {
        static const PropertyTable table = [] {
            PropertyTable columns(BaseProperties());
#define COLUMN(Type, Name, ...) columns.Field<&TPayable::m_##Name>(#Name);
#include "interfaces/payment/PayableColumns.def"
            return columns.ReadOnly<&TPayable::Total>("Total");
        }();
        return table;
    }
    Money Total() const override
    {
        return m_YBTSE + m_ZNJ;
    }

#define COLUMN TELQUIN_VALUE
#include "interfaces/payment/PayableColumns.def"
};
