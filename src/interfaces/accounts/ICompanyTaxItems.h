#pragma once

#include "interfaces/frame/Interface.h"

// A tax or fee that the tax authority has determined for a company.
struct ISFZRDItem : virtual IInterface {
    virtual QString TaxPeriod() const = 0;
    virtual QString ValidFrom() const = 0;
    virtual QString ValidTo() const = 0;
    virtual QString LeviedSubItem() const = 0;
    virtual QString LeviedItem() const = 0;
};

// A tax matter that a company has reported in another region.
struct IKQYSSSXItem : virtual IInterface {
    virtual QString Contact() const = 0;
    virtual QString ReportTime() const = 0;
    virtual QString Counterparty() const = 0;
    virtual QString PlaceOfBusiness() const = 0;
    virtual QString ReportNumber() const = 0;
    virtual QString ValidFrom() const = 0;
    virtual QString ValidTo() const = 0;
};
