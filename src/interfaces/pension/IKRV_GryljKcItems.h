#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

// What one person may deduct in a year up to a month.
struct IKRV_GryljKcItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{E6042289-E39A-4695-946A-CC16F0E155E9}";

    virtual Money KCJE() const = 0;
    virtual int KJYWRID() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual void SetKCJE(Money value) = 0;
    virtual void SetKJYWRID(int value) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
};

struct IKRV_GryljKcItems : virtual IItems {
    static constexpr char Guid[] = "{FAA4C42F-550A-4BB9-90AF-29B7ADB6154A}";

    virtual IKRV_GryljKcItem *GetItem(int index) const = 0; // null outside the list
    virtual int AddItem(IKRV_GryljKcItem *item) = 0; // its index
    virtual int IndexOf(const QString &nsrid) const = 0; // through a hash; -1 for who has nothing to deduct
};
