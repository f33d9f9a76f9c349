#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"

struct IColumnInfos;

enum TSortDirection { sdNone, sdAscending, sdDescending };

// How the user wants one column of a list.
struct IColumnSetItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{85E34D54-60CD-4D42-9275-98028D7B03B2}";

    virtual void SetTotalState(int state) = 0; // -1 cannot be totalled, 0 not totalled, 1 totalled
    virtual void SetShown(bool shown) = 0;
    virtual void SetOrderNumber(int number) = 0;
    virtual void SetWidth(int width) = 0;
    virtual QString PropName() const = 0;
    virtual QString Caption() const = 0;
    virtual int Width() const = 0;
    virtual int TotalState() const = 0;
    virtual bool Shown() const = 0;
    virtual int OrderNumber() const = 0;
    virtual bool Locked() const = 0; // can't be hidden, totalled or moved
    virtual TSortDirection SortDirection() const = 0;
    virtual void SetSortDirection(TSortDirection direction) = 0;
    virtual bool MustShow() const = 0; // can't be hidden once it is shown
};

struct IColumnSetItems : virtual IItems {
    static constexpr char Guid[] = "{C39153C9-23B8-43C5-9FE4-BB465BB68746}";

    virtual IColumnSetItem *Item(int index) const = 0; // null outside the list
    virtual IColumnSetItem *Find(const QString &propName) const = 0; // null when absent
    virtual void ClearSort() = 0;
};

// Keeps the columns and the sorting that the users chose for each list, under the name of the list.
// The classes of controls/grid/GridLayout.h do all of it for a form.
struct IColumnSetManager : virtual IInterface {
    static constexpr char Guid[] = "{D3DC1C9B-13A0-484F-BD08-D6810F23BD2C}";

    virtual Ref<IColumnSetItem> NewItem() = 0;
    virtual Ref<IColumnSetItems> NewItems() = 0;
    // One item for each of the columns, in the user's order; columns that are new since take the place
    // that they have in the definitions. Null when the stored set can't be read.
    virtual Ref<IColumnSetItems> Load(const QString &key, IColumnInfos *columns) = 0;
    virtual ResultCode Save(const QString &key, IColumnSetItems *items) = 0; // 0, or -1
    // Gives the columns the stored order, width, visibility and totals (Tag "1" or "0").
    virtual void Apply(const QString &key, IColumnInfos *columns) = 0;
    virtual Ref<IColumnSetItems> Defaults(IColumnInfos *columns) = 0;
    // The set in force since the last Apply or Save of that list; an empty one before.
    virtual IColumnSetItems *Current(const QString &key) = 0;
    virtual TSortDirection StoredSort(const QString &key, QString &propName) = 0;
};
