#pragma once

#include "IBaseCodeDict.h"

// Lessors of rented housing (住房租赁出租方类型).
struct ICZFLXCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{C828B3FD-4728-4148-9732-33CD30934C51}";

    virtual QString GetPersonLessorCode() const = 0;
    virtual QString GetOrgLessorCode() const = 0;
};
