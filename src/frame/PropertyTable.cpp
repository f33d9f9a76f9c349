#include "PropertyTable.h"

namespace {

constexpr char16_t Fold(char16_t letter)
{
    return letter >= 'a' && letter <= 'z' ? letter - ('a' - 'A') : letter;
}

bool SameName(QStringView left, QStringView right)
{
    return left.size() == right.size()
        && std::equal(left.utf16(), left.utf16() + left.size(), right.utf16(),
                      [](char16_t a, char16_t b) { return Fold(a) == Fold(b); });
}

} // namespace

size_t PropertyTable::Hash(QStringView name)
{
    size_t hash = 14695981039346656037ull;
    for (const QChar letter : name)
        hash = (hash ^ Fold(letter.unicode())) * 1099511628211ull;
    return hash ^ (hash >> 32);
}

int PropertyTable::IndexOf(QStringView name) const
{
    if (m_slots.empty())
        return -1;
    const size_t mask = m_slots.size() - 1;
    for (size_t slot = Hash(name) & mask; m_slots[slot] >= 0; slot = (slot + 1) & mask) {
        if (SameName(At(m_slots[slot]).name, name))
            return m_slots[slot];
    }
    return -1;
}

PropertyTable &PropertyTable::Add(PropertyInfo info)
{
    m_properties.push_back(std::move(info));
    if (m_slots.size() < m_properties.size() * 2)
        m_slots.assign(std::max<size_t>(16, m_slots.size() * 2), -1);
    else if (IndexOf(m_properties.back().name) >= 0)
        return *this;

    // After growing, all names are entered again; otherwise only the new one.
    const size_t mask = m_slots.size() - 1;
    const bool grown = std::all_of(m_slots.begin(), m_slots.end(), [](short index) { return index < 0; });
    for (int index = grown ? 0 : Count() - 1; index < Count(); ++index) {
        if (IndexOf(At(index).name) >= 0)
            continue;
        size_t slot = Hash(At(index).name) & mask;
        while (m_slots[slot] >= 0)
            slot = (slot + 1) & mask;
        m_slots[slot] = static_cast<short>(index);
    }
    return *this;
}
