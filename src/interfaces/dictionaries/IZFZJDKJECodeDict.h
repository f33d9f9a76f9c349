#pragma once

#include "IBaseCodeDict.h"
#include "interfaces/frame/Money.h"

// Work cities with what may be deducted for rented housing there (住房租金).
struct IZFZJDKJECodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{E3A8CD86-96A7-4D53-B8F0-B3BE40EE4D2F}";

    virtual Money GetAmountByCode(const QString &cityCode) const = 0; // a month; 0 for an unknown city
    virtual Money GetMaxAmount() const = 0;
};
