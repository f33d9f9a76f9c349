#include "TextList.h"

#include <algorithm>

namespace {

char16_t Fold(char16_t letter)
{
    if (letter < 0x80)
        return letter >= 'a' && letter <= 'z' ? letter - ('a' - 'A') : letter;
    // Han characters have no case, and most names are made of them.
    return letter >= 0x2E80 && letter < 0xFF00 ? letter : QChar::toUpper(letter);
}

size_t Hash(QStringView text)
{
    size_t hash = 14695981039346656037ull;
    for (const QChar letter : text)
        hash = (hash ^ Fold(letter.unicode())) * 1099511628211ull;
    return hash ^ (hash >> 32);
}

} // namespace

bool SameText(QStringView left, QStringView right)
{
    return left.size() == right.size()
        && std::equal(left.utf16(), left.utf16() + left.size(), right.utf16(),
                      [](char16_t a, char16_t b) { return a == b || Fold(a) == Fold(b); });
}

void TTextList::Add(const QString &text)
{
    m_texts.append(text.isNull() ? QStringLiteral("") : text); // null means "not found"
    if (m_slots.size() < static_cast<size_t>(m_texts.size()) * 2)
        EnterAll(std::max<size_t>(16, m_slots.size() * 2));
    else
        Enter(Count() - 1);
}

void TTextList::Replace(int index, const QString &text)
{
    m_texts[index] = text;
    EnterAll(m_slots.size());
}

void TTextList::Clear()
{
    m_texts.clear();
    m_slots.clear();
}

int TTextList::IndexOf(QStringView text) const
{
    if (m_slots.empty())
        return -1;
    const size_t mask = m_slots.size() - 1;
    for (size_t slot = Hash(text) & mask; m_slots[slot] >= 0; slot = (slot + 1) & mask) {
        if (SameText(At(m_slots[slot]), text))
            return m_slots[slot];
    }
    return -1;
}

QString TTextList::Lines() const
{
    return JoinLines(m_texts);
}

void TTextList::Enter(int index)
{
    const size_t mask = m_slots.size() - 1;
    size_t slot = Hash(At(index)) & mask;
    while (m_slots[slot] >= 0 && !SameText(At(m_slots[slot]), At(index)))
        slot = (slot + 1) & mask;
    m_slots[slot] = index;
}

void TTextList::EnterAll(size_t size)
{
    m_slots.assign(size, -1);
    for (int index = 0; index < Count(); ++index)
        Enter(index);
}

QString JoinLines(const QStringList &texts)
{
    QString lines;
    for (const QString &text : texts)
        lines += text + QLatin1String("\r\n");
    return lines;
}
