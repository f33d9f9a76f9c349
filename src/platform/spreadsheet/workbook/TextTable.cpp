/*
 * Stores each text once and finds it again by linear probing in a hash table whose slots hold
 * index + 1.
 */
#include "TextTable.h"

#include "frame/Error.h"

#include <functional>

namespace Book {

static constexpr size_t LargestTable = size_t(1) << 30;

quint32 TextTable::Add(std::string_view text)
{
    // Growing before the table is over two thirds full keeps slots free, and the search below ends
    // at a free one.
    if ((m_ends.size() + 1) * 3 > m_slots.size() * 2)
        Grow();
    const size_t mask = m_slots.size() - 1;
    size_t slot = std::hash<std::string_view>()(text) & mask;
    for (; m_slots[slot]; slot = (slot + 1) & mask) {
        if (At(m_slots[slot] - 1) == text)
            return m_slots[slot] - 1;
    }
    if (m_bytes.size() + text.size() > LargestTable)
        throw Error(QStringLiteral("文件过大，无法读取。"));
    m_bytes += text;
    m_ends.push_back(static_cast<quint32>(m_bytes.size()));
    m_slots[slot] = Count();
    return Count() - 1;
}

void TextTable::Grow()
{
    // The sizes are 64, 128 and so on, since the mask needs a power of two.
    m_slots.assign(std::max<size_t>(64, m_slots.size() * 2), 0);
    const size_t mask = m_slots.size() - 1;
    for (quint32 i = 0; i < Count(); ++i) {
        size_t slot = std::hash<std::string_view>()(At(i)) & mask;
        while (m_slots[slot])
            slot = (slot + 1) & mask;
        m_slots[slot] = i + 1;
    }
}

} // namespace Book
