/*
 * Looks up codes and names by scanning one of two parallel lists and reading the same place in the
 * other.
 */
#include "CodePairs.h"

#include "TextList.h"

#include <algorithm>

static int IndexOf(const QStringList &texts, const QString &text)
{
    const auto place = std::find_if(texts.begin(), texts.end(), [&](const QString &x) { return SameText(x, text); });
    return place == texts.end() ? -1 : static_cast<int>(place - texts.begin());
}

QString TCodePairs::CodeLines() const
{
    return JoinLines(m_codes);
}

QString TCodePairs::NameLines() const
{
    return JoinLines(m_names);
}

int TCodePairs::IndexOfCode(const QString &code) const
{
    return IndexOf(m_codes, code);
}

QString TCodePairs::NameOf(const QString &code) const
{
    // For an absent code the index is -1, and QStringList::value answers that with an empty text,
    // so no check is needed.
    return m_names.value(IndexOf(m_codes, code));
}

QString TCodePairs::CodeOf(const QString &name) const
{
    return m_codes.value(IndexOf(m_names, name));
}

void TCodePairs::Add(const QString &code, const QString &name)
{
    // Both lists must grow together.
    m_codes.append(code);
    m_names.append(name);
}
