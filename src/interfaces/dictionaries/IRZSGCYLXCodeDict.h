#pragma once

#include "IBaseCodeDict.h"

// Kinds of employment (任职受雇从业类型).
struct IRZSGCYLXCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{AF37BD44-4B45-456B-BA4D-27D046B88835}";

    virtual QString GetEmployeeCode() const = 0;
    virtual QString GetInsuranceAgentCode() const = 0;
    virtual QString GetSecuritiesBrokerCode() const = 0;
    virtual QString GetOtherEmploymentCode() const = 0;
    virtual QString GetInternCode() const = 0;
};
