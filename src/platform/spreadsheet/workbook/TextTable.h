#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <QtGlobal>

namespace Book {

// Every text of a workbook once, in UTF-8, end to end in one block; the number of a text never changes.
class TextTable {
public:
    quint32 Add(std::string_view text);
    std::string_view At(quint32 index) const
    {
        const size_t begin = index ? m_ends[index - 1] : 0;
        return std::string_view(m_bytes).substr(begin, m_ends[index] - begin);
    }
    quint32 Count() const { return static_cast<quint32>(m_ends.size()); }

private:
    void Grow();

    std::string m_bytes;
    std::vector<quint32> m_ends;
    std::vector<quint32> m_slots; // index + 1 by hash, 0 = free
};

} // namespace Book
