#pragma once

#include "frame/ValueRecord.h"

// A list whose rows can be replaced by their type, too.
template <class List, class Item>
class TTypedItems final : public TItemsOf<List, Item> {
public:
    void SetItem(int index, Item *item) override { this->Put(index, item); }
};
