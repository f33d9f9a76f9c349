/*
 * Holds counted references in a vector and tells one change handler of items added or deleted,
 * once the list itself has changed. Reading outside the range gives null, while Put, Delete and
 * Exchange throw there.
 */
#include "Items.h"

#include "Error.h"

IInterface *TItems::Get(int index) const
{
    return index >= 0 && index < GetCount() ? m_items[static_cast<size_t>(index)].Get() : nullptr;
}

Ref<IInterface> &TItems::Checked(int index)
{
    if (index < 0 || index >= GetCount())
        throw Error(QStringLiteral("List index out of bounds (%1)").arg(index));
    return m_items[static_cast<size_t>(index)];
}

void TItems::Put(int index, IInterface *item)
{
    Checked(index) = item;
}

void TItems::Clear()
{
    // Emptied first, so that a handler finds the list empty; the local copy keeps the items alive
    // meanwhile.
    const std::vector<Ref<IInterface>> items = std::exchange(m_items, {});
    for (const Ref<IInterface> &item : items) {
        if (m_onChange)
            m_onChange(item.Get(), ItemChange::Deleted);
    }
}

void TItems::Delete(int index)
{
    // Erasing drops the list's reference, and the handler still needs the item.
    const Ref<IInterface> item = Checked(index);
    m_items.erase(m_items.begin() + index);
    if (m_onChange)
        m_onChange(item.Get(), ItemChange::Deleted);
}

void TItems::Exchange(int index1, int index2)
{
    std::swap(Checked(index1), Checked(index2));
}

int TItems::Add(IInterface *item)
{
    m_items.emplace_back(item);
    if (m_onChange)
        m_onChange(item, ItemChange::Added);
    return GetCount() - 1;
}
