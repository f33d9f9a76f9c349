/*
 * Keeps each distinct style once and hands out its number. WithFormat and Wrapped never alter a
 * stored style: they copy it, change the copy and add that, so cells with the old number keep
 * their look.
 */
#include "Style.h"

namespace Book {

static constexpr int MostStyles = 64000;

size_t qHash(const Style &style, size_t seed)
{
    // Fields left out here, such as italic, only make styles share a hash; operator== still tells
    // them apart.
    seed = qHashMulti(seed, style.format, style.font.name, style.font.points, style.font.color, style.font.bold,
                      style.font.underline, style.fill.pattern, style.fill.foreground, style.horizontal, style.vertical,
                      style.wrap, style.indent);
    for (const Border &border : style.borders)
        seed = qHashMulti(seed, border.line, border.color);
    return seed;
}

quint16 StyleTable::Add(const Style &style)
{
    const auto known = m_numbers.constFind(style);
    if (known != m_numbers.constEnd())
        return *known;
    // A full table gives 0, so a new style falls back to the default one.
    if (Count() == MostStyles)
        return 0;
    m_styles.push_back(style);
    m_numbers.insert(style, static_cast<quint16>(Count() - 1));
    return static_cast<quint16>(Count() - 1);
}

void StyleTable::SetDefault(const Style &style)
{
    m_styles.clear();
    m_numbers.clear();
    Add(style);
}

quint16 StyleTable::WithFormat(quint16 index, const QString &format)
{
    if (m_styles[index].format == format)
        return index;
    Style style = m_styles[index];
    style.format = format;
    return Add(style);
}

quint16 StyleTable::Wrapped(quint16 index)
{
    if (m_styles[index].wrap)
        return index;
    Style style = m_styles[index];
    style.wrap = true;
    return Add(style);
}

} // namespace Book
