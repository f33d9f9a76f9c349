#pragma once

#include "frame/ValueRecord.h"
#include "interfaces/business/Columns.h"

// Records in order, found by their investor.
template <class List, class Item>
class TInvestorList : public TItemsOf<List, Item> {
public:
    Item *FindByNSRID(const QString &nsrid) const override
    {
        for (int index = 0; index < this->GetCount(); ++index) { // investors are few
            if (Item *const item = this->GetItem(index); item->NSRID() == nsrid)
                return item;
        }
        return nullptr;
    }
};
