/*
 * Declares the settings of one column and the list that holds them. Part of an item comes from the
 * column definition and has no setter in the class, the rest is what a user may change and what
 * gets stored.
 */
#pragma once

#include "frame/BusinessObject.h"
#include "frame/Items.h"
#include "frame/Value.h"
#include "interfaces/frame/IColumnInfo.h"
#include "interfaces/globals/IColumnSetManager.h"

class TColumnSetItem final : public TBusinessObject, public IColumnSetItem {
public:
    TColumnSetItem() = default;
    // Takes the definition's values over once; later changes to column do not reach the item.
    explicit TColumnSetItem(const IColumnInfo &column);

    // All but the caption and the marks of the definition are stored under these names.
    const PropertyTable &Properties() const override;

    QString PropName() const override { return m_propName; }
    QString Caption() const override { return m_caption; }
    bool Locked() const override { return m_locked; }
    bool MustShow() const override { return m_mustShow; }

    // -1 means the column cannot have a total, 0 that it is off and 1 that it is on.
    TELQUIN_VALUE(int, TotalState, -1)
    TELQUIN_VALUE(bool, Shown, false)
    TELQUIN_VALUE(int, OrderNumber, 0)
    TELQUIN_VALUE(int, Width, 0)
    TELQUIN_VALUE(TSortDirection, SortDirection, sdNone)

private:
    int Direction() const { return m_SortDirection; }
    // Keeps whatever number a row holds within 0 to 2 before the cast: 7 becomes 2 and -3 becomes
    // 0.
    void SetDirection(int direction) { m_SortDirection = static_cast<TSortDirection>(qBound(0, direction, 2)); }

    QString m_propName;
    QString m_caption;
    bool m_locked = false;
    bool m_mustShow = false;
};

class TColumnSetItems final : public TItems, public IColumnSetItems {
public:
    // Items have to be added as IColumnSetItem pointers, the type that is asked for here.
    IColumnSetItem *Item(int index) const override { return At<IColumnSetItem>(index); }
    IColumnSetItem *Find(const QString &propName) const override;
    void ClearSort() override;
};
