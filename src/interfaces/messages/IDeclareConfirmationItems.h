#pragma once

#include "IDeclareConfirmationItem.h"
#include "interfaces/frame/IItems.h"

struct IDeclareConfirmationItems : virtual IItems {
    static constexpr char Guid[] = "{575344E0-5B90-4C9B-B49F-2E202A2D516D}";

    virtual IDeclareConfirmationItem *GetItem(int index) const = 0;
    virtual void SetItem(int index, IDeclareConfirmationItem *item) = 0;
    virtual int AddItem(IDeclareConfirmationItem *item) = 0; // its index
    virtual int IndexOfZRRDAH(const QString &zrrdah) const = 0; // -1 when absent
    // By one property or, with a second name, by two; 0 when sorted, else -1.
    virtual ResultCode SortBy(const QString &first, const QString &second, bool firstAscending,
                              bool secondAscending) = 0;
    virtual IDeclareConfirmationItem *GetItemByZRRDAH(const QString &zrrdah) const = 0;
};
