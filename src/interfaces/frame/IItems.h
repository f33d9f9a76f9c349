#pragma once

#include "Interface.h"

#include <functional>

enum class ItemChange { Added, Extracted, Deleted };

// The list type of the whole program: rows of business objects, in order.
struct IItems : virtual IInterface {
    static constexpr char Guid[] = "{0D9245BA-BE8E-4BD3-A675-9062D92C523F}";
    using ChangeHandler = std::function<void(IInterface *item, ItemChange change)>;

    virtual IInterface *Get(int index) const = 0; // null outside the list
    virtual int GetCount() const = 0;
    virtual ChangeHandler GetOnChange() const = 0;
    virtual void SetOnChange(ChangeHandler handler) = 0;
    virtual void Put(int index, IInterface *item) = 0;
    virtual void Clear() = 0;
    virtual void Delete(int index) = 0;
    virtual void Exchange(int index1, int index2) = 0;
    virtual int Add(IInterface *item) = 0;

    template <class T>
    T *At(int index) const
    {
        return dynamic_cast<T *>(Get(index));
    }
};

struct ISortItems : virtual IItems {
    static constexpr char Guid[] = "{0A261F8C-0688-483D-AEB8-B6F201F4B1FB}";
};

struct ISortIntf : virtual IInterface {
    static constexpr char Guid[] = "{3EAAA2EE-6B14-4131-B8DA-87CB2291E255}";
    // Gives the text of the item's property and its TPropDataType.
    using CompareHandler = std::function<QString(IInterface *item, const QString &property, int &dataType)>;

    virtual CompareHandler GetOnCompare() const = 0;
    virtual void SetOnCompare(CompareHandler handler) = 0;
    virtual void Sort(const QString &property, bool ascending) = 0;
};
