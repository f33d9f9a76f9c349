/*
 * Builds a column's settings from its definition, describes them for reading by name, and offers
 * search and sort reset over a list of them. The constructor leaves the order number at 0, so
 * whoever builds the list has to number it.
 */
#include "ColumnSetItems.h"

TColumnSetItem::TColumnSetItem(const IColumnInfo &column)
    : m_propName(column.PropName()), m_caption(column.Caption()), m_locked(column.Fix()), m_mustShow(column.IsMust())
{
    // Column types 2 and 3 can carry a total, and for them an empty tag means yes: tag "" or "1"
    // gives 1, tag "0" gives 0. Other types get -1.
    const bool amount = column.ColumnType() == 2 || column.ColumnType() == 3;
    const bool totalled = column.Tag().isEmpty() || column.Tag() == QLatin1String("1");
    m_TotalState = amount ? totalled : -1;
    m_Shown = column.Visible();
    m_Width = column.Width();
}

const PropertyTable &TColumnSetItem::Properties() const
{
    static const auto table = PropertyTable(TBusinessObject::BaseProperties())
                                  .Field<&TColumnSetItem::m_propName>("PropName")
                                  .Field<&TColumnSetItem::m_OrderNumber>("OrderNumber")
                                  .Field<&TColumnSetItem::m_Shown>("Shown")
                                  .Field<&TColumnSetItem::m_TotalState>("TotalState")
                                  .Field<&TColumnSetItem::m_Width>("Width")
                                  .Property<&TColumnSetItem::Direction, &TColumnSetItem::SetDirection>("SortDirection")
                                  .Field<&TColumnSetItem::m_caption>("Caption")
                                  .Field<&TColumnSetItem::m_locked>("Locked")
                                  .Field<&TColumnSetItem::m_mustShow>("MustShow");
    return table;
}

IColumnSetItem *TColumnSetItems::Find(const QString &propName) const
{
    // Compares names exactly and returns the first match, or null if there is none.
    for (int index = 0; index < GetCount(); ++index) {
        if (Item(index)->PropName() == propName)
            return Item(index);
    }
    return nullptr;
}

void TColumnSetItems::ClearSort()
{
    // Order, width and visibility stay as they are.
    for (int index = 0; index < GetCount(); ++index)
        Item(index)->SetSortDirection(sdNone);
}
